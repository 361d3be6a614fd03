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

}  // namespace host
