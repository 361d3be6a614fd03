#pragma once

#include "host/object.h"

namespace host {

// The object, what follows it, and all their children: parents first. Caches are left out.
template <typename Visit>
void ForEachObject(Object* first, const Visit& visit) {
  for (Object* object = first; object; object = object->Next()) {
    visit(*object);
    ForEachObject(object->FirstChild(), visit);
  }
}

enum class Sight { kView, kRender, kHiddenToo };

// An object is hidden with the one above it, unless it is set to show itself.
inline bool IsHidden(const Object& object, Sight sight, bool parent_is_hidden) {
  if (sight == Sight::kHiddenToo) return false;
  const Visibility own = sight == Sight::kRender ? object.render_visibility : object.editor_visibility;
  return own == Visibility::kInherit ? parent_is_hidden : own == Visibility::kOff;
}

// What the user sees of the same objects: for a generator the parts that it built, and nothing of those that
// it built them from.
template <typename Visit>
void ForEachPart(Object* first, Sight sight, const Visit& visit, bool parent_is_hidden = false) {
  for (Object* object = first; object; object = object->Next()) {
    const bool is_hidden = IsHidden(*object, sight, parent_is_hidden);
    if (!is_hidden) {
      if (Object* const cache = object->ShownCache()) {
        ForEachPart(cache, sight, visit);
      } else if (!object->HasBits(bit::kControlObject)) {
        visit(*object);
      }
    }
    ForEachPart(object->FirstChild(), sight, visit, is_hidden);
  }
}

}  // namespace host
