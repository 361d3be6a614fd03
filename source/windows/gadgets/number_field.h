// A number that the user writes into a gadget.
#pragma once

#include <functional>
#include <string>

#include "windows/panes/inline_field.h"

namespace halvo {

class NumberField final : public InlineField {
 public:
  enum class Typing {
    kSigned,    // a minus may stand first; arrows leave a selection behind
    kUnsigned,  // with cut, copy and paste
  };
  // `enter` hears of a number when the user has changed the text to one.
  NumberField(host::UserArea& area, Typing typing, std::function<void(double)> enter);

  void Start(const std::string& text);

 private:
  bool Edit(InlineTextEdit& edit, const host::InputEvent& event) override;

  const Typing typing_;
  std::string start_text_;
};

}  // namespace halvo
