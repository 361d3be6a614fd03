// The material of a projector's slide. Each projector has one of its own: it links the material, and the
// material links it back.
//
// Only the main thread can make, copy or link one; on others what isn't there yet is null.
#pragma once

#include <string>

#include "host/document.h"

namespace halvo {

// The slide shines by itself, and cameras throw it onto what stands in the beam. Otherwise it is clear, and
// the projector's light shines through it.
bool SlidesAreLuminousFor(const host::Object& projector);

std::string SlideMaterialName(const host::Object& projector);

// The projector's slide: its own, a copy when it was copied along with another projector's link, a free
// template of the document, or a new one.
host::Material* BuildSlideMaterials(host::Object& projector, host::Document* document);

void LinkMaterialToProjector(host::Object& projector, host::Material& material);

// Null without a slide in this document.
host::Material* LinkedSlide(const host::Object& projector, const host::Document* document);

// The first of that type among a material's own shaders.
host::Shader* FindShader(const host::Material& material, std::int32_t type);

// The test card that the projector's light shines through. None while the slide shines by itself.
host::Shader* FindTestPatternShader(const host::Object& projector, const host::Document* document);

}  // namespace halvo
