/*
 * Translates between the numbered parameters of a shader and the fields of the card's settings. A
 * table pairs ids with member pointers, and one visiting routine walks the table, the circle
 * colours and the slots of texts and pictures. Reading and writing defaults both go through that
 * routine with different callbacks, so a field added there is covered in both directions. The
 * files of the pictures have no field in the settings and are handled apart.
 */
#include "shader/test_pattern_parameters.h"

namespace halvo {
namespace {

// The ids are the keys under which shaders store their values: after a change of id, an existing
// shader would no longer find its value and would read the default. Several ids also appear in
// card_param, such as 1077 for the width, and must agree with it. The order of the rows has no
// meaning.
constexpr CardParameter kParameters[] = {
    {1077, "disp_w", &TestPatternSettings::disp_w},
    {1078, "disp_h", &TestPatternSettings::disp_h},
    {1085, "ratio_w", &TestPatternSettings::ratio_w},
    {1086, "ratio_h", &TestPatternSettings::ratio_h},
    {1087, "pixel_scale", &TestPatternSettings::pixel_scale},
    {1021, "line_width", &TestPatternSettings::line_width},
    {1100, "grid_step", &TestPatternSettings::grid_step},
    {1107, "circle_skip", &TestPatternSettings::circle_skip},
    {1101, "arrow_height", &TestPatternSettings::arrow_height},
    {1106, "arrow_border", &TestPatternSettings::arrow_border},
    {1030, "show_frame", &TestPatternSettings::show_frame},
    {1102, "show_axes", &TestPatternSettings::show_axes},
    {1103, "show_axis_arrows", &TestPatternSettings::show_axis_arrows},
    {1020, "show_grid", &TestPatternSettings::show_grid},
    {1104, "show_grid_arrows", &TestPatternSettings::show_grid_arrows},
    {1031, "show_diagonals", &TestPatternSettings::show_diagonals},
    {1105, "show_diag_arrows", &TestPatternSettings::show_diag_arrows},
    {1033, "show_circles", &TestPatternSettings::show_circles},
    {1010, "monochrome", &TestPatternSettings::monochrome},
    {1011, "invert", &TestPatternSettings::invert},
    {1012, "bg", &TestPatternSettings::bg},
    {1110, "frame", &TestPatternSettings::frame},
    {1111, "axes", &TestPatternSettings::axes},
    {1014, "grid", &TestPatternSettings::grid},
    {1112, "arrow_fill", &TestPatternSettings::arrow_fill},
    {1113, "arrow_border_color", &TestPatternSettings::arrow_border_color},
    {1114, "grid_arrow_fill", &TestPatternSettings::grid_arrow_fill},
    {1115, "diag", &TestPatternSettings::diag},
    {1189, "tint", &TestPatternSettings::tint},
    {1171, "text_color", &TestPatternSettings::text_color},
    {1172, "text_alpha", &TestPatternSettings::text_alpha},
    {1173, "text_border", &TestPatternSettings::text_border},
    {1174, "text_border_color", &TestPatternSettings::text_border_color},
    {1192, "text_scale", &TestPatternSettings::text_scale},
    {1072, "show_name", &TestPatternSettings::show_name},
    {1073, "name", &TestPatternSettings::name},
    {1074, "name_x", &TestPatternSettings::name_x},
    {1075, "name_y", &TestPatternSettings::name_y},
    {1188, "name_height", &TestPatternSettings::name_height},
    {1187, "name_alpha", &TestPatternSettings::name_alpha},
    {1180, "show_model", &TestPatternSettings::show_model},
    {1181, "model", &TestPatternSettings::model},
    {1182, "model_x", &TestPatternSettings::model_x},
    {1183, "model_y", &TestPatternSettings::model_y},
    {1184, "model_size", &TestPatternSettings::model_size},
    {1185, "model_alpha", &TestPatternSettings::model_alpha},
    {1120, "show_lens", &TestPatternSettings::show_lens},
    {1121, "lens", &TestPatternSettings::lens},
    {1122, "lens_x", &TestPatternSettings::lens_x},
    {1123, "lens_y", &TestPatternSettings::lens_y},
    {1140, "lens_size", &TestPatternSettings::lens_size},
    {1186, "lens_alpha", &TestPatternSettings::lens_alpha},
    {1076, "show_res", &TestPatternSettings::show_res},
    {1079, "res_x", &TestPatternSettings::res_x},
    {1080, "res_y", &TestPatternSettings::res_y},
    {1150, "res_size", &TestPatternSettings::res_size},
    {1081, "show_ratio", &TestPatternSettings::show_ratio},
    {1082, "ratio_x", &TestPatternSettings::ratio_x},
    {1083, "ratio_y", &TestPatternSettings::ratio_y},
    {1160, "ratio_size", &TestPatternSettings::ratio_size},
};

// The settings begin with other axes than a shader does.
constexpr Colour kShaderAxes{1, 0, 0};

// The overloads match the field types of the table. The one for bool keeps a switch from being
// widened to a number, and a field of a new type needs an overload here and one of Read().
host::Value ToValue(std::int32_t value) {
  return value;
}
host::Value ToValue(double value) {
  return value;
}
host::Value ToValue(bool value) {
  return value;
}
host::Value ToValue(const Colour& value) {
  return host::Vector(value[0], value[1], value[2]);
}
host::Value ToValue(const std::string& value) {
  return value;
}

// What is absent leaves the field alone.
void Read(const host::Container& data, std::int32_t id, std::int32_t& field) {
  // The present value of the field serves as the default, so whatever the caller put into the
  // settings beforehand decides what an absent parameter means.
  field = data.GetInt(id, field);
}
void Read(const host::Container& data, std::int32_t id, double& field) {
  field = data.GetReal(id, field);
}
void Read(const host::Container& data, std::int32_t id, bool& field) {
  field = data.GetBool(id, field);
}
void Read(const host::Container& data, std::int32_t id, std::string& field) {
  field = data.GetText(id, field);
}
void Read(const host::Container& data, std::int32_t id, Colour& field) {
  // The colour in the field is passed as a vector for the default, so an absent parameter brings
  // the same three numbers back.
  const host::Vector colour = data.GetVector(id, {field[0], field[1], field[2]});
  field = {colour.x, colour.y, colour.z};
}

// Calls `visit(id, field)` for every parameter of a slot but its content.
template <class Slot, class Visit>
void VisitSlot(std::int32_t first, Slot& slot, const Visit& visit) {
  // The content is left out because texts and pictures differ: a text is a field of the settings,
  // while a picture is a file name that exists in the shader alone.
  visit(first + card_slot::kShow, slot.show);
  visit(first + card_slot::kX, slot.x);
  visit(first + card_slot::kY, slot.y);
  visit(first + card_slot::kSize, slot.size);
  visit(first + card_slot::kAlpha, slot.alpha);
}

// Settings is deduced, so the same walk serves a visitor that changes the fields and one that
// merely reads them.
template <class Settings, class Visit>
void VisitFields(Settings& settings, const Visit& visit) {
  for (const CardParameter& parameter : kParameters) {
    // The inner function is instantiated for each type of member pointer, which hands the visitor
    // a reference to the field in its real type and so picks the right overload of Read() or
    // ToValue().
    std::visit([&](auto field) { visit(parameter.id, settings.*field); }, parameter.field);
  }
  // The counts must match the arrays in the settings. For i = 1 this visits circle colour 1117,
  // the text parameters from 1210 with the content at 1211, and the picture parameters from 1260.
  for (std::size_t i = 0; i < 3; ++i) {
    visit(kFirstCircleColour + static_cast<std::int32_t>(i), settings.circle_colors[i]);
    const std::int32_t text = CardSlot(kFirstCardText, i);
    VisitSlot(text, settings.custom_texts[i], visit);
    visit(text + card_slot::kContent, settings.custom_texts[i].text);
    VisitSlot(CardSlot(kFirstCardPicture, i), settings.images[i], visit);
  }
}

}  // namespace

std::span<const CardParameter> CardParameters() {
  return kParameters;
}

// Writes the fields' initial values from TestPatternSettings, with the axes replaced.
// ReadTestPatternParameters() needs the same replacement, or a missing axes parameter would read
// differently from a new shader's.
void WriteTestPatternDefaults(host::Container& shader) {
  TestPatternSettings settings;
  settings.axes = kShaderAxes;
  VisitFields(settings, [&](std::int32_t id, const auto& field) { shader.Set(id, ToValue(field)); });
  for (std::size_t i = 0; i < settings.images.size(); ++i) {
    // Gives each picture slot an empty file name, since VisitFields() doesn't reach this
    // parameter.
    shader.Set(CardSlot(kFirstCardPicture, i) + card_slot::kContent, host::FileName());
  }
}

const host::Container& TestPatternDefaults() {
  // Built once, on the first call, and kept until the program ends, so callers may hold on to the
  // reference.
  static const host::Container defaults = [] {
    host::Container data;
    WriteTestPatternDefaults(data);
    return data;
  }();
  return defaults;
}

// Prepares the fallbacks first and overlays the stored parameters afterwards; the reverse order
// would wipe out what was read.
TestPatternSettings ReadTestPatternParameters(const host::Container& shader) {
  TestPatternSettings settings;
  settings.axes = kShaderAxes;
  // A shader without a name parameter thus gets an empty name, not the initial one that
  // WriteTestPatternDefaults() stores in a new shader.
  settings.name.clear();
  // The same holds for the pictures: a position that isn't stored reads as 0, whatever the
  // settings start with.
  for (ImageSlot& image : settings.images) image.x = image.y = 0;
  VisitFields(settings, [&](std::int32_t id, auto& field) { Read(shader, id, field); });
  return settings;
}

}  // namespace halvo
