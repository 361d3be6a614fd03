/*
 * Converts positions between the world, the camera and pixels of a view's frame, and records what
 * is drawn there as a list of primitives. Conversions start from CurrentProjection, which is
 * worked out anew on every call, so a moved camera or resized frame takes effect at once. Drawing
 * calls share a state of pen, opacity, space and depth test, and Add stamps that state on each
 * primitive as it is recorded. Draw empties the list and fills it again from the objects, the
 * scene hooks and the active tool, resetting the state before each of them.
 */
#include "host/viewport.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "camera_lens.h"
#include "host/application.h"
#include "host/border.h"
#include "host/document.h"
#include "host/ids.h"
#include "host/object_walk.h"
#include "host/plugin.h"
#include "host/registration.h"

namespace host {
namespace {

// What the user sees through an object: its own camera if it has one.
const Object& CameraOf(Object& object) {
  // The plugin answers by filling in the pointer. If it leaves it null, the object itself serves
  // as the camera, so one can look through things that aren't cameras.
  Object* camera = nullptr;
  if (object.Plugin()) object.Send(message::kCameraOfObject, {.camera = &camera});
  return camera ? *camera : object;
}

}  // namespace

// Lengths are in pixels.
struct View::Projection {
  Matrix camera;  // to the world, without scale
  Matrix camera_inverse;
  // With a focal length of 800, a point 1 cm beside the axis and 800 cm away lands one pixel from
  // the middle.
  double focal = 0;     // the distance at which a centimetre covers a pixel
  double x = 0, y = 0;  // where the camera's axis meets the frame
};

View::View(Document& document) : document_(document) {
  editor_camera = RotationFromHpb({0.6, -0.35, 0});
  // Moving back along the axis of sight puts the world's origin in the middle of the picture, at a
  // depth of 1000.
  editor_camera.off = editor_camera.v3 * -1000.0;
}

// The document, the drawing state and the recorded primitives stay as they are.
void View::CopySettings(const View& other) {
  frame = other.frame;
  data_ = other.data_;
  camera_ = other.camera_;
  editor_camera = other.editor_camera;
}

Object* View::SceneCamera() const {
  return camera_.ResolveAs<Object>(&document_);
}

View::Projection View::CurrentProjection() const {
  Projection projection;
  CameraLens lens;
  projection.camera = editor_camera;
  if (Object* object = SceneCamera()) {
    const Object& camera = CameraOf(*object);
    projection.camera = camera.Global();
    lens = LensOf(camera);
  }
  // An axis of length 2 would halve the depths that the inverse gives, so the scale has to go
  // before inverting.
  for (Vector* axis : {&projection.camera.v1, &projection.camera.v2, &projection.camera.v3}) {
    *axis = axis->Normalized();
  }
  projection.camera_inverse = projection.camera.Inverse();
  const double width = frame.Width(), height = frame.Height();
  // The scale follows from the width alone: a taller frame shows more of the scene at the same
  // size.
  projection.focal = width * lens.focal_widths;
  // The film moves, and the picture on it the other way.
  projection.x = frame.left + width * (0.5 - lens.offset_x);
  // In a frame 600 pixels high, an offset of 0.1 puts the axis 240 pixels below the top instead of
  // 300.
  projection.y = frame.top + height * (0.5 - lens.offset_y);
  return projection;
}

Matrix View::CameraMatrix() const {
  return CurrentProjection().camera;
}

// Gives 0 for the editor camera and for cameras whose near clipping is switched off.
double View::NearClip() const {
  Object* object = SceneCamera();
  if (!object) return 0;
  const Container& camera = CameraOf(*object).Data();
  return camera.GetBool(param::kNearClipOn) ? camera.GetReal(param::kNearClip) : 0;
}

Vector View::WorldToCamera(const Vector& point) const {
  return CurrentProjection().camera_inverse * point;
}

// The result's z is the depth in front of the camera, which ScreenToWorld needs to find the way
// back. Points behind the camera get a place on the screen too, so callers have to check that z is
// positive.
Vector View::WorldToScreen(const Vector& point) const {
  const Projection projection = CurrentProjection();
  const Vector seen = projection.camera_inverse * point;
  // On the camera's plane there is no place on the screen; far out is as good as any.
  const double depth = seen.z == 0 ? 1e-9 : seen.z;
  // Screen y runs downwards, hence the minus. With a focal length of 800, the camera point (10, 5,
  // 400) lands 20 pixels right of the axis and 10 above it.
  return {projection.x + projection.focal * seen.x / depth, projection.y - projection.focal * seen.y / depth,
          seen.z};
}

// Undoes WorldToScreen. The pixel's z says how deep the point lies; at depth 0 every pixel gives
// the camera's own position.
Vector View::ScreenToWorld(const Vector& pixel) const {
  const Projection projection = CurrentProjection();
  return projection.camera * Vector((pixel.x - projection.x) * pixel.z / projection.focal,
                                    (projection.y - pixel.y) * pixel.z / projection.focal, pixel.z);
}

// How many centimetres a pixel covers at this depth: at 400 with a focal length of 800 it is 0.5.
double View::PixelSize(double depth) const {
  return depth / CurrentProjection().focal;
}

// Tests a square of 2 * radius + 1 pixels a side, not a circle. Points on or behind the camera's
// plane are out of range wherever they land.
bool View::IsInRange(const Vector& point, int x, int y, int radius) const {
  const Vector seen = WorldToScreen(point);
  return seen.z > 0 && std::abs(seen.x - x) <= radius && std::abs(seen.y - y) <= radius;
}

void View::SetPen(int view_colour) {
  pen_ = view_colour == kHighlightColour ? Vector(1, 0.8, 0.2) : Vector(1, 0.55, 0.1);
}

// The sign is ignored and values beyond 255 count as 255: 0 is opaque, 51 and -51 give an opacity
// of 0.8, and 255 leaves nothing to see.
void View::SetTransparency(int transparency) {
  opacity_ = 1 - std::min(std::abs(transparency), 255) / 255.0;
}

void View::DrawInSpace(const Matrix& matrix, int depth_offset) {
  space_ = matrix;
  depth_offset_ = depth_offset;
  on_screen_ = false;
}

void View::DrawOnScreen() {
  space_ = {};
  depth_offset_ = 0;
  on_screen_ = true;
}

// Points are taken to the world here, so changing the space later doesn't move what is already
// recorded. The callers complete the entry through the returned reference before they add another.
Primitive& View::Add(Primitive::Kind kind, std::span<const Vector> points) {
  Primitive& primitive = primitives_.emplace_back();
  primitive.kind = kind;
  primitive.on_screen = on_screen_;
  // Pixels have no place in the scene's depth, so drawing on the screen switches the test off
  // whatever depth_test_ says.
  primitive.depth_test = depth_test_ && !on_screen_;
  primitive.depth_offset = depth_offset_;
  primitive.opacity = opacity_;
  for (const Vector& point : points) primitive.points.push_back(on_screen_ ? point : space_ * point);
  primitive.colours = {pen_};
  return primitive;
}

void View::Line(const Vector& from, const Vector& to) {
  Add(Primitive::kLine, std::array{from, to});
}

// Without colours the whole polygon keeps the pen's colour that Add has put in.
void View::Polygon(std::span<const Vector> corners, std::span<const Vector> colours) {
  Primitive& primitive = Add(Primitive::kPolygon, corners);
  if (!colours.empty()) primitive.colours.assign(colours.begin(), colours.end());
}

void View::Polygon(std::span<const Vector> corners, std::span<const Vector> uvs,
                   std::shared_ptr<const Bitmap> bitmap, const Vector& tint) {
  Primitive& primitive = Add(Primitive::kPolygon, corners);
  primitive.colours = {tint};
  primitive.uvs.assign(uvs.begin(), uvs.end());
  primitive.bitmap = std::move(bitmap);
}

// The quads are shared, not copied, and the current space isn't applied to them here.
void View::Quads(std::shared_ptr<const ColouredQuads> quads) {
  Add(Primitive::kQuads, {}).quads = std::move(quads);
}

void View::Text(int x, int y, std::string text) {
  Primitive& primitive = Add(Primitive::kText, {});
  // The position is filled in after Add, which would otherwise have run it through the current
  // space. It is in pixels even while drawing in the world.
  primitive.on_screen = true;
  primitive.points = {Vector(x, y, 0)};
  primitive.text = std::move(text);
}

void View::ResetDrawing() {
  pen_ = Vector(1);
  opacity_ = 1;
  depth_test_ = true;
  DrawInWorld();
}

void View::Draw() {
  const auto lock = document_.Lock();
  const Operation operation;
  // The flag is cleared as it is read, so this happens on one draw. It comes before anything is
  // recorded because it may change the camera that modules ask about.
  if (std::exchange(shows_all_first, false)) ShowAll();
  Clear();
  const Object* const active = document_.ActiveObject();
  // The whole tree is walked twice, so that the handles come after all objects in the list and not
  // just after their own.
  for (DrawPass pass : {DrawPass::kObject, DrawPass::kHandles}) {
    ForEachObject(document_.FirstObject(), [&](Object& object) {
      auto* generator = object.PluginAs<GeneratorPlugin>();
      if (!generator) return;
      // Handles belong to what the user works on.
      if (pass == DrawPass::kHandles && !object.HasBits(bit::kSelected)) return;
      // What one module set must not colour or move what the next one draws.
      ResetDrawing();
      CallModule(object.Type(), "draw", [&] {
        return generator->Draw(object, pass, *this,
                               {.document = &document_, .highlighted = &object == active});
      });
    });
    // Scene hooks draw once, between the objects and the handles.
    if (pass != DrawPass::kObject) continue;
    for (const auto& hook : document_.SceneHooks()) {
      ResetDrawing();
      if (auto* plugin = hook->PluginAs<SceneHookPlugin>()) {
        CallModule(hook->Type(), "draw", [&] { return plugin->Draw(*hook, document_, *this, 1); });
      }
    }
  }
  ResetDrawing();
  const int32_t tool_id = ActiveTool();
  // The tool comes last, after the handles. The state is reset once more so that nothing of the
  // tool's is left for later drawing.
  if (const Registration* tool = FindRegistration(PluginKind::kTool, tool_id)) {
    CallModule(tool_id, "draw",
               [&] { tool->tool->Draw(document_, ToolSettings(document_, tool_id), *this, 0); });
    ResetDrawing();
  }
}

}  // namespace host
