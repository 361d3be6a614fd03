/*
 * Exercises the services that code finds in a host program, here without windows or a user:
 * console, memory disk, dialogs, timers, jobs and parallel loops. A Script supplies the answers to
 * dialogs and a clock that moves when it is told to, so timers can be checked to the millisecond.
 * Jobs and timers run when a test runs the main loop or advances the clock. A Refusal makes
 * requests for one resource fail for as long as it exists.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "headless/parallel.h"
#include "headless/program.h"
#include "headless/refusals.h"
#include "headless/script.h"
#include "host/clock.h"
#include "host/console.h"
#include "host/main_loop.h"

namespace host {
namespace {

using testing::ElementsAre;

TEST(Console, FillsPlaceholdersInOrder) {
  ClearConsole();
  // The second argument holds an "@" itself. If filled-in text were searched again, "x" would land
  // inside the address and the last placeholder would stay empty.
  WriteConsole("shell", "read @ of @ from @", {"1", "user@example", "x"});
  WriteConsole("", "nothing for @");
  ASSERT_EQ(ConsoleLines().size(), 2u);
  EXPECT_EQ(ConsoleLines()[0].text, "read 1 of user@example from x");
  EXPECT_EQ(ConsoleLines()[0].source, "shell");
  EXPECT_EQ(ConsoleLines()[1].text, "nothing for @");
}

TEST(RamDisk, ForgetsItsFilesWithItsLastHolder) {
  const std::uint8_t bytes[] = {1, 2, 3};
  auto disk = std::get<std::shared_ptr<RamDisk>>(RamDisk::Create("textures"));
  const Location file = disk->Root() / "slides" / "a.png";
  EXPECT_TRUE(WriteFile(file, bytes));
  EXPECT_EQ(KindOf(file), ItemKind::kFile);
  EXPECT_EQ(KindOf(disk->Root() / "slides"), ItemKind::kDirectory);
  EXPECT_FALSE(WriteFile(disk->Root() / "slides", bytes));

  // Asking for the same name again gives the same disk, so there are two holders now and the files
  // outlive the first one.
  auto same = std::get<std::shared_ptr<RamDisk>>(RamDisk::Create("textures"));
  disk.reset();
  EXPECT_THAT(ReadFile(file), testing::Optional(ElementsAre(1, 2, 3)));
  same.reset();
  EXPECT_EQ(KindOf(file), ItemKind::kNone);
  EXPECT_FALSE(WriteFile(file, bytes)) << "no disk is left to hold it";
}

TEST(Script, CancelsWhenItsAnswersRunOut) {
  Script script;
  script.Answer(true);
  script.ChooseFile("show.json");
  EXPECT_TRUE(AskYesNo("Discard the changes?"));
  // Just one answer was given, so this question gets a no. It is still recorded among the
  // questions.
  EXPECT_FALSE(AskYesNo("Really?"));
  EXPECT_EQ(AskForFile({}), "show.json");
  EXPECT_FALSE(AskForFile({.save = true, .title = "Save"}));
  EXPECT_THAT(script.Questions(), ElementsAre("Discard the changes?", "Really?"));
}

TEST(MainLoop, RunsTimersWhenTheyFallDue) {
  Script script;
  std::vector<std::string> calls;
  const double start = Milliseconds();
  const auto call = [&](const char* name) {
    return [&calls, name, start] {
      calls.push_back(name + std::string(" at ") + std::to_string(static_cast<int>(Milliseconds() - start)));
    };
  };
  const Timer late = StartTimer(0.5, 0.05, call("late"));
  const Timer early = StartTimer(0.12, 0.01, call("early"));
  // A timer lives as long as its handle. That is why the other two handles are kept, though
  // nothing reads them.
  Timer dropped = StartTimer(0.2, 0.02, call("dropped"));
  dropped.reset();

  script.Advance(119);
  EXPECT_THAT(calls, ElementsAre());
  // The clock goes on to 1119, yet each callback sees the time at which it was due: 0.12 seconds
  // is 120, 0.5 seconds is 500.
  script.Advance(1000);
  EXPECT_THAT(calls, ElementsAre("early at 120", "late at 500"));
}

TEST(MainLoop, ATimerMayReplaceItself) {
  Script script;
  int calls = 0;
  Timer timer;
  // The assignment destroys the timer whose callback is still running, which the loop has to
  // survive. Calls 1 and 2 start another timer; at call 3 the test 3 < 3 fails and the handle is
  // emptied.
  std::function<void()> again = [&] { timer = ++calls < 3 ? StartTimer(0.1, 0.01, again) : nullptr; };
  timer = StartTimer(0.1, 0.01, again);
  RunUntilIdle();
  EXPECT_EQ(calls, 3);
}

TEST(MainLoop, ATimerWithoutDelayLetsAScriptsClockMoveOn) {
  Script script;
  int calls = 0;
  Timer timer;
  // Each run of a timer without delay takes a scripted millisecond, so advancing by 10 gives 10
  // calls and comes to an end well before the limit of 100.
  std::function<void()> again = [&] { timer = ++calls < 100 ? StartTimer(0, 0, again) : nullptr; };
  timer = StartTimer(0, 0, again);
  script.Advance(10);
  EXPECT_EQ(calls, 10);
}

TEST(MainLoop, AJobThatRunsTheLoopFindsTheJobsBehindIt) {
  std::vector<std::string> order;
  PostJob([&] {
    order.push_back("window opens");
    RunPending();
    order.push_back("window closes");
  });
  PostJob([&] { order.push_back("job"); });
  RunPending();
  EXPECT_THAT(order, ElementsAre("window opens", "job", "window closes"));
}

TEST(MainLoop, RunsJobsOfOtherThreadsOnTheMainOne) {
  bool on_main = false;
  std::thread([&] {
    EXPECT_FALSE(IsMainThread());
    EXPECT_TRUE(PostJob([&] { on_main = IsMainThread(); }));
  }).join();
  EXPECT_FALSE(on_main);
  RunUntilIdle();
  EXPECT_TRUE(on_main);

  // Timers count as jobs here: the one refusal turns down both calls below.
  const Refusal refusal(Resource::kJob);
  EXPECT_FALSE(PostJob([] {}));
  EXPECT_FALSE(StartTimer(0, 0, [] {}));
}

TEST(ParallelFor, CallsEveryIndexOnce) {
  std::vector<std::atomic<int>> calls(1000);
  EXPECT_TRUE(ParallelFor(calls.size(), [&](std::size_t i) { ++calls[i]; }));
  for (const auto& count : calls) EXPECT_EQ(count, 1);

  const Refusal refusal(Resource::kParallelLoop);
  // A refused loop returns false without calling the body at all, so the count for index 0 stays
  // at 1.
  EXPECT_FALSE(ParallelFor(calls.size(), [&](std::size_t i) { ++calls[i]; }));
  EXPECT_EQ(calls[0], 1);
}

// A waiting thread that took up another item would find its own lock held.
TEST(ParallelFor, AWaitingThreadTakesUpNoOtherWork) {
  // Each thread has its own flag, set while it is inside an outer item. A thread that began a
  // second outer item while waiting for its inner loop would find it set, and the count would
  // rise.
  thread_local bool busy = false;
  std::atomic<int> intrusions = 0;
  ParallelFor(
      64,
      [&](std::size_t) {
        intrusions += busy;
        busy = true;
        ParallelFor(
            64, [](std::size_t) { std::this_thread::sleep_for(std::chrono::microseconds(20)); }, 1);
        busy = false;
      },
      1);
  EXPECT_EQ(intrusions, 0);
}

}  // namespace
}  // namespace host
