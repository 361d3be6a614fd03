#include "host/attribute_page.h"

#include <gmock/gmock.h>

#include "host/application.h"
#include "host/description.h"
#include "host/document.h"
#include "host/gestures.h"
#include "host/main_loop.h"
#include "host/registration.h"
#include "host/script.h"
#include "sample_dialog.h"

namespace host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr int32_t kGui = 999031, kGadget = 1000, kShown = 2015, kSwitch = 1;

// A generator with a parameter that a gadget shows, never above 10, until the switch hides it.
class Gauged : public GeneratorPlugin {
 public:
  static constexpr int32_t kType = 999030;

  void Describe(Node& node, Description& description) override {
    description.LoadText("custom 2015 \"Calculation\" data=GAUGE gui=GAUGEGUI\nreal 2016 \"Plain\"");
    if (node.Data().GetBool(kSwitch)) description.Hide(kShown);
  }
  bool SetParameter(Node& node, const ParameterId& id, const Value& value) override {
    if (id.first.id != kShown) return false;
    node.Data().Set(kShown, std::min(AsInt(value), 10));
    return true;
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
  Area area_{*this};
};

class AttributePageTest : public testing::Test {
 protected:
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
  ~AttributePageTest() override {
    page_.reset();
    CloseDocument(document_);
    RunPending();
    ForgetRegistrations();
  }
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
  EXPECT_FALSE(Gauge().mixed);
  RunPending();
  EXPECT_TRUE(Gauge().mixed);
}

TEST_F(AttributePageTest, ADragEditsEverySelectedObjectInOneUndoStep) {
  objects_[1]->SetBits(bit::kSelected);
  Press(Gauge(), kGadget, {7, 20}, {.path = {{8, 20}, {70, 20}}});
  for (int i : {0, 1}) {
    EXPECT_EQ(objects_[i]->Data().GetInt(kShown), 7);
    EXPECT_THAT(Messages(i), ElementsAre("start", "edited 2015", "edited 2015", "edited 2015", "end"));
  }
  RunPending();
  EXPECT_EQ(Gauge().value, 7);
  Press(Gauge(), kGadget, {70, 20});
  RunPending();
  EXPECT_EQ(Gauge().value, 10) << "what the object made of it";
  EXPECT_TRUE(document_->Undo());
  EXPECT_TRUE(document_->Undo());
  EXPECT_EQ(objects_[1]->Data().GetInt(kShown), 3);
  EXPECT_FALSE(document_->Undo());
}

TEST_F(AttributePageTest, AGadgetMayVanishUnderItsOwnDrag) {
  Press(Gauge(), kGadget, {7, 20}, {.path = {{8, 20}, {.x = 9, .y = 20, .hook = [&] {
                                                         objects_[0]->Data().Set(kSwitch, true);
                                                         PostChangeEvent();
                                                         RunPending();
                                                         EXPECT_FALSE(page_->Gui(kShown));
                                                       }}}});
  EXPECT_EQ(objects_[0]->Data().GetInt(kShown), 8) << "it is no longer heard";
  document_->SetActiveObject(objects_[1]);
  PostChangeEvent();
  RunPending();
  EXPECT_TRUE(page_->Gui(kShown));
  EXPECT_TRUE(document_->Undo()) << "the drag has ended";
  EXPECT_TRUE(page_->Paint());
}

}  // namespace
}  // namespace host
