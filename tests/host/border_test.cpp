/*
 * Throws from plug-in callbacks, a command, a job and a timer, and checks that the host catches
 * it, carries on and writes a line to the console. One document is taken through editing,
 * describing, evaluating and drawing in an inner block; the console lines are compared after it
 * has gone.
 */
#include "host/border.h"
#include "headless/program.h"

#include <gmock/gmock.h>

#include <stdexcept>

#include "host/console.h"
#include "host/description.h"
#include "host/document.h"
#include "host/main_loop.h"
#include "host/plugin.h"
#include "host/registration.h"
#include "host/scene_file.h"
#include "host/viewport.h"

namespace host {
namespace {

// Fails at whatever it is asked once it exists.
class Failing : public GeneratorPlugin {
 public:
  static constexpr int32_t kType = 999040;

  bool OnMessage(Node&, int32_t, const MessageData&) override { throw std::runtime_error("message"); }
  bool GetParameter(Node&, const ParameterId&, Value&) override { throw std::runtime_error("get"); }
  bool SetParameter(Node&, const ParameterId&, const Value&) override { throw std::runtime_error("set"); }
  void Describe(Node&, Description&) override { throw std::runtime_error("describe"); }
  BuildResult Build(Object&, const BuildHelp*) override { throw std::runtime_error("build"); }
  void CheckMoved(Object&, Document&) override { throw std::runtime_error("move"); }
  // An int has no message to report, which leads to the "unknown error" line below.
  DrawResult Draw(Object&, DrawPass, View&, const DrawContext&) override { throw 42; }
};

class FailingCommand : public CommandPlugin {
 public:
  bool Execute(Document*) override { throw std::runtime_error("command"); }
};

TEST(Border, AnErrorOfTheModuleCostsOneCallAndALine) {
  ASSERT_TRUE(RegisterGenerator({.id = Failing::kType, .name = "Failing"}, std::make_unique<Failing>));
  ASSERT_TRUE(RegisterCommand({.id = 999041, .name = "Refusal"}, std::make_unique<FailingCommand>()));
  // Lines from earlier tests would otherwise count in the comparisons.
  ClearConsole();
  {
    Document document;
    Object* object = document.InsertObject(NewObject(Failing::kType));
    ASSERT_TRUE(object);
    object->EditParameter(1, 5);
    // Both SetParameter and GetParameter threw, yet the value was stored and read back: a failed
    // call counts as one the plug-in did not handle.
    EXPECT_EQ(AsInt(object->GetParameter(1)), 5);
    object->Describe();
    document.Evaluate();
    document.ActiveView().Draw();
    // Drawn twice on purpose: the error must still be reported only once, see Times(1) below.
    document.ActiveView().Draw();
    EXPECT_FALSE(RunCommand(999041));
    bool later_job_ran = false;
    PostJob([] { throw std::runtime_error("job"); });
    // Queued behind the failing job, to show that the rest of the queue still runs.
    PostJob([&] { later_job_ran = true; });
    // Kept in a variable so that it outlives RunUntilIdle, in which it fires.
    const Timer timer = StartTimer(0, 0, [] { throw std::runtime_error("timer"); });
    RunUntilIdle();
    EXPECT_TRUE(later_job_ran);
  }
  std::vector<std::string> lines;
  for (const ConsoleLine& line : ConsoleLines()) lines.push_back(line.text);
  using testing::Contains;
  for (const char* error : {"message", "get", "set", "describe", "build", "move"}) {
    // Plug-ins and commands are reported under their registered names; jobs and timers have none
    // and go under "The module".
    EXPECT_THAT(lines, Contains(testing::AllOf(testing::StartsWith("Failing was stopped"),
                                               testing::EndsWith(error))));
  }
  EXPECT_THAT(lines, Contains("Failing was stopped at \"draw\": unknown error").Times(1));
  EXPECT_THAT(lines, Contains("Refusal was stopped at \"command\": command"));
  EXPECT_THAT(lines, Contains("The module was stopped at \"job\": job"));
  EXPECT_THAT(lines, Contains("The module was stopped at \"timer\": timer"));
  ForgetRegistrations();
}

}  // namespace
}  // namespace host
