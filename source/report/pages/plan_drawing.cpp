/*
 * Turns the projectors of a scene into numbered rectangles on a top view and draws those numbers
 * onto a picture of it. MarksOfProjectors projects what is seen of a projector through a copy of
 * the active view; WritePlanLabels has ArrangePlanLabels find room for the numbers and paints them
 * over a copy of the plan. The marks are in pixels, so the plan must have the size that they were
 * made for.
 */
#include "report/pages/plan_drawing.h"

#include <algorithm>
#include <string>
#include <utility>

#include "host/canvas.h"
#include "host/viewport.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "scene/rig_search.h"
#include "scene/scene_bounds.h"

namespace halvo {
namespace {

constexpr host::Rgb8 kInk{28, 33, 41};
constexpr host::Rgb8 kPaper{255, 255, 255};

// Around what is seen of a projector. One that isn't active has no machine, and stands where its lens would.
PlanArea AreaOf(const host::Object& projector, const host::View& view) {
  SpaceBox seen;
  const auto add = [&](const Vector3D& point) {
    const host::Vector at = view.WorldToScreen(ToHost(point));
    seen.Add(Vector3D{at.x, at.y, 0});
  };
  host::ForEachPart(projector.Cache(), host::Sight::kRender, [&](const host::Object& part) {
    if (const auto corners = CornersInWorld(part)) std::ranges::for_each(*corners, add);
  });
  // Leaves an area without width or height at that point, so its centre still gives the label's
  // line a start.
  if (seen.IsEmpty()) add(FromHost(projector.Data().GetVector(param::kProjectorPoint)));
  return {seen.low.x, seen.low.y, seen.high.x - seen.low.x, seen.high.y - seen.low.y};
}

}  // namespace

std::vector<PlanMark> MarksOfProjectors(host::Document& scene, int width, int height) {
  host::View view(scene);
  view.CopySettings(scene.ActiveView());
  view.frame = {0, 0, width - 1, height - 1};
  std::vector<PlanMark> marks;
  for (const host::Object* projector : CollectProjectorsUnder(scene.FirstObject())) {
    // The count before the entry is added gives the number: the first is P1.
    marks.push_back({AreaOf(*projector, view), "P" + std::to_string(marks.size() + 1)});
  }
  return marks;
}

void WritePlanLabels(const std::vector<PlanMark>& marks, std::unique_ptr<host::Bitmap>& plan) {
  // Without marks the plan isn't touched, not even to ask for its size.
  const auto drawing = marks.empty() ? nullptr : host::Canvas::Create(plan->Width(), plan->Height());
  if (!drawing) return;
  drawing->DrawBitmap(*plan, {0, 0}, {plan->Width(), plan->Height()});
  // A plan 1920 wide gets a size of 40 and an edge of 4; below 432 the size stays at 9.
  const double size = std::max(plan->Width() / 48.0, 9.0), edge = size * 0.1;
  const host::Font font(host::ListFonts().back(), size);
  const auto width_of = [&](const std::string& text) { return host::TextLength(text, font) + size * 0.7; };
  const std::vector<PlanLabel> labels =
      ArrangePlanLabels(marks, plan->Width(), plan->Height(), size * 1.4, width_of);
  drawing->SetFont(font);
  // White with a dark edge, to be seen on every ground.
  for (const auto& [colour, margin] : {std::pair(kInk, edge), std::pair(kPaper, 0.0)}) {
    // All dark lines come before the first white one, so no edge cuts through another label's
    // line. At size 40 the dark line is 12.8 wide and the white one 4.8.
    drawing->SetColour(colour);
    for (const PlanLabel& label : labels) {
      const PlanPoint from = label.mark.machine.Centre(), to = label.area.Centre();
      drawing->Line(from.x, from.y, to.x, to.y, size * 0.12 + 2 * margin);
      const double dot = size * 0.16 + margin;
      drawing->FillEllipse(from.x - 0.5, from.y - 0.5, dot, dot);
    }
  }
  for (const PlanLabel& label : labels) {
    const PlanArea& at = label.area;
    drawing->SetColour(kInk);
    drawing->Fill({at.x, at.y, at.width, at.height}, size * 0.3);
    drawing->SetColour(kPaper);
    drawing->Fill({at.x + edge, at.y + edge, at.width - 2 * edge, at.height - 2 * edge}, size * 0.3 - edge);
    drawing->SetColour(kInk);
    drawing->Write(at.x + size * 0.35, at.y + size * 1.06, label.mark.text);
  }
  // When no bitmap comes out, the caller keeps the plan without numbers.
  if (auto labelled = drawing->ToBitmap()) plan = std::move(labelled);
}

}  // namespace halvo
