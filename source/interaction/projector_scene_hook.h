// "Projector Interaction": every document has one. It keeps a document's projectors consistent with each
// other and with the preferences, draws over the view and takes what the mouse does there.
//
// Each evaluation of the active document only compares keys. Heavier work is done by jobs on the main thread,
// at most one of a kind at a time.
#pragma once

#include <atomic>
#include <memory>

#include "host/main_loop.h"
#include "illumination/luma/luma_overlay.h"
#include "interaction/camera_mapping.h"
#include "interaction/own_lights.h"
#include "interaction/view_resolution.h"
#include "interaction/viewport_input.h"
#include "interaction/watched_projectors.h"
#include "projectordatabase/catalogue/service.h"
#include "scene/projector_registry.h"

namespace halvo {

bool RegisterProjectorSceneHook();

class ProjectorSceneHook final : public ProjectorRegistryHook {
 public:
  void AddToExecution(host::Node& hook, host::ExecutionList& list) override;
  void Execute(host::Node& hook, host::Document& document, const host::StopTest* stop, int priority,
               int flags) override;
  bool Draw(host::Node& hook, host::Document& document, host::View& view, int flags) override;
  bool MouseInput(host::Node& hook, host::Document& document, host::View& view,
                  const host::InputEvent& event) override;
  std::optional<host::Cursor> CursorAt(host::Node& hook, host::Document& document, host::View& view, int x,
                                       int y) override;

 private:
  void KeepMaterials(host::Document& document);
  void FollowCatalogue(host::Document& document);
  void PurgeMaterials(host::Document& document);

  void PostDocumentProjectorUpdate(const host::Document& document);
  void RunDocumentProjectorUpdate(host::Document& document);
  bool UpdateDocumentProjectors(host::Document& document);
  void ClearCameraMapping(host::Document& document);
  void WatchFromOtherThread(const host::Document& document);
  void RedrawChangedProjectors(host::Document& document);

  ViewResolution view_resolution_;
  WatchedProjectors watched_;
  OwnLights own_lights_;
  CameraMapping camera_mapping_;
  LumaMapOverlay luma_map_;
  ViewportInput input_;

  std::uint64_t material_key_ = 0;
  std::uint64_t purge_key_ = 0;
  std::uint64_t cleared_key_ = 0;  // of the content without luminous slides
  host::Timer purge_;
  std::weak_ptr<const quern::ProjectorDatabase> catalogue_;
  bool knows_catalogue_ = false;

  enum class Slides { kUnknown, kLitByProjectors, kLuminous } slides_ = Slides::kUnknown;  // at the last job
  std::atomic<bool> update_pending_ = false;
  std::atomic<bool> watch_pending_ = false;
  std::atomic<std::uint64_t> watch_key_ = 0;  // of the projectors as the last job left them
};

}  // namespace halvo
