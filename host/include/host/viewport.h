#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "host/container.h"
#include "host/input.h"
#include "host/math.h"

namespace host {

class Bitmap;
class Document;
class Object;

// Quadrilaterals with a colour at each corner. The colours are light, as a linear picture counts it: the view
// brightens them for the eye.
struct ColouredQuads {
  struct Light {
    float r = 0, g = 0, b = 0;
  };
  std::shared_ptr<const std::vector<Vector>> corners;  // in fours; new colours can keep them
  std::vector<Light> colours;
  bool one_sided = false;  // in the world: only seen from where the corners run clockwise
};

// One thing drawn. Points are in the world, or pixels when `on_screen`.
struct Primitive {
  enum Kind { kLine, kPolygon, kText, kQuads };
  Kind kind = kLine;
  bool on_screen = false;
  bool depth_test = true;
  int depth_offset = 0;
  double opacity = 1;
  std::vector<Vector> points;
  std::vector<Vector> colours;  // one for all, or one per point
  std::vector<Vector> uvs;      // with a bitmap
  std::shared_ptr<const Bitmap> bitmap;
  std::string text;
  std::shared_ptr<const ColouredQuads> quads;  // instead of points and colours
};

// A window into a document. It keeps the list of what was drawn into it, which a picture can be made of.
// Pixels count from the top left; y grows downward.
class View {
 public:
  explicit View(Document& document);

  struct Frame {
    int left = 0, top = 0, right = 1279, bottom = 719;  // inclusive
    int Width() const { return right - left + 1; }
    int Height() const { return bottom - top + 1; }
  };
  Frame frame;

  // The view's own settings by number (1072: the luma overlay).
  Container& Data() { return data_; }
  const Container& Data() const { return data_; }

  Document& GetDocument() const { return document_; }
  // Frame, camera and settings.
  void CopySettings(const View& other);

  // What the user looks through: any object. None: the view's own camera. The camera may be deleted at any
  // time.
  Object* SceneCamera() const;
  const Link& SceneCameraLink() const { return camera_; }
  void SetSceneCamera(const Link& camera) { camera_ = camera; }
  // Where the view's own camera stands.
  Matrix editor_camera;
  // Moves it back, without turning it, until everything that shows is in view.
  void ShowAll();
  // As the next drawing does first, for a scene that doesn't say where its camera stands.
  bool shows_all_first = false;

  bool IsPerspective() const { return true; }
  Matrix CameraMatrix() const;
  // How far in front of the camera it begins to see, in centimetres.
  double NearClip() const;
  // z is the distance in front of the camera plane; behind it, it is negative.
  Vector WorldToCamera(const Vector& point) const;
  // x and y in pixels, z as above.
  Vector WorldToScreen(const Vector& point) const;
  Vector ScreenToWorld(const Vector& pixel) const;
  // The size of a pixel, in centimetres, at a distance in front of the camera.
  double PixelSize(double depth) const;
  bool IsInRange(const Vector& point, int x, int y, int radius = 10) const;
  // Objects of the document under a pixel, nearest first. What a generator built counts as the generator.
  std::vector<Object*> Pick(int x, int y) const;

  // What the user does in the view goes to the scene hooks, then to the active tool, then to the handles of
  // the selected objects. True: one of them used it.
  bool Input(const InputEvent& event);
  // The mouse is here: the same ones hear of it, and the first to answer says what it looks like.
  Cursor CursorAt(int x, int y);

  // Drawing.
  void SetPen(const Vector& colour) { pen_ = colour; }
  static constexpr int kHandleColour = 12;
  static constexpr int kHighlightColour = 47;
  void SetPen(int view_colour);
  // 0: solid, 255: nothing to see. The sign is ignored.
  void SetTransparency(int transparency);
  // In world space, in an object's space, or in pixels, which covers the other two. Starts as world.
  void DrawInWorld() { DrawInSpace({}); }
  void DrawInSpace(const Matrix& matrix, int depth_offset = 0);
  void DrawOnScreen();
  void SetDepthTest(bool on) { depth_test_ = on; }
  // This drawing shows the bodies without the textures that cameras throw on them.
  void HideThrownTextures() { hides_thrown_textures_ = true; }
  bool HidesThrownTextures() const { return hides_thrown_textures_; }

  void Line(const Vector& from, const Vector& to);
  // In the pen's colour, in one colour, or with one for each corner.
  void Polygon(std::span<const Vector> corners, std::span<const Vector> colours = {});
  // The bitmap's colours are multiplied by `tint`.
  void Polygon(std::span<const Vector> corners, std::span<const Vector> uvs,
               std::shared_ptr<const Bitmap> bitmap, const Vector& tint = Vector(1));
  // Many at once, in the world or on the screen; an object's space doesn't move them.
  void Quads(std::shared_ptr<const ColouredQuads> quads);
  void Text(int x, int y, std::string text);

  // What was drawn since this list was emptied.
  const std::vector<Primitive>& Primitives() const { return primitives_; }
  void Clear() {
    primitives_.clear();
    hides_thrown_textures_ = false;
  }

  // Empties the list, then has every object and scene hook of the document draw. Evaluates nothing.
  void Draw();
  // Solid bodies, shaded, with the list over them. Null when the host refuses the bitmap.
  std::unique_ptr<Bitmap> Paint() const;

 private:
  struct Projection;
  Projection CurrentProjection() const;
  Primitive& Add(Primitive::Kind kind, std::span<const Vector> points);
  void ResetDrawing();

  Document& document_;
  Container data_;
  Link camera_;
  Vector pen_{1, 1, 1};
  double opacity_ = 1;
  Matrix space_;
  bool on_screen_ = false;
  bool depth_test_ = true;
  int depth_offset_ = 0;
  bool hides_thrown_textures_ = false;
  std::vector<Primitive> primitives_;
};

}  // namespace host
