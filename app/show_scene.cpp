#include "show_scene.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <iostream>

#include "host/application.h"
#include "host/bitmap.h"
#include "host/description.h"
#include "host/document.h"
#include "host/main_loop.h"
#include "host/scene_file.h"
#include "host/viewport.h"

namespace {

std::string NumberText(double value, int decimals) {
  std::array<char, 400> text;
  const auto end = std::to_chars(text.begin(), text.end(), value, std::chars_format::fixed, decimals).ptr;
  return {text.begin(), end};
}

std::string TextOf(const host::DescriptionElement& element, const host::Value& value) {
  if (element.kind == "text") return host::AsText(value);
  if (element.kind == "length") return NumberText(host::AsReal(value) / 100, 2) + " m";
  return NumberText(host::AsReal(value), 3);
}

// Nothing for an object that has none.
void PrintSummary(host::Object& object) {
  constexpr size_t kColumn = 16;
  host::Description page = object.Describe();
  std::string lines;
  for (const host::DescriptionElement& element : page.Elements()) {
    if (!element.settings.GetBool(host::element::kInSummary) || !page.FindVisible(element.id)) continue;
    std::string name = element.Name();
    name.resize(std::max(name.size() + 1, kColumn), ' ');
    lines += "  " + name + TextOf(element, object.GetParameter(element.id)) + '\n';
  }
  if (!lines.empty()) std::cout << '\n' << object.Name() << '\n' << lines;
}

void PrintSummaries(host::Object* first) {
  for (host::Object* object = first; object; object = object->Next()) {
    PrintSummary(*object);
    PrintSummaries(object->FirstChild());
  }
}

}  // namespace

bool ShowScene(const host::Location& scene) {
  std::string error;
  auto loaded = host::LoadScene(scene, &error);
  if (!loaded) {
    std::cerr << "halvo-host: " << scene.string() << ": " << error << '\n';
    return false;
  }
  host::Document* document = host::OpenDocument(std::move(loaded));
  host::SetActiveDocument(document);
  document->Evaluate();
  host::RunPending();
  PrintSummaries(document->FirstObject());

  host::View& view = document->ActiveView();
  view.Draw();
  const auto picture = view.Paint();
  const host::Location file = std::filesystem::current_path() / scene.stem().replace_extension(".png");
  if (!picture || !picture->Save(file, host::ImageFormat::kPng)) {
    std::cerr << "halvo-host: " << file.string() << " can't be written\n";
    return false;
  }
  std::cout << "\nThe viewport is in " << file.string() << '\n';
  return true;
}
