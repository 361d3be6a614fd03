/*
 * Opens a scene, prints a table of its objects' summary values and saves three PNG pictures of it
 * in the current folder. Before the document goes to the host, ShowScene makes sure that none of
 * the files to be written is one the scene reads. The module then gets idle time between two
 * evaluations, and the table and pictures come from the result. The pictures share one document,
 * so each step that changes a setting for its picture sets it again before the next one starts.
 */
#include "show_scene.h"

#include <algorithm>
#include <iostream>

#include "headless/program.h"
#include "host/application.h"
#include "host/bitmap.h"
#include "host/description.h"
#include "host/document.h"
#include "host/main_loop.h"
#include "host/registration.h"
#include "host/render.h"
#include "host/scene_file.h"
#include "host/viewport.h"
#include "scene_files.h"

namespace {

// Falls back to the name of the registered type, as in "Cube without a name", and to a fixed text
// when the type isn't registered.
std::string NameOf(const host::Object& object) {
  if (!object.Name().empty()) return object.Name();
  const auto* type = host::FindRegistration(host::PluginKind::kGenerator, object.Type());
  return type ? type->info.name + " without a name" : "Object without a name";
}

// Nothing for an object that has none.
void PrintSummary(host::Object& object) {
  // Values start after two spaces and 23 characters: a name of 10 is padded with 13 spaces. A name
  // of 30 grows to 31, so a space still parts it from its value.
  constexpr size_t kColumn = 23;
  host::Description page = object.Describe();
  std::string lines;
  for (const host::DescriptionElement& element : page.Elements()) {
    if (!element.settings.GetBool(host::element::kInSummary) || !page.FindVisible(element.id)) continue;
    std::string name = element.Name();
    name.resize(std::max(name.size() + 1, kColumn), ' ');
    lines += "  " + name + host::ReadableText(element, object.GetParameter(element.id)) + '\n';
  }
  // The lines are gathered first so that an object without summary values prints no heading
  // either.
  if (!lines.empty()) std::cout << '\n' << NameOf(object) << '\n' << lines;
}

// Prints a parent before its children and these before its next sibling. Null is an empty level
// and ends the recursion.
void PrintSummaries(host::Object* first) {
  for (host::Object* object = first; object; object = object->Next()) {
    PrintSummary(*object);
    PrintSummaries(object->FirstChild());
  }
}

// What the user sets on the module's page of the preferences.
void SetPreference(int32_t id, const host::Value& value) {
  constexpr int32_t kPage = 1070099;
  // Without a registered page the value goes nowhere and nothing is reported; callers carry on
  // with the setting as it was.
  const host::Registration* page = host::FindRegistration(host::PluginKind::kPreferencesPage, kPage);
  host::Document node;  // the page keeps nothing in it
  if (page) page->create()->SetParameter(node, id, value);
}

// With the projectors' own lights, which know shade.
std::unique_ptr<host::Bitmap> RenderWithLights(host::Document& document) {
  constexpr int32_t kLuminousSlides = 1050;
  // The idle loop runs after both changes of this preference, so that what a change sets off has
  // ended before the scene is used again.
  SetPreference(kLuminousSlides, false);
  host::RunUntilIdle();
  const host::View::Frame& frame = document.ActiveView().frame;
  auto picture = host::Bitmap::Create(frame.Width(), frame.Height());
  // A bitmap that couldn't be created skips the render. The result is only noted here, because the
  // preference has to be set to true after a failure too.
  const bool done = picture && host::RenderDocument(document, {}, *picture) == host::kRenderOk;
  SetPreference(kLuminousSlides, true);
  host::RunUntilIdle();
  return done ? std::move(picture) : nullptr;
}

// The viewport with the light on its surfaces in false colours: the effect is in the render settings, and the
// view shows it. Renders that follow are without it.
std::unique_ptr<host::Bitmap> PaintWithLumaMap(host::Document& document) {
  constexpr int32_t kLumaMap = 1069770;
  constexpr int32_t kShowLumaMap = 1072;
  auto effect = host::NewVideoPost(kLumaMap);
  // SavePicture takes the null for a picture that can't be written and reports it.
  if (!effect) return nullptr;
  // The render settings own the effect from here on; the plain pointer is kept to switch it off
  // below.
  host::VideoPost* inserted = document.ActiveRenderSettings().InsertVideoPost(std::move(effect));
  host::View& view = document.ActiveView();
  // The view has to be told to show the map before it draws, and has to draw before it paints.
  view.Data().Set(kShowLumaMap, true);
  view.Draw();
  auto picture = view.Paint();
  view.Data().Set(kShowLumaMap, false);
  // The effect stays in the render settings, only disabled. Left enabled, it would take part in
  // the render that ShowScene makes next.
  inserted->enabled = false;
  return picture;
}

// A missing picture and a failed save end in the same message. The false result also keeps
// ShowScene from making the pictures that would follow.
bool SavePicture(const host::Bitmap* picture, const host::Location& file, const char* what) {
  if (!picture || !picture->Save(file, host::ImageFormat::kPng)) {
    std::cerr << "halvo-host: " << file.string() << " can't be written\n";
    return false;
  }
  std::cout << what << file.string() << '\n';
  return true;
}

}  // namespace

// For "shows/hall.scene" this is "hall-report.pdf": the folder and the last extension are dropped.
// Scenes with the same stem in different folders therefore share their output names.
std::string ReportFileOf(const host::Location& scene) {
  return scene.stem().string() + "-report.pdf";
}

bool ShowScene(const host::Location& scene) {
  std::string error;
  auto loaded = host::LoadScene(scene, &error);
  if (!loaded) {
    std::cerr << "halvo-host: " << scene.string() << ": " << error << '\n';
    return false;
  }
  const host::Location folder = std::filesystem::current_path();
  const std::string name = scene.stem().string();
  const host::Location viewport = folder / (name + ".png");
  const host::Location luma_map = folder / (name + "-luma.png");
  const host::Location render = folder / (name + "-render.png");
  // The report is written by the caller after this function has returned, but it is checked here
  // with the pictures. As the loop ends before anything is saved, a refusal leaves no files
  // behind.
  for (const host::Location& file : {viewport, luma_map, render, folder / ReportFileOf(scene)}) {
    if (!IsReadByScene(*loaded, file)) continue;
    std::cerr << "halvo-host: " << file.string()
              << " belongs to the scene and would be replaced: start this in another folder\n";
    return false;
  }

  // Ownership passes to the host, so loaded is empty from here on and the document is used through
  // the plain pointer.
  host::Document* document = host::OpenDocument(std::move(loaded));
  host::SetActiveDocument(document);
  document->Evaluate();
  host::RunUntilIdle();  // what the module does to a new scene when it finds the time
  // Takes in what the idle work has changed, so that the table and the pictures show the finished
  // scene.
  document->Evaluate();
  PrintSummaries(document->FirstObject());

  host::View& view = document->ActiveView();
  view.Draw();
  // The first failure ends the chain: if the luma map can't be saved, no render is started, while
  // the viewport picture stays on disk. Each temporary picture lives until the whole expression
  // ends, so the plain pointers stay valid during the save.
  return SavePicture(view.Paint().get(), viewport, "\nThe viewport is in ") &&
         SavePicture(PaintWithLumaMap(*document).get(), luma_map, "The light on its surfaces is in ") &&
         SavePicture(RenderWithLights(*document).get(), render, "The rendered picture is in ");
}
