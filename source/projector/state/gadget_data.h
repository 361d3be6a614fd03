// What the gadgets of the attribute page show, as types of data that the host keeps with a projector.
#pragma once

#include "host/value.h"
#include "rules/projector/gadget_values.h"

namespace halvo {

// Scenes hold only part of a record; the rest returns with the projector's next update.
template <class Record>
class GadgetData final : public host::CustomData {
 public:
  GadgetData() = default;
  explicit GadgetData(Record shown) : record(std::move(shown)) {}

  int TypeId() const override;
  int Compare(const host::CustomData& other) const override;
  bool Write(host::SequentialFile& file) const override;
  bool Read(host::SequentialFile& file, int level) override;

  Record record;
};

extern template class GadgetData<InfoSheetData>;
extern template class GadgetData<CalcBlockData>;
extern template class GadgetData<TrScaleData>;

template <class Record>
bool RegisterGadgetData();

}  // namespace halvo
