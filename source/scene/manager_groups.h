// The projector manager's groups as a scene keeps them.
#pragma once

#include <string>

#include "host/document.h"
#include "rules/manager/groups.h"

namespace halvo {

// Also the groups that only projectors name.
ManagerGroups ReadManagerGroups(host::Document& document);
// Part of the open undo step, before a change that the user can take back.
void RecordManagerGroups(host::Document& document);
void WriteManagerGroups(host::Document& document, const ManagerGroups& groups);

}  // namespace halvo
