// The test card that a case describes.
#pragma once

#include <memory>

#include "host/material.h"
#include "parity/toolkit/operations.h"

namespace halvo::parity {

// A shader of its own, with what the document says and its defaults for the rest. Pictures that the document
// describes are drawn and stay in the temporary folder.
std::unique_ptr<host::Shader> TestCardFromJson(const json& settings);

}  // namespace halvo::parity
