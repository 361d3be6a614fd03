// Numbers that the host itself gives a meaning.
#pragma once

#include <cstddef>
#include <cstdint>

namespace host {

namespace type {
// Objects.
inline constexpr int32_t kNull = 5140;
inline constexpr int32_t kPolygon = 5100;
inline constexpr int32_t kLight = 5102;
inline constexpr int32_t kCamera = 5103;
inline constexpr int32_t kFloor = 5104;
inline constexpr int32_t kSky = 5105;
inline constexpr int32_t kEnvironment = 5106;
inline constexpr int32_t kForeground = 5121;
inline constexpr int32_t kBackground = 5122;
inline constexpr int32_t kCube = 5159;
inline constexpr int32_t kRendererLight = 1036751;  // the external renderer's
// Tags.
inline constexpr int32_t kPhongTag = 5612;
inline constexpr int32_t kDisplayTag = 5613;
inline constexpr int32_t kTextureTag = 5616;
inline constexpr int32_t kProtectionTag = 5629;
inline constexpr int32_t kCompositingTag = 5637;
inline constexpr int32_t kUvwTag = 5671;
inline constexpr int32_t kSelectionTag = 5673;
// Materials and shaders. Every material is a base material.
inline constexpr int32_t kBaseMaterial = 5702;
inline constexpr int32_t kStandardMaterial = 5703;
inline constexpr int32_t kColourShader = 5832;
inline constexpr int32_t kBitmapShader = 5833;
// Others.
inline constexpr int32_t kDocument = 300000003;
inline constexpr int32_t kRenderSettings = 300000004;
inline constexpr int32_t kIncludeList = 1009290;
inline constexpr int32_t kGradient = 1000481;
}  // namespace type

namespace param {
// Every node.
inline constexpr int32_t kName = 900;
// Objects.
inline constexpr int32_t kPosition = 903;
inline constexpr int32_t kUseDisplayColour = 1041670;
inline constexpr int32_t kDisplayColour = 1041671;
inline constexpr int32_t kDisplayColourMode = 907;  // 2: the next one
inline constexpr int32_t kOwnDisplayColour = 908;
// Cameras: millimetres; offsets in film widths and heights.
inline constexpr int32_t kFocalLength = 500;
inline constexpr int32_t kApertureWidth = 1006;
inline constexpr int32_t kFilmOffsetX = 1118;
inline constexpr int32_t kFilmOffsetY = 1119;
inline constexpr int32_t kNearClip = 1122;  // centimetres; nothing nearer is seen, if it is switched on
inline constexpr int32_t kNearClipOn = 1123;
inline constexpr int32_t kCubeSize = 1100;
// Lights. Angles are those of the whole cone.
inline constexpr int32_t kLightBrightness = 90001;
inline constexpr int32_t kLightType = 90002;
inline constexpr int32_t kLightShadow = 90003;
inline constexpr int32_t kLightOuterAngle = 90010;
inline constexpr int32_t kLightInnerAngle = 90011;
inline constexpr int32_t kLightAspect = 90022;        // height by width of a square spot
inline constexpr int32_t kLightObjects = 100000;      // an IncludeList
inline constexpr int32_t kLightObjectsMode = 100001;  // 1: all but those
// Render settings.
inline constexpr int32_t kRenderEngine = 5300;
// Standard materials.
inline constexpr int32_t kMaterialColour = 2100;
inline constexpr int32_t kMaterialLuminance = 2300;
inline constexpr int32_t kMaterialTransparency = 2400;
inline constexpr int32_t kMaterialColourShader = 8000;
inline constexpr int32_t kMaterialLuminanceShader = 8002;
inline constexpr int32_t kMaterialTransparencyShader = 8003;
// Colour and bitmap shaders.
inline constexpr int32_t kShaderValue = 1000;
inline constexpr int32_t kShaderBrightness = 1001;
// Protection tags.
inline constexpr int32_t kProtectPosition = 1000;
inline constexpr int32_t kProtectScale = 1001;
inline constexpr int32_t kProtectRotation = 1002;
// Texture tags.
inline constexpr int32_t kTextureProjection = 1004;
inline constexpr int32_t kTextureSelection = 1006;
inline constexpr int32_t kTextureMaterial = 1010;
inline constexpr int32_t kTextureCamera = 1017;
inline constexpr int32_t kTextureAspect = 1018;
// Kept for an application that knows them; here a texture is always seen once, and over the earlier ones.
inline constexpr int32_t kTextureSide = 1005;
inline constexpr int32_t kTextureTiled = 1007;
inline constexpr int32_t kTextureMixed = 1009;  // with the textures below it
inline constexpr int32_t kTextureRepetitions = 1020;
}  // namespace param

// Values of param::kTextureProjection.
inline constexpr int32_t kUvwProjection = 6;
inline constexpr int32_t kCameraProjection = 8;

inline constexpr int32_t kSquareSpot = 2;      // of param::kLightType
inline constexpr int32_t kHardShadow = 2;      // of param::kLightShadow
inline constexpr int32_t kExcludeObjects = 1;  // of param::kLightObjectsMode

// The host's own icons.
namespace icon {
inline constexpr int32_t kUnlocked = 300000218;
inline constexpr int32_t kLocked = 300000219;
}  // namespace icon

namespace tool {
inline constexpr int32_t kMove = 200000088;
}  // namespace tool

namespace message {
inline constexpr int32_t kUpdate = 5;
inline constexpr int32_t kButton = 18;
inline constexpr int32_t kParameterEdited = 19;
inline constexpr int32_t kEdit = 22;  // a double click on the node
inline constexpr int32_t kInteractionEnded = 32;
inline constexpr int32_t kDocumentEvent = 1001078;
inline constexpr int32_t kInteractionStarts = 1021543;
inline constexpr int32_t kCameraOfObject = 1028476;
}  // namespace message

// Kinds of message::kDocumentEvent.
namespace document_event {
inline constexpr int32_t kLoaded = 1001;
inline constexpr int32_t kInserted = 1010;
}  // namespace document_event

// What has changed on a node. Masks: combine them.
namespace change {
inline constexpr uint32_t kMatrix = 2;
inline constexpr uint32_t kData = 4;
inline constexpr uint32_t kCache = 16;
inline constexpr uint32_t kDescription = 64;
}  // namespace change

// What has changed on or below a node, or in a document. Masks of their own: do not mix them with the above.
namespace hierarchy_change {
inline constexpr uint32_t kObject = 2;
inline constexpr uint32_t kObjectMatrix = 4;
inline constexpr uint32_t kHierarchy = 8;
inline constexpr uint32_t kMaterial = 32;
}  // namespace hierarchy_change

// Bits of a node, as masks.
namespace bit {
inline constexpr uint32_t kSelected = 2;
inline constexpr uint32_t kControlObject = 0x200;  // consumed by a generator as its input
}  // namespace bit

// Further bits of a node, by their numbers: a plug-in made it for itself. Kept for an application that knows
// them.
namespace node_bit {
inline constexpr size_t kInternalNode = 63;
inline constexpr size_t kInternalObject = 78;
}  // namespace node_bit

// What a registration says about a plug-in.
namespace plugin_flag {
inline constexpr int32_t kGenerator = 4;
inline constexpr int32_t kSpline = 128;
inline constexpr int32_t kExecutes = 32768;
// The host builds it when its data has changed and not otherwise, so it needs no cache check of its own.
inline constexpr int32_t kBuildsWhenChanged = 0x20000000;
}  // namespace plugin_flag

}  // namespace host
