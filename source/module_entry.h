/*
 * Entry points that the host calls at start, end and for messages.
 */
#pragma once

#include <cstdint>

namespace halvo {

bool StartModule();
void EndModule();
bool HandleModuleMessage(std::int32_t id, void* data);

}  // namespace halvo
