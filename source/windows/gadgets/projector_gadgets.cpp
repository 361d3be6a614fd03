/*
 * Registers the gadgets of the attribute page with the host, through one template that pairs a
 * record type with the gadget that shows it.
 */
#include "windows/gadgets/projector_gadgets.h"

#include "host/registration.h"
#include "projector/state/gadget_data.h"
#include "windows/gadgets/calc_block_gadget.h"
#include "windows/gadgets/info_sheet_gadget.h"
#include "windows/gadgets/throw_scale_gadget.h"

namespace halvo {
namespace {

template <class Record, class Gadget>
bool Register(std::int32_t id, const char* name, const char* symbol) {
  constexpr std::int32_t kLibraryVersion = 1000;
  // The steps stop at the first that fails. The host receives a function that makes gadgets, not a
  // gadget.
  return host::RegisterGuiLibrary(id, kLibraryVersion) && RegisterGadgetData<Record>() &&
         host::RegisterGui({.id = id, .name = name, .symbol = symbol}, std::make_unique<Gadget>);
}

}  // namespace

bool RegisterProjectorGadgets() {
  // Once one registration fails, those after it are not tried.
  return Register<InfoSheetData, InfoSheetGadget>(1070180, "Projector Info Sheet", "LVINFOSHEETGUI") &&
         Register<CalcBlockData, CalcBlockGadget>(1070178, "Projector Calculation Block", "LVCALCBLOCKGUI") &&
         Register<TrScaleData, ThrowScaleGadget>(1070175, "Projector Throw Ratio Scale", "LVTRSCALEGUI");
}

}  // namespace halvo
