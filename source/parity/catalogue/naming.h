// The names and ratio texts of lot L8, one by one and in bulk.
#pragma once

#include "parity/toolkit/operations.h"
#include "rules/model/auto_name.h"
#include "rules/model/model_groups.h"

namespace halvo::parity {

json AutoNamePartsToJson(const AutoNameParts& parts);
json BrandCatalogueToJson(const ModelGroupList& list);

// "16/10", or nothing, as the info sheet writes it.
json InfoSheetRatio(std::int32_t matrix_width, std::int32_t matrix_height, double ratio_width,
                    double ratio_height);

// A ratio of the catalogue as test cards take it.
std::int32_t CardRatioPart(double ratio);

// These go through scratch objects of the host.
json SampleDefaultGradient(double t);
std::vector<bool> ReconcileSolo(const std::vector<bool>& solo);
std::string UniqueGroupNameInScratchDoc(const std::vector<std::string>& taken, const std::string& wanted);

// Every name and text of the current catalogue, and fixed grids of everything else in the lot.
json NamingDbScan();

}  // namespace halvo::parity
