#include "host/attribute_page.h"

#include <algorithm>

#include "host/application.h"
#include "host/border.h"
#include "host/description.h"
#include "host/document.h"
#include "host/registration.h"
#include "windows/gadget_style.h"
#include "windows/window.h"

namespace host {

void CustomGui::SendValue(const Value& value, bool in_drag) {
  if (page_) page_->Edit(parameter_, value, in_drag);
}

void CustomGui::SendLayoutChanged() {
  if (page_) window_->Resize(page_->SizeOf(*this));
}

AttributePage::AttributePage(Document& document, int32_t type) : document_(document.Id()), type_(type) {
  listener_ = ListenToEvents([this](int32_t event) {
    if (event == kSceneChanged) Update();
  });
  Update();
}

AttributePage::~AttributePage() {
  EndDrag();
  for (const Row& row : rows_) row.gui->page_ = nullptr;
}

void AttributePage::SetWidth(int width) {
  width_ = width;
  for (const Row& row : rows_) row.gui->window_->Resize(SizeOf(*row.gui));
}

CustomGui* AttributePage::Gui(int32_t parameter) const {
  const auto found =
      std::find_if(rows_.begin(), rows_.end(), [&](const Row& row) { return row.parameter == parameter; });
  return found == rows_.end() ? nullptr : found->gui.get();
}

std::vector<Object*> AttributePage::Objects() const {
  const Document* document = FindDocument(document_);
  std::vector<Object*> objects = document ? document->SelectedObjects() : std::vector<Object*>();
  std::erase_if(objects, [&](const Object* object) { return object->Type() != type_; });
  return objects;
}

Size AttributePage::SizeOf(CustomGui& gui) const {
  const Size preferred = gui.PreferredSize();
  return {width_ > 0 ? width_ : preferred.width, preferred.height};
}

AttributePage::Row AttributePage::MakeRow(int32_t parameter, const Registration& gui, std::string name) {
  Row row{parameter, gui.info.id, std::move(name), nullptr};
  row.gui = gui.create_gui();
  if (!row.gui || !row.gui->Open(row.gui_id, SizeOf(*row.gui))) return row;
  row.gui->page_ = this;
  row.gui->parameter_ = parameter;
  row.gui->window_->owner = row.gui;
  return row;
}

void AttributePage::Update() {
  const std::vector<Object*> objects = Objects();
  std::vector<Row> before;
  before.swap(rows_);
  Description page = objects.empty() ? Description() : objects.front()->Describe();
  for (const DescriptionElement& element : page.Elements()) {
    if (element.gui.empty() || !page.FindVisible(element.id)) continue;
    const Registration* gui = FindRegistration(PluginKind::kGui, element.gui);
    if (!gui) continue;
    const auto same = std::find_if(before.begin(), before.end(), [&](const Row& row) {
      return row.parameter == element.id && row.gui_id == gui->info.id;
    });
    Row row = same != before.end() ? *same : MakeRow(element.id, *gui, element.Name());
    if (row.gui && row.gui->IsOpen()) rows_.push_back(std::move(row));
  }
  // Those that are left out close at once. One that is just calling back lives until it has returned.
  for (const Row& row : before) {
    if (Gui(row.parameter) == row.gui.get()) continue;
    EndDrag();
    row.gui->page_ = nullptr;
    row.gui->Close();
  }
  for (const Row& row : rows_) ShowValue(row, objects);
}

void AttributePage::ShowValue(const Row& row, const std::vector<Object*>& objects) {
  const Value value = objects.front()->GetParameter(row.parameter);
  const bool mixed = std::any_of(objects.begin(), objects.end(), [&](Object* object) {
    return object->GetParameter(row.parameter) != value;
  });
  bool was_mixed = false;
  CallModule(0, "gadget", [&] {
    if (row.gui->GetValue(was_mixed) == value && was_mixed == mixed) return;
    row.gui->SetValue(value, mixed);
  });
}

void AttributePage::Edit(int32_t parameter, const Value& value, bool in_drag) {
  Document* document = FindDocument(document_);
  if (!document) return;
  if (dragged_.empty()) StartDrag(*document);
  for (const Link& link : dragged_) {
    if (Node* object = link.Resolve(document)) object->EditParameter(parameter, value);
  }
  if (!in_drag) EndDrag();
  RedrawViews();
}

void AttributePage::StartDrag(Document& document) {
  document.StartUndo();
  for (Object* object : Objects()) {
    dragged_.emplace_back(object);
    document.AddUndo(UndoType::kWholeObject, *object);
    object->Send(message::kInteractionStarts);
  }
  if (dragged_.empty()) document.EndUndo();
}

void AttributePage::EndDrag() {
  Document* document = FindDocument(document_);
  const std::vector<Link> dragged = std::exchange(dragged_, {});
  if (!document || dragged.empty()) return;
  for (const Link& link : dragged) {
    if (Node* object = link.Resolve(document)) object->Send(message::kInteractionEnded);
  }
  document->EndUndo();
}

std::unique_ptr<Bitmap> AttributePage::Paint() {
  constexpr int kMargin = 10, kGap = 4;
  const int margin = ScaledPixels(kMargin), gap = ScaledPixels(kGap);
  const Font font = FontId::kPlain;
  Size size{0, margin};
  for (const Row& row : rows_) {
    const Size gui = row.gui->window_->CurrentSize();
    size.width = std::max({size.width, gui.width + 2 * margin, TextWidth(row.name, font) + 2 * margin});
    size.height += FontHeight(font) + gap + gui.height + margin;
  }
  const auto canvas = Canvas::Create(size.width, size.height);
  if (!canvas) return nullptr;
  const GadgetColours colours = CurrentColours();
  canvas->SetColour(colours.background);
  canvas->FillRectangle({0, 0}, {size.width - 1, size.height - 1});
  int y = margin;
  for (const Row& row : rows_) {
    canvas->DrawText({margin, y}, row.name, colours.text);
    y += FontHeight(font) + gap;
    const Size gui = row.gui->window_->CurrentSize();
    if (const auto picture = row.gui->Paint()) canvas->DrawBitmap(*picture, {margin, y}, gui);
    y += gui.height + margin;
  }
  return canvas->ToBitmap();
}

}  // namespace host
