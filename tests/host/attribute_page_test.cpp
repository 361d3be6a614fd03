/*
 * Drives an attribute page that shows the parameters of the selected objects and writes edits back
 * to them. The fixture registers a generator with its own gadget, inserts two such objects and
 * builds the page for their type. Scene changes reach the page when the main loop runs, so tests
 * post a change event and call RunPending before they look at it. Gestures go the other way, and
 * their result is in the objects' data as soon as they return. The generator logs the messages it
 * hears, which shows the order and number of edits.
 */
#include "headless/attribute_page.h"
#include "headless/program.h"
#include "host/custom_gui.h"

#include <gmock/gmock.h>

#include "headless/gestures.h"
#include "headless/script.h"
#include "host/application.h"
#include "host/description.h"
#include "host/document.h"
#include "host/main_loop.h"
#include "host/registration.h"
#include "sample_dialog.h"

namespace host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// The ids from 2015 on must match the numbers in the description text below, which the compiler
// can't check. kSwitch is not in that text: it is a bare entry in the object's data.
constexpr int32_t kGui = 999031, kGadget = 1000, kShown = 2015, kSwitch = 1;
constexpr int32_t kWidth = 2016, kShare = 2017, kNote = 2018, kPicture = 2019, kOn = 2020, kResult = 2021;

// A generator with a parameter that a gadget shows, never above 10, until the switch hides it.
class Gauged : public GeneratorPlugin {
 public:
  static constexpr int32_t kType = 999030;

  void Describe(Node& node, Description& description) override {
    description.LoadText(R"(custom 2015 "Calculation" data=GAUGE gui=GAUGEGUI
group 100 "Plain"
  length 2016 "Width"
  percent 2017 "Share"
  text 2018 "Note"
  file 2019 "Picture"
  bool 2020 "On"
  text 2021 "Result" readonly
group 101 "Nothing in it")");
    // Read from the node on each description, so a page that is described again after the switch
    // is set loses the gadget.
    if (node.Data().GetBool(kSwitch)) description.Hide(kShown);
  }
  bool SetParameter(Node& node, const ParameterId& id, const Value& value) override {
    // The others are declined here, and their values still reach the container, as the tests of
    // kShare and kWidth show.
    if (id.first.id != kShown) return false;
    // Caps at the top only: 70 becomes 10, and 7 stays 7.
    node.Data().Set(kShown, std::min(AsInt(value), 10));
    return true;
  }
  bool IsParameterEnabled(Node& node, const ParameterId& id) override {
    // The share can be edited only while kOn is set.
    return id.first.id != kShare || node.Data().GetBool(kOn);
  }
  bool OnMessage(Node&, int32_t id, const MessageData& data) override {
    if (id == message::kInteractionStarts) messages.push_back("start");
    if (id == message::kInteractionEnded) messages.push_back("end");
    if (id == message::kParameterEdited) messages.push_back("edited " + std::to_string(data.parameter));
    return true;
  }
  std::vector<std::string> messages;
};

// Follows the mouse.
class GaugeGui : public CustomGui {
 public:
  class Area : public UserArea {
   public:
    explicit Area(GaugeGui& gui) : gui_(gui) {}
    bool Input(const InputEvent& event) override {
      // Each move sends its x as a value of a drag still going on. After the loop the place of the
      // press is sent as the final one, so a press at 7 that moves over 8 and 70 ends at 7.
      for (MouseDrag drag(event); drag.Next();) gui_.SendValue(drag.x, true);
      gui_.SendValue(event.x, false);
      return true;
    }

   private:
    GaugeGui& gui_;
  };

  void SetValue(const Value& new_value, bool is_mixed) override {
    value = AsInt(new_value);
    mixed = is_mixed;
    // Counts calls, not changes, so a test can tell that an equal value was not sent again.
    ++sets;
  }
  Value GetValue(bool& is_mixed) const override {
    is_mixed = mixed;
    return value;
  }
  Size PreferredSize() override { return {150, 72}; }

  int32_t value = -1;
  bool mixed = false;
  int sets = 0;

 private:
  void CreateLayout() override { AddArea(kGadget, area_, {Fit::kBoth}); }
  // The constructor of Area only stores the reference, so the gui may pass itself before it is
  // fully built.
  Area area_{*this};
};

class AttributePageTest : public testing::Test {
 protected:
  // The types are registered first because NewObject finds them by id. The last RunPending gives
  // the gadget its first value, which is why the first test counts one set.
  AttributePageTest() {
    RegisterGenerator({.id = Gauged::kType}, std::make_unique<Gauged>);
    RegisterGui({.id = kGui, .symbol = "GAUGEGUI"}, std::make_unique<GaugeGui>);
    document_ = OpenDocument(std::make_unique<Document>());
    SetActiveDocument(document_);
    for (Object*& object : objects_) object = document_->InsertObject(NewObject(Gauged::kType));
    for (Object* object : objects_) object->Data().Set(kShown, 3);
    document_->SetActiveObject(objects_[0]);
    page_ = std::make_unique<AttributePage>(*document_, Gauged::kType);
    RunPending();
  }
  // The page holds on to the document, so it goes first. The registrations go last, which frees
  // the ids for the constructor of the next test.
  ~AttributePageTest() override {
    page_.reset();
    CloseDocument(document_);
    RunPending();
    ForgetRegistrations();
  }
  // Starts from no selection, so that exactly the given objects are selected, and returns once the
  // page has caught up.
  void Select(std::initializer_list<int> objects) {
    document_->SetActiveObject(nullptr);
    for (const int i : objects) objects_[i]->SetBits(bit::kSelected);
    PostChangeEvent();
    RunPending();
  }
  const Container& DataOf(int object) { return objects_[object]->Data(); }
  // The cast holds because the description gives kShown the gui GAUGEGUI. Not to be called while
  // the parameter is hidden, since there is no gadget then.
  GaugeGui& Gauge() { return static_cast<GaugeGui&>(*page_->Gui(kShown)); }
  std::vector<std::string>& Messages(int object) { return objects_[object]->PluginAs<Gauged>()->messages; }

  Script user_;
  Document* document_;
  Object* objects_[2] = {};
  std::unique_ptr<AttributePage> page_;
};

TEST_F(AttributePageTest, ValuesArriveFromTheMainLoopWhenTheyDiffer) {
  EXPECT_EQ(Gauge().value, 3);
  EXPECT_EQ(Gauge().sets, 1);
  PostChangeEvent();
  RunPending();
  EXPECT_EQ(Gauge().sets, 1);

  objects_[1]->SetBits(bit::kSelected);
  objects_[1]->Data().Set(kShown, 4);
  PostChangeEvent();
  // The event is only posted so far; the gadget learns of the difference in RunPending.
  EXPECT_FALSE(Gauge().mixed);
  RunPending();
  EXPECT_TRUE(Gauge().mixed);
}

TEST_F(AttributePageTest, ADragEditsEverySelectedObjectInOneUndoStep) {
  Select({0, 1});
  Press(Gauge(), kGadget, {7, 20}, {.path = {{8, 20}, {70, 20}}});
  for (int i : {0, 1}) {
    EXPECT_EQ(objects_[i]->Data().GetInt(kShown), 7);
    // Three edits: 8, then 70, then the closing 7. Start and end enclose them once for the whole
    // drag, in both objects.
    EXPECT_THAT(Messages(i), ElementsAre("start", "edited 2015", "edited 2015", "edited 2015", "end"));
  }
  RunPending();
  EXPECT_EQ(Gauge().value, 7);
  Press(Gauge(), kGadget, {70, 20});
  RunPending();
  // 70 was sent, but SetParameter kept 10, and the gadget has to show what was kept.
  EXPECT_EQ(Gauge().value, 10) << "what the object made of it";
  // One step for each press. The values the fixture wrote straight into the data made no step, so
  // a third Undo finds nothing.
  EXPECT_TRUE(document_->Undo());
  EXPECT_TRUE(document_->Undo());
  EXPECT_EQ(objects_[1]->Data().GetInt(kShown), 3);
  EXPECT_FALSE(document_->Undo());
}

TEST_F(AttributePageTest, AFieldShowsItsParameterInPeoplesUnits) {
  objects_[0]->Data().Set(kResult, "fine");
  Select({0});
  EXPECT_EQ(page_->Get(kResult), Value("fine"));
  EXPECT_FALSE(Change(*page_, kResult, "better")) << "a result";
  // The share is greyed out until this is on, and the page learns of it in RunPending.
  EXPECT_TRUE(Change(*page_, kOn, true));
  RunPending();
  EXPECT_TRUE(Change(*page_, kShare, 12.5));
  // The field works in percent and the data in fractions: 12.5 is stored as 0.125.
  EXPECT_EQ(DataOf(0).GetReal(kShare), 0.125);
  // The answer has to be waiting before the button asks for a file.
  user_.ChooseFile("/pictures/a.png");
  EXPECT_TRUE(Press(*page_, kPicture | 0x40000000)) << "the button beside the field";
  EXPECT_EQ(DataOf(0).GetFileName(kPicture), "/pictures/a.png");
}

TEST_F(AttributePageTest, AGreyedOutFieldTakesNothing) {
  // kOn was never set, so the share is disabled. Click, keys and direct change must all fail,
  // without a stored value or an undo step.
  EXPECT_FALSE(Press(*page_, kShare));
  Type(*page_, "7");
  PressKey(*page_, key::kReturn);
  EXPECT_FALSE(Change(*page_, kShare, 7.0));
  EXPECT_FALSE(DataOf(0).Has(kShare));
  EXPECT_FALSE(document_->Undo());
}

TEST_F(AttributePageTest, WhatDiffersIsEmptyUntilItIsEnteredForAll) {
  objects_[0]->Data().Set(kWidth, 5.0);
  Select({0, 1});
  EXPECT_EQ(page_->Get(kWidth), Value());
  // Zero is the telling case: a page that took it for an empty or unchanged value would leave the
  // objects different. The same goes for false below.
  EXPECT_TRUE(Change(*page_, kWidth, 0.0));
  for (const int i : {0, 1}) EXPECT_EQ(DataOf(i).Get(kWidth), Value(0.0));

  objects_[0]->Data().Set(kOn, true);
  Select({0, 1});
  EXPECT_TRUE(Change(*page_, kOn, false));
  for (const int i : {0, 1}) EXPECT_EQ(DataOf(i).Get(kOn), Value(false));
}

TEST_F(AttributePageTest, WhatIsBeingTypedForSeveralOutlivesAChangeOfTheScene) {
  objects_[0]->Data().Set(kNote, "left");
  Select({0, 1});
  Press(*page_, kNote);
  Type(*page_, "both");
  // The notes differ, so the field began empty. Refreshing it now must not throw away the text
  // that is not yet entered.
  PostChangeEvent();
  RunPending();
  PressKey(*page_, key::kReturn);
  for (const int i : {0, 1}) EXPECT_EQ(DataOf(i).GetText(kNote), "both");
}

TEST_F(AttributePageTest, WhatIsBeingTypedStaysWithItsObject) {
  Press(*page_, kNote);
  Type(*page_, "left");
  // The selection changes before Return, so the text has to be written to the first object before
  // the page turns to the second.
  Select({1});
  EXPECT_EQ(DataOf(0).GetText(kNote), "left");
  EXPECT_FALSE(DataOf(1).Has(kNote));
  EXPECT_EQ(page_->Get(kNote), Value(""));
}

TEST_F(AttributePageTest, AGadgetWorksWithinThePage) {
  // Pressed through the page and not through the gadget itself. The 7 shows that the position
  // arrives in the gadget's own coordinates.
  EXPECT_TRUE(Press(*page_, kShown, {7, 20}, {.path = {{9, 20}}}));
  EXPECT_EQ(DataOf(0).GetInt(kShown), 7);
}

TEST_F(AttributePageTest, AGadgetMayVanishUnderItsOwnDrag) {
  // The 8 is sent normally. The hook then removes the gadget before the 9 is sent, so neither the
  // 9 nor the closing 7 reaches the object.
  Press(Gauge(), kGadget, {7, 20}, {.path = {{8, 20}, {.x = 9, .y = 20, .hook = [&] {
                                                         objects_[0]->Data().Set(kSwitch, true);
                                                         PostChangeEvent();
                                                         RunPending();
                                                         EXPECT_FALSE(page_->Gui(kShown));
                                                       }}}});
  EXPECT_EQ(objects_[0]->Data().GetInt(kShown), 8) << "it is no longer heard";
  // The switch of the second object is off, so its page has the gadget again.
  document_->SetActiveObject(objects_[1]);
  PostChangeEvent();
  RunPending();
  EXPECT_TRUE(page_->Gui(kShown));
  EXPECT_TRUE(document_->Undo()) << "the drag has ended";
  EXPECT_TRUE(page_->Paint());
}

}  // namespace
}  // namespace host
