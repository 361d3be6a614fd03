// Objects of the scene from the engine's records. Everything is in centimetres.
//
// What is made is new, and belongs to no document until the caller inserts it; it is null when the host
// refuses it.
#pragma once

#include <memory>

#include "engine/stack/projector_spec.h"
#include "host/document.h"
#include "projectordatabase/models/model3d.h"

namespace halvo {

constexpr std::int32_t kLensGeneratorType = 1068748;
constexpr std::int32_t kFrameObjectType = 1067521;
constexpr std::int32_t kOpenBoxType = 1067570;
constexpr std::int32_t kSondeType = 1069767;

// The position is the centre of the front face, here and for a casing.
std::unique_ptr<host::Object> MakeBodyCube(const Vector3D& size, const Vector3D& position);
std::unique_ptr<host::Object> MakeCasingObject(const Vector3D& size, const Vector3D& position);

// The lens of a body at that position.
std::unique_ptr<host::Object> MakeLensObject(const CasingPresetCm& shape,
                                             const CasingLensPlacement& placement, const Vector3D& position);

// The parameters of a "Lens Generator", whose first length goes on to the middle of a bend.
void SetLensParameters(host::Object& lens, std::int32_t type, double diameter, double l1, double l2,
                       double l3);

// Null for an empty mesh.
std::unique_ptr<host::Object> PolygonObjectFromMesh(const SpecMesh& mesh);
// A scale of 100 gives centimetres.
std::unique_ptr<host::Object> MeshToPolygonObject(const quern::ParsedModel3D& model, double scale);

// First in the scene and its only selected object. One undo step, which also selects again what was.
host::Object* InsertSelected(host::Document& document, std::unique_ptr<host::Object> object);

void SetObjectDisplayColour(host::Object& object, const Vector3D& colour);

// Smooths edges below the angle. Null when the host refuses the tag.
host::Tag* AddPhongTag(host::Object& object, double angle_degrees);

}  // namespace halvo
