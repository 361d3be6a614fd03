// The lots by the names under which the command line and the case files know them.
#pragma once

#include <string_view>

#include "parity/toolkit/operations.h"

namespace halvo::parity {

json CalcParityLotAdapter(const std::string& operation, const json& input);  // between host and engine axes
json CalcParityLotL1(const std::string& operation, const json& input);       // lens throw ratios
json GeneratorLotL2(const std::string& operation, const json& input);        // optics edits
json CalcParityLotL3(const std::string& operation, const json& input);       // aim and beam frames
json GeneratorLotL4(const std::string& operation, const json& input);        // projection geometry
json GeneratorLotL5(const std::string& operation, const json& input);        // lens shift and stacks
json CalcParityLotL6(const std::string& operation, const json& input);       // procedural meshes
json CalcParityLotL7(const std::string& operation, const json& input);       // frames and accessories
json CalcParityLotL8(const std::string& operation, const json& input);       // texts and scales
json CalcParityLotL10(const std::string& operation, const json& input);      // the projector database
json CalcParityLotL11(const std::string& operation, const json& input);      // pictures
json CalcParityLotL12(const std::string& operation, const json& input);      // specification sheets
json CalcParityLotL13(const std::string& operation, const json& input);      // the calculation block
json GeneratorLotL14(const std::string& operation, const json& input);       // the throw-ratio gauge
json CalcParityLotL15(const std::string& operation, const json& input);      // defaults of objects
json CalcParityLotL16(const std::string& operation, const json& input);      // the projector manager
json GeneratorLotL17(const std::string& operation, const json& input);       // stacks and their load
json GeneratorLotL18(const std::string& operation, const json& input);       // axis hold and occlusion

// Null when there is no lot of that name.
CalcParityLot FindLot(std::string_view name);

}  // namespace halvo::parity
