#pragma once

#include "windows/gadget.h"

namespace host {

std::shared_ptr<Gadget> NewText(int32_t id, std::string text, const Cell& cell);
std::shared_ptr<Gadget> NewSeparator();
std::shared_ptr<Gadget> NewButton(int32_t id, std::string text, const Cell& cell);
// A switch shows its icons (icon::*, or a registered one) in the place of a box if it has some.
struct SwitchIcons {
  int32_t on = 0, off = 0;
};
std::shared_ptr<Gadget> NewCheckbox(int32_t id, std::string text, const Cell& cell,
                                    const SwitchIcons& icons = {});
// Its value is a vector, each component from 0 to 1.
std::shared_ptr<Gadget> NewColour(int32_t id, const Cell& cell);
std::shared_ptr<Gadget> NewCombo(int32_t id, Choices choices, const Cell& cell);
std::shared_ptr<Gadget> NewSlider(int32_t id, const NumberRange& range, const Cell& cell);
std::shared_ptr<Gadget> NewEdit(int32_t id, const Cell& cell);
// Unlike an edit it sends its command when the text is entered, not at every key.
std::shared_ptr<Gadget> NewEntry(int32_t id, const Cell& cell);
std::shared_ptr<Gadget> NewNumber(int32_t id, const NumberRange& range, const Cell& cell);
std::shared_ptr<Gadget> NewList(int32_t id, ListRows& rows, const Cell& cell);

// As a user's number arrives: within the range, with its decimals.
Value NumberFromUser(double number, const NumberRange& range);

}  // namespace host
