// A document with the plug-in and the sample catalogue, as a designer finds them.
#pragma once

#include <filesystem>
#include <string>

#include "headless/program.h"
#include "host/document.h"
#include "host/registration.h"
#include "host/viewport.h"
#include "projector/generator/projector_generator.h"
#include "projector/state/gadget_data.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/projector/parameters.h"

namespace halvo {

// Models and lenses of the sample catalogue.
constexpr std::int32_t kOrion12 = 3;
constexpr std::int32_t kHelio16 = 5;

// Has to be made before the first document and outlive it, since the destructor forgets the
// registrations that the objects rely on.
class Stage {
 public:
  Stage() {
    RegisterGadgetData<InfoSheetData>();
    RegisterGadgetData<CalcBlockData>();
    RegisterGadgetData<TrScaleData>();
    RegisterProjectorGenerator();
    InstallCatalogue(true);
  }
  ~Stage() { host::ForgetRegistrations(); }

  // False sets an empty list of candidates, so a test can take the catalogue away and bring it
  // back while it runs.
  static void InstallCatalogue(bool installed) {
    std::vector<std::filesystem::path> files;
    if (installed) files.push_back(quern::DefaultProjectorDatabasePath());
    quern::SharedDatabaseService().SetDatabaseCandidates(std::move(files));
  }
};

class ProjectorOnStage {
 public:
  explicit ProjectorOnStage(host::Document& document)
      : document_(document), object_(document.InsertObject(host::NewObject(kCustomProjectorType))) {
    // The first evaluation builds the projector, so a test can read its results straight after
    // construction.
    document.Evaluate();
  }
  ProjectorOnStage(host::Document& document, std::int32_t model) : ProjectorOnStage(document) {
    // The source is switched to the catalogue before the model is chosen from it.
    Edit(param::kSource, int32_t{0});
    Edit(param::kProjectorId, model);
  }

  // Takes the way of a user's edit and evaluates each time. Values written straight into Data()
  // skip this and need MarkChanged and Evaluate from the caller.
  void Edit(std::int32_t id, const host::Value& value) {
    object_->EditParameter(id, value);
    document_.Evaluate();
  }

  std::string Text(std::int32_t id) const { return object_->Data().GetText(id); }
  double Real(std::int32_t id) const { return object_->Data().GetReal(id); }
  host::Vector ScreenPoint() const { return object_->Data().GetVector(param::kScreenPoint); }
  host::Object& operator*() const { return *object_; }
  host::Object* operator->() const { return object_; }

 private:
  host::Document& document_;
  // The document owns the object; this pointer only follows it and does not keep it alive.
  host::Object* object_;
};

}  // namespace halvo
