#include "windows/gadgets/projector_gadgets.h"

#include "host/registration.h"
#include "projector/state/gadget_data.h"
#include "windows/gadgets/calc_block_gadget.h"
#include "windows/gadgets/info_sheet_gadget.h"
#include "windows/gadgets/throw_scale_gadget.h"

namespace halvo {
namespace {

template <class Record, class Gadget>
bool Register(std::int32_t id, const char* name) {
  constexpr std::int32_t kLibraryVersion = 1000;
  return host::RegisterGuiLibrary(id, kLibraryVersion) && RegisterGadgetData<Record>() &&
         host::RegisterGui({.id = id, .name = name}, std::make_unique<Gadget>);
}

}  // namespace

bool RegisterProjectorGadgets() {
  return Register<InfoSheetData, InfoSheetGadget>(1070180, "Projector Info Sheet") &&
         Register<CalcBlockData, CalcBlockGadget>(1070178, "Projector Calculation Block") &&
         Register<TrScaleData, ThrowScaleGadget>(1070175, "Projector Throw Ratio Scale");
}

}  // namespace halvo
