// Days of planning: whatever the user does, nothing else changes, and a projector that was loaded or copied
// goes on like its original.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <random>

#include "host/scene_file.h"
#include "projector/handles/drag_start.h"
#include "stage.h"

namespace halvo {
namespace {

// What can be read off a scene: every figure and text of its projectors, and where everything stands.
using Reading = std::vector<std::pair<std::string, host::Value>>;

// Goes through an object and then its children, depth first. Agree compares by index, so this
// order has to be the same for each scene that is compared.
void Read(const host::Object& object, Reading& reading) {
  const auto add = [&](const std::string& what, const host::Value& value) {
    reading.emplace_back(object.Name() + " " + what, value);
  };
  const host::Matrix place = object.Global();
  add("at", place.off), add("x", place.v1), add("y", place.v2), add("z", place.v3);
  for (const auto& [id, value] : object.Data()) {
    // Values of other types are left out of the reading, so a difference in one of them goes
    // unnoticed here.
    const bool is_figure = std::holds_alternative<double>(value) ||
                           std::holds_alternative<host::Vector>(value) ||
                           std::holds_alternative<std::int32_t>(value) ||
                           std::holds_alternative<bool>(value) || std::holds_alternative<std::string>(value);
    if (is_figure) add(std::to_string(id), value);
  }
  for (const host::Object* child = object.FirstChild(); child; child = child->Next()) Read(*child, reading);
}

// Turns a value into text for the failure messages. Whatever is neither a vector nor a string is
// printed as a number, so true reads as 1.
std::string Shown(const host::Value& value) {
  if (const auto* v = std::get_if<host::Vector>(&value)) {
    return testing::PrintToString(std::array{v->x, v->y, v->z});
  }
  return std::holds_alternative<std::string>(value) ? std::get<std::string>(value)
                                                    : testing::PrintToString(host::AsReal(value));
}

// The tolerance grows with the first value but never falls below 1e-5: a distance of 1500 may be
// off by 0.015, a shift of 0.3 by 0.00001. Texts have to match exactly.
bool Same(const host::Value& a, const host::Value& b) {
  const auto near = [](double x, double y) { return std::abs(x - y) <= 1e-5 * std::max(1.0, std::abs(x)); };
  if (std::holds_alternative<std::string>(a)) return a == b;
  if (!std::holds_alternative<host::Vector>(a)) return near(host::AsReal(a), host::AsReal(b));
  const host::Vector v = host::AsVector(a), w = host::AsVector(b);
  return near(v.x, w.x) && near(v.y, w.y) && near(v.z, w.z);
}

// Collects the differences instead of stopping at the first, since one lost value often shows in
// several figures.
testing::AssertionResult Agree(const Reading& expected, const Reading& now) {
  auto result = testing::AssertionSuccess();
  // Has to come first: the loop indexes both readings by the length of one.
  if (expected.size() != now.size()) return testing::AssertionFailure() << "not the same parameters";
  for (std::size_t i = 0; i < now.size(); ++i) {
    if (expected[i].first == now[i].first && Same(expected[i].second, now[i].second)) continue;
    // Turned into a failure just once. Assigning it again would drop the lines gathered so far.
    if (result) result = testing::AssertionFailure();
    result << "\n  " << expected[i].first << ": " << Shown(expected[i].second) << ", now "
           << Shown(now[i].second);
  }
  return result;
}

Reading ReadAll(const host::Document& document) {
  Reading reading;
  for (const host::Object* object = document.FirstObject(); object; object = object->Next()) {
    Read(*object, reading);
  }
  return reading;
}

// A group with two projectors, and one beside it.
class Planning : public testing::Test {
 protected:
  // A drag ends alike in any number of steps.
  using Step = std::function<void(host::Document&, int steps)>;

  Planning() {
    host::Object* group = document_.InsertObject(host::NewObject(host::type::kNull));
    group->SetName("Group");
    // Markers are kept and not pointers, because the same object has to be found again in loaded
    // and copied scenes.
    objects_.push_back(group->GetMarker());
    group->SetLocal({{}, {1.5, 0, 0}, {0, 1, 0}, {0, 0, 2}});
    // objects_ holds 1, 2 and 3 entries as the rounds begin, so the first two projectors go into
    // the group and the third stands beside it.
    for (const std::int32_t model : {kOrion12, kHelio16, kOrion12}) {
      host::Object* projector = document_.InsertObject(host::NewObject(kCustomProjectorType),
                                                       objects_.size() < 3 ? group : nullptr);
      objects_.push_back(projector->GetMarker());
      // The marker has just been added, so the size is 2, 3 and 4 here and the projectors stand at
      // 240, 360 and 480.
      projector->SetPosition({objects_.size() * 120.0, 0, 0});
      document_.Evaluate();
      projector->EditParameter(param::kSource, int32_t{0});
      projector->EditParameter(param::kProjectorId, model);
      document_.Evaluate();
      projector->EditParameter(param::kOpticsMode, int32_t{1});
      document_.Evaluate();
    }
  }

  // Draws from the generator with the fixed seed 7, so a day that fails comes again in the next
  // run. A new draw anywhere shifts the days that follow it.
  double Between(double low, double high) { return std::uniform_real_distribution(low, high)(random_); }
  int OneOf(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }

  // The same object in this scene and in one that was loaded from it.
  static host::Object& Find(host::Document& document, const host::Marker& marker) {
    // The marker must name an object of this document. A node of another kind makes the cast
    // throw.
    return dynamic_cast<host::Object&>(*document.FindNode(marker));
  }

  // Near the vertical, what is up depends on the way that a beam has taken.
  bool AnyLooksDown() {
    // A framing value other than 0 is taken as the sign of such a beam. Plan then gives the other
    // scenes the same four steps as the original.
    return std::ranges::any_of(objects_, [&](const host::Marker& marker) {
      return Find(document_, marker).Data().GetReal(param::kFramingValue) != 0;
    });
  }

  Step AnyStep(std::string& what);
  // Three hundred steps. The others are scenes that were loaded or copied before each.
  void Plan(int steps_of_others);

  Stage stage_;
  host::Document document_;
  std::mt19937 random_{7};
  std::vector<host::Marker> objects_;  // the group first
};

// Draws its random numbers here and not in the step it returns. The step holds them by value, so
// it does the same thing however often and in whichever document it is run.
Planning::Step Planning::AnyStep(std::string& what) {
  const int number = OneOf(static_cast<int>(objects_.size()));
  const host::Marker marker = objects_[number];
  const std::string name = "Object " + std::to_string(number);
  const host::Vector way(Between(-200, 200), Between(-80, 80), Between(-250, 250));
  const double turn = Between(-0.6, 0.6);
  const auto edit = [&](std::int32_t id, const host::Value& value) -> Step {
    what = name + ": " + std::to_string(id) + " = " + Shown(value);
    return [=](host::Document& document, int) {
      host::Object& object = Find(document, marker);
      // One undo record for each step, made before the change, is what lets Plan go back with a
      // single Undo.
      document.AddUndo(host::UndoType::kWholeObject, object);
      object.EditParameter(id, value);
    };
  };
  // The group can just be moved or turned. A projector has 13 kinds of step, the last of which
  // falls to default.
  const int kind = number == 0 ? OneOf(2) : OneOf(13);
  switch (kind) {
    case 0:
    case 1:
      what = name + (kind == 0 ? " moved" : " turned");
      return [=](host::Document& document, int steps) {
        host::Object& object = Find(document, marker);
        document.AddUndo(host::UndoType::kWholeObject, object);
        // Read once, so each part is measured from the start and not from the part before. With 4
        // steps the parts are 0.25, 0.5, 0.75 and 1, with 1 step just 1, and both end at the same
        // place.
        const host::Matrix start = object.Local();
        for (int i = 1; i <= steps; ++i) {
          const double part = double(i) / steps;
          if (kind == 0) {
            object.SetPosition(start.off + way * part);
          } else {
            object.SetRotation(host::HpbFromRotation(start) + host::Vector(turn * part, 0, 0));
          }
          // Evaluated along the way, as in a real drag, so the projector reacts to the places
          // between.
          document.Evaluate();
        }
      };
    case 2:
      what = name + " switched";
      return [=](host::Document& document, int) {
        host::Object& object = Find(document, marker);
        document.AddUndo(host::UndoType::kWholeObject, object);
        object.SetEnabled(!object.IsEnabled());
      };
    case 3:
      return edit(param::kScreenWidth, Between(100, 900));
    case 4:
      return edit(param::kThrowRatio, Between(0.4, 5));
    case 5:
      return edit(param::kFreeFromTarget, OneOf(2) == 0);
    case 6:
      return edit(param::kDistance, Between(200, 1500));
    case 7:
      return edit(param::kShiftV, Between(-0.5, 0.5));
    case 8:
      // May well pick the model that is already there, which makes an edit without a change.
      return edit(param::kProjectorId, std::int32_t{OneOf(2) ? kOrion12 : kHelio16});
    case 9:
      return edit(param::kStacking, OneOf(2) == 0);
    case 10:
      return edit(host::param::kPosition, way);
    case 11: {
      const int handle = std::array{0, 2, 6}[OneOf(3)];
      what = name + " taken by handle " + std::to_string(handle);
      return [=](host::Document& document, int) {
        host::Object& object = Find(document, marker);
        document.AddUndo(host::UndoType::kWholeObject, object);
        TakeAxis(AsProjector(object).value(), handle);
      };
    }
    default:
      // Draws one of the modes 1 to 4, so mode 0 is not among the steps.
      return edit(param::kOpticsMode, std::int32_t{1 + OneOf(4)});
  }
}

// The original takes the step, goes back, takes it again and is built again, while a loaded scene
// and a copy take it once. The day ends with the step in force, so the next one builds on it and
// the scene wanders ever further from its start.
void Planning::Plan(int steps_of_others) {
  for (int day = 0; day < 300; ++day) {
    std::string what;
    const Step step = AnyStep(what);
    SCOPED_TRACE(testing::Message() << day << ": " << what);

    const Reading before = ReadAll(document_);
    // Both are made before the step, so they have to take it themselves with nothing but what was
    // saved or copied.
    const auto loaded = host::ReadScene(host::WriteScene(document_)), copied = document_.CopyForRender();
    for (const auto& other : {loaded.get(), copied.get()}) {
      ASSERT_TRUE(other);
      other->Evaluate();
      // Compared before the step as well, so that a fault in loading is not mistaken for one in
      // the step.
      ASSERT_TRUE(Agree(before, ReadAll(*other))) << (other == loaded.get() ? "loaded" : "copied");
    }
    step(document_, 4);
    document_.Evaluate();
    const Reading after = ReadAll(document_);

    for (const auto& other : {loaded.get(), copied.get()}) {
      // Asks the original after its step. Ending alike in any number of steps does not hold near
      // the vertical, so there the others have to take the same way.
      step(*other, AnyLooksDown() ? 4 : steps_of_others);
      other->Evaluate();
      ASSERT_TRUE(Agree(after, ReadAll(*other)))
          << (other == loaded.get() ? "after loading" : "after copying");
    }

    ASSERT_TRUE(document_.Undo());
    document_.Evaluate();
    ASSERT_TRUE(Agree(before, ReadAll(document_))) << "undone";
    // The step is run anew and not redone. If undo had left something unseen behind, the second
    // result would differ from the first.
    step(document_, 4);
    document_.Evaluate();
    ASSERT_TRUE(Agree(after, ReadAll(document_))) << "done again";

    // Marks the objects as changed though nothing was, so a build that feeds on its own result
    // would show here.
    for (const host::Marker& marker : objects_) Find(document_, marker).MarkChanged(host::change::kData);
    document_.Evaluate();
    ASSERT_TRUE(Agree(after, ReadAll(document_))) << "built again";
  }
}

// The others cover a drag in one leap where the original takes four, which shows that the places
// between leave no trace.
TEST_F(Planning, NothingChangesByItself) {
  Plan(1);
}

// What is up there depends on the way that a beam has taken.
TEST_F(Planning, NothingChangesByItselfAboveAFloor) {
  // Begins at 1 to leave out the group. A pitch of -1.4 is about 80 degrees, so the beams start
  // some 10 degrees from the vertical and the steps carry them across it.
  for (std::size_t i = 1; i < objects_.size(); ++i) Find(document_, objects_[i]).SetRotation({0, -1.4, 0});
  document_.Evaluate();
  Plan(4);
}

}  // namespace
}  // namespace halvo
