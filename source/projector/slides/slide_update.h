// Keeping a projector's slide in step with its parameters. Everything here is for the main thread, and does
// nothing on others.
#pragma once

#include "host/document.h"
#include "projector/state/projector_state.h"

namespace halvo {

// Names the slide after the projector and tells its test card what the projector is: name, model, lens,
// pixels and colour. Makes the slide when there is none. Without a document: the projector's own.
void ApplySlideData(Projector projector, host::Document* document = nullptr);

// Makes the slide of a projector that was just inserted, as part of the open undo step.
void RecordNewSlide(host::Object& object);

// For a card that bears an old name or has an old layout: as ApplySlideData.
void ApplyTestPatternLink(host::Object& projector);

// What the slide shows (card, picture or flat colour), how it shines and how strongly.
void CopySlideImageSettings(host::Object& projector);

// The preferences of test cards reach every projector.
void ReapplySlidesEverywhere(host::Document* document);

}  // namespace halvo
