// What the gadgets of a projector's attribute page have in common: the record that they show, and its way to
// and from the host.
#pragma once

#include "host/custom_gui.h"
#include "projector/state/gadget_data.h"

namespace halvo {

inline constexpr std::int32_t kGadgetArea = 1000;

template <class Record>
class GadgetShell : public host::CustomGui {
 public:
  // A value of another type leaves the record as it is.
  void SetValue(const host::Value& value, bool mixed) final {
    if (const auto data = host::AsCustom<GadgetData<Record>>(value)) record_ = data->record;
    mixed_ = mixed;
    ShowRecord();
  }
  host::Value GetValue(bool& mixed) const final {
    mixed = mixed_;
    return host::MakeValue(GadgetData<Record>(record_));
  }

  const Record& Shown() const { return record_; }
  // The selected projectors have different ones; this is the first.
  bool IsMixed() const { return mixed_; }

  // To the projectors. Gadgets show it at once, and what the projectors make of it a moment later.
  void Enter(Record record, bool in_drag) {
    record_ = std::move(record);
    mixed_ = false;
    ShowRecord();
    SendValue(host::MakeValue(GadgetData<Record>(record_)), in_drag);
  }

 protected:
  virtual void ShowRecord() = 0;

 private:
  bool InitValues() override {
    ShowRecord();
    return true;
  }

  Record record_;
  bool mixed_ = false;
};

}  // namespace halvo
