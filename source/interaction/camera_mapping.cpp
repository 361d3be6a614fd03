/*
 * Keeps a camera-mapped texture on the receivers that stand in the view of a projector's map
 * camera, and touches little else than what changed since the last run. Update fixes the order:
 * CollectCameras lists the cameras, FollowReceivers finds changed objects, FollowCameras compares
 * the two, and SyncTags corrects the textures of the objects whose numbers ended up in dirty_.
 * What is remembered between runs is compared by keys. Entries are stamped with the number of the
 * run, and those with an older stamp are erased.
 */
#include "interaction/camera_mapping.h"

#include <algorithm>
#include <cmath>

#include "interaction/map_cameras.h"
#include "projector/slides/projector_materials.h"
#include "projector/slides/slide_material.h"
#include "rules/projector/parameters.h"
#include "scene/change_key.h"
#include "scene/convert.h"
#include "scene/manager_state.h"

namespace halvo {
namespace {

std::uint64_t KeyOfProjector(const host::Object& projector) {
  using namespace host;
  ChangeKey key;
  key.Add(projector.Global());
  key.Add(std::uint64_t{projector.ChangeCount(change::kMatrix | change::kData)});
  key.Add(std::uint64_t{projector.HierarchyChangeCount(
      hierarchy_change::kObject | hierarchy_change::kObjectMatrix | hierarchy_change::kHierarchy)});
  // A rebuilt rig is another node with another number, so its cameras are collected again even if
  // no change count has moved.
  if (projector.Cache()) key.Add(projector.Cache()->Id());
  return key.Value();
}

// Width by height.
double AspectOf(const host::Container& projector) {
  // Both sides have to be positive, or 16:9 stands in, which also avoids a division by zero. 1920
  // by 1200 gives 1.6.
  const std::int32_t width = projector.GetInt(param::kUsedMatrixH),
                     height = projector.GetInt(param::kUsedMatrixV);
  return width > 0 && height > 0 ? static_cast<double>(width) / height : 16.0 / 9;
}

CameraIntrinsics IntrinsicsOf(host::Object& camera) {
  const auto real = [&](std::int32_t id) { return host::AsReal(camera.GetParameter(id)); };
  return {real(host::param::kFocalLength), real(host::param::kApertureWidth), real(host::param::kFilmOffsetX),
          -real(host::param::kFilmOffsetY)};
}

// Differences below 1e-9 don't count. Writing them would report a changed document although
// nothing visible has changed.
bool SetRealIfChanged(host::Node& node, std::int32_t id, double value) {
  if (std::abs(host::AsReal(node.GetParameter(id)) - value) < 1e-9) return false;
  return node.SetParameter(id, value);
}

// Of its textures too, but not of its place.
std::uint32_t ContentChangesOf(const host::Object& object) {
  return object.HierarchyChangeCount(host::hierarchy_change::kObject);
}

host::TextureTag* AsModuleTag(host::Tag* tag) {
  return tag && IsModuleNode(*tag) ? dynamic_cast<host::TextureTag*>(tag) : nullptr;
}

std::unique_ptr<host::TextureTag> MakeMappedTexture(const host::Material& material,
                                                    const host::Object& camera, double aspect) {
  auto tag = host::NewTextureTag(&material);
  if (!tag) return nullptr;
  host::Container& data = tag->Data();
  data.Set(host::param::kTextureProjection, host::kCameraProjection);
  data.Set(host::param::kTextureCamera, host::Link(&camera));
  data.Set(host::param::kTextureAspect, aspect);
  // The slide once, on top of the textures that the object has.
  data.Set(host::param::kTextureSide, std::int32_t{1});
  data.Set(host::param::kTextureTiled, std::int32_t{0});
  data.Set(host::param::kTextureMixed, std::int32_t{1});
  data.Set(host::param::kTextureRepetitions, 1.0);
  // AsModuleTag knows the texture by this mark. Without it, later runs would neither update nor
  // remove the texture and would add another one.
  MarkModuleNode(*tag);
  return tag;
}

}  // namespace

// What is known of a projector that hasn't changed is taken as it is. True when a map camera changed.
bool CameraMapping::CollectCameras(std::span<host::Object* const> projectors) {
  bool changed = false;
  cameras_.clear();
  for (host::Object* projector : projectors) {
    Projector& known = projectors_[projector->Id()];
    known.run = run_;
    if (known.key != KeyOfProjector(*projector)) {
      known.cameras.clear();
      const auto sources = CollectProjectorCameras(projector->Cache());
      // Without sources the map cameras in the document are left alone; MaintainMapCameras would
      // delete them all, as none would be wanted.
      const auto maps = sources.empty() ? MapCameras() : MaintainMapCameras(*projector, sources);
      changed |= maps.changed;
      const bool projecting = ProjectorEmits(*projector) && SlidesAreLuminousFor(*projector);
      const double aspect = AspectOf(projector->Data());
      for (host::Object* camera : maps.cameras) {
        const host::Matrix place = camera->Global();
        const CameraIntrinsics lens = IntrinsicsOf(*camera);
        const TangentWindow window = CameraCullWindow(lens, 1 / aspect, 0.02);
        ChangeKey key;
        key.Add(camera->Id()).Add(std::uint64_t{projecting}).Add(place).Add(window.x1).Add(window.y1);
        key.Add(lens.offset_x_widths).Add(lens.offset_y_heights);
        known.cameras.push_back({projector, camera, aspect, projecting,
                                 BuildCameraFrustum(FromHost(place), window, 0), key.Value()});
      }
      const bool complete = known.cameras.size() == sources.size();  // else the host refused one: try again
      // The key is computed again because MaintainMapCameras may have changed the projector's
      // hierarchy. With the key from before, the next run would take the module's own change for a
      // new one. 0 is also what a new entry starts with, and has the projector collected again.
      known.key = complete ? KeyOfProjector(*projector) : 0;
    }
    if (known.cameras.empty()) continue;

    const host::Document* document = projector->GetDocument();
    if (!LinkedSlide(*projector, document)) UpdateProjectorNode(*projector);
    const host::Material* slide = LinkedSlide(*projector, document);
    for (MapCamera& camera : known.cameras) camera.material = slide;
    cameras_.insert(cameras_.end(), known.cameras.begin(), known.cameras.end());
  }
  std::erase_if(projectors_, [&](const auto& entry) { return entry.second.run != run_; });
  return changed;
}

void CameraMapping::FollowReceivers(std::span<const SceneObject> objects) {
  changed_receivers_.clear();
  std::size_t count = 0;
  for (const SceneObject& each : objects) {
    if (!each.receives) continue;
    ++count;
    const auto [entry, is_new] = receivers_.try_emplace(each.object->Id());
    Receiver& receiver = entry->second;
    // The pointer is renewed before an unchanged key can end this round, since only the number is
    // relied on between runs.
    receiver.object = each.object;
    receiver.run = run_;
    const std::uint64_t key = ObjectStateKey(*each.object);
    if (!is_new && receiver.key == key) continue;
    receiver.key = key;
    receiver.corners = ObjectWorldCorners(*each.object);
    changed_receivers_.push_back(each.object->Id());
    // Undo may have brought back textures of cameras that have gone.
    const std::uint32_t content = ContentChangesOf(*each.object);
    // An object that merely moved has a new key but the same content count. It is then in
    // changed_receivers_ without being dirty, and its textures are looked at only if it enters or
    // leaves a view.
    if (std::exchange(receiver.content, content) != content) dirty_.insert(each.object->Id());
  }
  if (receivers_.size() == count) return;
  std::erase_if(receivers_, [&](const auto& entry) {
    if (entry.second.run == run_) return false;
    // The cameras have to forget the object too. Otherwise one that receives again later would
    // count as already seen, and its return would go unnoticed.
    for (auto& [camera, state] : states_) {
      state.visible.erase(entry.first);
      state.pending.erase(entry.first);
    }
    return true;
  });
}

// Rebuilds the set of visible objects from all receivers. If A and B were in view and now B and C
// are, A goes to pending and keeps its texture, C becomes dirty to get one, and B isn't touched. A
// camera that no longer projects sees nothing, so all it had in view goes to pending.
void CameraMapping::FollowMovedCamera(MapCamera& camera) {
  CameraState& state = *camera.state;
  state.camera_key = camera.camera_key;
  state.runs_at_rest = 0;
  const NodeIds before = std::exchange(state.visible, {});
  if (camera.projecting) {
    for (const auto& [id, receiver] : receivers_) {
      if (BoxInFrustum(camera.pyramid, receiver.corners)) state.visible.insert(id);
    }
  }
  for (const std::uint64_t id : before) {
    if (!state.visible.contains(id)) state.pending.insert(id);
  }
  for (const std::uint64_t id : state.visible) {
    state.pending.erase(id);
    if (!before.contains(id)) dirty_.insert(id);
  }
}

void CameraMapping::FollowRestingCamera(MapCamera& camera) {
  CameraState& state = *camera.state;
  // The move set the counter to 0, so the first run at rest merely counts and the second one lets
  // go. Once pending is empty, SyncTags no longer finds these textures needed and removes them.
  if (state.runs_at_rest++ > 0) {
    dirty_.insert(state.pending.begin(), state.pending.end());
    state.pending.clear();
  }
  // The camera stands still, so only receivers that changed can have crossed the edge of its view.
  // One that leaves by its own move loses its texture at once, without waiting in pending.
  for (const std::uint64_t id : changed_receivers_) {
    const bool inside = camera.projecting && BoxInFrustum(camera.pyramid, receivers_.at(id).corners);
    const bool was_inside = state.visible.contains(id);
    if (inside == was_inside) continue;
    if (inside) {
      state.visible.insert(id);
    } else {
      state.visible.erase(id);
    }
    dirty_.insert(id);
  }
}

void CameraMapping::FollowCameras() {
  for (MapCamera& camera : cameras_) {
    // Pointers to values of an unordered_map survive later insertions, and the sweep below erases
    // only states without this run's stamp, so the pointer holds until SyncTags is done.
    camera.state = &states_[camera.camera->Id()];
    CameraState& state = *camera.state;
    state.run = run_;
    ChangeKey material;
    material.Add(camera.material ? camera.material->Id() : 0).Add(camera.aspect);
    if (state.material_key != material.Value()) {
      state.material_key = material.Value();
      dirty_.insert(state.visible.begin(), state.visible.end());
    }
    if (state.camera_key != camera.camera_key) {
      FollowMovedCamera(camera);
    } else {
      FollowRestingCamera(camera);
    }
  }
  std::erase_if(states_, [&](const auto& entry) {
    if (entry.second.run == run_) return false;
    // The textures of a camera that has gone may be on objects in either set. SyncTags then
    // removes them, as it no longer finds their camera in cameras_.
    dirty_.insert(entry.second.visible.begin(), entry.second.visible.end());
    dirty_.insert(entry.second.pending.begin(), entry.second.pending.end());
    return true;
  });
}

// One texture for each camera that sees the object, and no other of the module's. True when one changed.
bool CameraMapping::SyncTags(host::Object& object, bool receives) {
  const std::uint64_t id = object.Id();
  bool changed = false;
  std::vector<bool> present(cameras_.size());
  for (host::Tag *tag = object.FirstTag(), *next; tag; tag = next) {
    next = tag->Next();
    host::TextureTag* texture = AsModuleTag(tag);
    if (!texture) continue;
    const host::Node* seen_by =
        tag->Data().GetLink(host::param::kTextureCamera).Resolve(object.GetDocument());
    const auto camera = std::ranges::find(cameras_, seen_by, &MapCamera::camera);
    const std::size_t i = camera - cameras_.begin();
    // The order of the tests matters: for an unknown camera, i is past the end of present. A
    // second texture of the same camera is turned down by present[i]. Pending is enough to keep a
    // texture, while the loop below makes new ones for visible objects alone.
    const bool needed = seen_by && receives && camera != cameras_.end() && camera->projecting &&
                        !present[i] &&
                        (camera->state->visible.contains(id) || camera->state->pending.contains(id));
    if (!needed) {
      object.RemoveTag(tag);
      changed = true;
      continue;
    }
    present[i] = true;
    changed |= SetRealIfChanged(*tag, host::param::kTextureAspect, camera->aspect);
    if (camera->material && texture->GetMaterial() != camera->material) {
      texture->SetMaterial(camera->material);
      changed = true;
    }
  }

  for (std::size_t i = 0; receives && i < cameras_.size(); ++i) {
    const MapCamera& camera = cameras_[i];
    if (present[i] || !camera.projecting || !camera.material || !camera.state->visible.contains(id)) continue;
    auto texture = MakeMappedTexture(*camera.material, *camera.camera, camera.aspect);
    changed |= object.InsertTag(std::move(texture), object.LastTag()) != nullptr;
  }
  return changed;
}

CameraMapping::Outcome CameraMapping::Update(host::Document& document,
                                             std::span<host::Object* const> projectors) {
  ++run_;
  Outcome outcome;
  outcome.changed = CollectCameras(projectors);
  const std::vector<SceneObject> objects = CollectReceivers(document.FirstObject());
  dirty_.clear();
  FollowReceivers(objects);
  FollowCameras();

  // What another session left on the objects is looked at once.
  const bool all = !std::exchange(has_run_, true);
  for (const SceneObject& each : objects) {
    if (!all && dirty_.empty()) break;
    if (!all && !dirty_.contains(each.object->Id())) continue;
    if (!SyncTags(*each.object, each.receives)) continue;
    outcome.changed = true;
    // The textures are the module's own change.
    const auto receiver = receivers_.find(each.object->Id());
    if (receiver == receivers_.end()) continue;
    // Inserting or removing textures changes the object's own state. Without the new key and
    // count, the next run would see a changed receiver and look at it again for nothing.
    receiver->second.key = ObjectStateKey(*each.object);
    receiver->second.content = ContentChangesOf(*each.object);
  }
  outcome.pending =
      std::ranges::any_of(states_, [](const auto& entry) { return !entry.second.pending.empty(); });
  return outcome;
}

// Goes through the siblings and, by recursion, their children. The next node is read before a
// removal takes the present one out of the list. A removed camera counts as one, whatever is below
// it.
int RemoveModuleCamerasAndTags(host::Object* first) {
  int removed = 0;
  for (host::Object *object = first, *next; object; object = next) {
    next = object->Next();
    if (IsMappedCamera(*object)) {
      object->Remove();
      ++removed;
      continue;
    }
    for (host::Tag *tag = object->FirstTag(), *next_tag; tag; tag = next_tag) {
      next_tag = tag->Next();
      if (!AsModuleTag(tag)) continue;
      object->RemoveTag(tag);
      ++removed;
    }
    removed += RemoveModuleCamerasAndTags(object->FirstChild());
  }
  return removed;
}

}  // namespace halvo
