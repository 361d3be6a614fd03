/*
 * Reads and writes the settings of the test card that a projector's page shows, which live in a
 * shader of its linked slide. Reading never creates anything and falls back to the defaults;
 * writing makes the card first if it is missing, records it for undo, changes it, then tells the
 * host. SwitchDrawing and ResetDisplay change the projector and the card together through
 * ChangeDisplay, then refresh the page.
 */
#include "projector/page/card_settings.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "host/application.h"
#include "host/document.h"
#include "projector/slides/slide_material.h"
#include "projector/slides/slide_update.h"
#include "rules/projector/parameters.h"
#include "shader/test_pattern_parameters.h"

namespace halvo {
namespace {

// What the projector draws, with what counts while it is absent.
constexpr std::pair<param::Id, bool> kSwitches[] = {
    {param::kShowCones, false},       {param::kShowScreen, false},  {param::kShowCard, false},
    {param::kShowThrowScale, false},  {param::kShowHandles, false}, {param::kShowBankingRing, false},
    {param::kShowCardButtons, false}, {param::kSlideOn, true}};

// Of the test card.
constexpr std::array<std::int32_t, 8> kCardSwitches = {42030, 42102, 42020, 42031,
                                                       42033, 42103, 42104, 42105};

// First and last, of which a reset takes each in turn.
constexpr std::pair<std::int32_t, std::int32_t> kResettable[] = {
    {42010, 42011}, {42014, 42014}, {42020, 42021}, {42030, 42031}, {42033, 42033},
    {42100, 42107}, {42110, 42118}, {42200, 42205}, {42210, 42215}, {42220, 42225},
    {42250, 42250}, {42252, 42253}, {42255, 42255}, {42260, 42265}, {42270, 42275}};

// Null both when no slide is linked and when the slide has no test pattern shader.
host::Shader* CardOf(const host::Object& projector) {
  const host::Material* slide = LinkedSlide(projector, projector.GetDocument());
  return slide ? FindShader(*slide, kTestPatternType) : nullptr;
}

// The shader is told first, then the material that holds it is updated.
void TellHost(const host::Object& projector, host::Shader& card) {
  card.Send(host::message::kUpdate);
  if (host::Material* slide = LinkedSlide(projector, projector.GetDocument())) slide->Update();
}

// Applies the slide data only when there is no card. The result can still be null, so callers
// check it.
host::Shader* MakeCardOf(Projector projector) {
  if (!CardOf(*projector)) ApplySlideData(projector);
  return CardOf(*projector);
}

// The card is kept by the slide, so the projector's own undo step knows nothing of it.
void RecordCard(const host::Object& projector, host::Shader& card) {
  // Has to run before the card is changed, as undo restores the state recorded here.
  if (host::Document* document = projector.GetDocument()) {
    document->AddUndo(host::UndoType::kParameters, card);
  }
}

// What a button does to the projector and its card, in one undo step.
template <typename Change>
void ChangeDisplay(Projector projector, const Change& change) {
  host::Document* document = projector->GetDocument();
  // Fetched before the undo step is opened, and the same pointer serves for the whole change.
  host::Shader* card = MakeCardOf(projector);
  if (document) {
    document->StartUndo();
    document->AddUndo(host::UndoType::kWholeObject, *projector);
  }
  if (card) RecordCard(*projector, *card);
  // Runs without a card too, with null, so that the projector's own switches still change. The
  // callback must check for it.
  change(card);
  if (card) TellHost(*projector, *card);
  if (document) document->EndUndo();
}

void FollowDisplay(host::Object& projector) {
  // The description is marked along with the data, since the page's captions and hidden fields
  // depend on the switches.
  projector.MarkChanged(host::change::kData | host::change::kDescription);
  host::PostChangeEvent();
}

}  // namespace

host::Value GetCardSetting(const host::Object& projector, std::int32_t id) {
  const host::Shader* card = CardOf(projector);
  // The page's number less kCardSettings is the shader's: 42030 is read as 1030.
  return (card ? card->Data() : TestPatternDefaults()).Get(id - kCardSettings);
}

void SetCardSetting(Projector projector, std::int32_t id, const host::Value& value) {
  host::Shader* card = MakeCardOf(projector);
  if (!card) return;
  RecordCard(*projector, *card);
  card->SetParameter(id - kCardSettings, value);
  TellHost(*projector, *card);
}

DrawnSwitches CountDrawnSwitches(const host::Object& projector) {
  DrawnSwitches drawn;
  const auto count = [&](bool on) {
    ++drawn.total;
    // Adds 1 for true and 0 for false. With the two lists as they stand, the total is 8 + 8 = 16.
    drawn.count += on;
  };
  // A switch missing from the data counts by its own fallback, so the slide is on and the others
  // are off.
  for (const auto& [id, absent] : kSwitches) count(projector.Data().GetBool(id, absent));
  for (const std::int32_t id : kCardSwitches) count(host::AsBool(GetCardSetting(projector, id)));
  return drawn;
}

void SwitchDrawing(Projector projector, bool on) {
  ChangeDisplay(projector, [&](host::Shader* card) {
    // This includes the slide itself, so switching everything off also disables the card's
    // settings on the page.
    for (const auto& each : kSwitches) projector->Data().Set(each.first, on);
    if (!card) return;
    for (const std::int32_t id : kCardSwitches) card->SetParameter(id - kCardSettings, on);
  });
  FollowDisplay(*projector);
}

void ResetDisplay(Projector projector) {
  ChangeDisplay(projector, [&](host::Shader* card) {
    host::Container& data = projector->Data();
    // Writes a value for each switch instead of removing it: on for each but the screen. These
    // aren't the fallbacks for absent ones, which are mostly off.
    for (const auto& each : kSwitches) data.Set(each.first, each.first != param::kShowScreen);
    data.Set(param::kDrawUnselected, false);
    // An empty file name gives way to the test card again.
    data.Set(param::kSlideFile, host::FileName());
    data.Set(param::kColour, host::Vector(1));
    projector->SetParameter(host::param::kUseDisplayColour, std::int32_t{0});
    if (!card) return;
    for (const auto& [first, last] : kResettable) {
      // Both ends are included, so a pair with equal ends resets one setting. Numbers in the gaps
      // between the pairs keep their values.
      for (std::int32_t id = first - kCardSettings; id <= last - kCardSettings; ++id) {
        card->SetParameter(id, TestPatternDefaults().Get(id));
      }
    }
  });
  // Comes after the data is written, so that the slide is applied from the cleared file and the
  // reset switches.
  ApplySlideData(projector);
  FollowDisplay(*projector);
}

}  // namespace halvo
