#pragma once

#include "windows/gadget.h"

namespace host {

std::shared_ptr<Gadget> NewText(int32_t id, std::string text, const Cell& cell);
std::shared_ptr<Gadget> NewSeparator();
std::shared_ptr<Gadget> NewButton(int32_t id, std::string text, const Cell& cell);
std::shared_ptr<Gadget> NewCheckbox(int32_t id, std::string text, const Cell& cell);
std::shared_ptr<Gadget> NewCombo(int32_t id, Choices choices, const Cell& cell);
std::shared_ptr<Gadget> NewSlider(int32_t id, const NumberRange& range, const Cell& cell);
std::shared_ptr<Gadget> NewEdit(int32_t id, const Cell& cell);
std::shared_ptr<Gadget> NewNumber(int32_t id, const NumberRange& range, const Cell& cell);
std::shared_ptr<Gadget> NewList(int32_t id, ListRows& rows, const Cell& cell);

// As a user's number arrives: within the range, with its decimals.
Value NumberFromUser(double number, const NumberRange& range);

}  // namespace host
