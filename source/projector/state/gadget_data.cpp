/*
 * Turns the three gadget records into data that the host can tell apart, order, save and load.
 * Each GadgetData method hands its work to the overload or constant for its record type, so a
 * further record needs a type, a name, a symbol, a CompareRecords, a WriteRecord and a ReadRecord,
 * and an instantiation at the end. A file holds bare values without field names, so WriteRecord
 * and ReadRecord must agree on order and width.
 */
#include "projector/state/gadget_data.h"

#include "host/registration.h"
#include "host/sequential_file.h"

namespace halvo {
namespace {

// The general zero is only a base for the specialisations; each record that is instantiated below
// has its own number.
template <class Record>
constexpr int kTypeOf = 0;
template <>
constexpr int kTypeOf<InfoSheetData> = 1070179;
template <>
constexpr int kTypeOf<CalcBlockData> = 1069936;
template <>
constexpr int kTypeOf<TrScaleData> = 1070177;

template <class Record>
constexpr const char* kNameOf = "";
template <>
constexpr const char* kNameOf<InfoSheetData> = "Projector Info Sheet";
template <>
constexpr const char* kNameOf<CalcBlockData> = "Projector Calculation Block";
template <>
constexpr const char* kNameOf<TrScaleData> = "Projector Throw Ratio Scale";

template <class Record>
constexpr const char* kSymbolOf = "";
template <>
constexpr const char* kSymbolOf<InfoSheetData> = "LVINFOSHEET";
template <>
constexpr const char* kSymbolOf<CalcBlockData> = "LVCALCBLOCK";
template <>
constexpr const char* kSymbolOf<TrScaleData> = "LVTRSCALE";

// The level that new files are written with, handed back to Read as the level of the file. It is 1
// for the info sheet because frame_ref is only read from that level on; a further field needs a
// further level.
template <class Record>
constexpr std::int32_t kLevelOf = 0;
template <>
constexpr std::int32_t kLevelOf<InfoSheetData> = 1;

// By the first field that differs. What is no number comes last.
template <class Record, class... Fields>
int CompareFields(const Record& a, const Record& b, Fields... fields) {
  int order = 0;
  const auto differs = [&](auto field) {
    if (a.*field == b.*field) return false;
    order = a.*field < b.*field ? -1 : 1;
    return true;
  };
  // The fold stops at the first field that differs, which has then set order. With equal
  // id_projector and id_lens 7 against 9 the result is -1, and frame_ref isn't looked at.
  static_cast<void>((differs(fields) || ...));
  return order;
}

int CompareRecords(const InfoSheetData& a, const InfoSheetData& b) {
  return CompareFields(a, b, &InfoSheetData::id_projector, &InfoSheetData::id_lens,
                       &InfoSheetData::frame_ref);
}

int CompareRecords(const CalcBlockData& a, const CalcBlockData& b) {
  using Block = CalcBlockData;
  // Also compares the fields that WriteRecord leaves out, so a change in what the user is asked
  // for counts as a difference.
  return CompareFields(a, b, &Block::mode, &Block::sw_cm, &Block::reach_cm, &Block::pixel_mm, &Block::lux,
                       &Block::sw_in_cm, &Block::pixel_in_mm, &Block::lux_in, &Block::l_cm, &Block::sh_cm);
}

int CompareRecords(const TrScaleData& a, const TrScaleData& b) {
  if (a == b) return 0;
  return a.ratio < b.ratio ? -1 : 1;
}

void WriteRecord(host::SequentialFile& file, const InfoSheetData& sheet) {
  for (const std::int32_t id : {sheet.id_projector, sheet.id_lens, sheet.frame_ref}) file.Write(id);
}

void WriteRecord(host::SequentialFile& file, const CalcBlockData& block) {
  file.Write(block.mode);
  // One 32-bit mode and four doubles make up the block in a file, in this order.
  for (const double value : {block.sw_cm, block.reach_cm, block.pixel_mm, block.lux}) file.Write(value);
}

void WriteRecord(host::SequentialFile& file, const TrScaleData& scale) {
  file.Write(scale.ratio);
}

void ReadRecord(host::SequentialFile& file, int level, InfoSheetData& sheet) {
  sheet.id_projector = file.Read<std::int32_t>();
  sheet.id_lens = file.Read<std::int32_t>();
  // A file of level 0 ends after the two ids, so reading on would take bytes that belong to
  // something else. The field then keeps the value it had.
  if (level >= 1) sheet.frame_ref = file.Read<std::int32_t>();
}

void ReadRecord(host::SequentialFile& file, int, CalcBlockData& block) {
  block.mode = file.Read<std::int32_t>();
  for (double* value : {&block.sw_cm, &block.reach_cm, &block.pixel_mm, &block.lux}) {
    *value = file.Read<double>();
  }
}

void ReadRecord(host::SequentialFile& file, int, TrScaleData& scale) {
  scale.ratio = file.Read<double>();
}

}  // namespace

template <class Record>
int GadgetData<Record>::TypeId() const {
  return kTypeOf<Record>;
}

template <class Record>
int GadgetData<Record>::Compare(const host::CustomData& other) const {
  // The cast isn't checked, so other must hold the same type of record.
  return CompareRecords(record, static_cast<const GadgetData&>(other).record);
}

template <class Record>
bool GadgetData<Record>::Write(host::SequentialFile& file) const {
  WriteRecord(file, record);
  return true;
}

template <class Record>
bool GadgetData<Record>::Read(host::SequentialFile& file, int level) {
  if (level >= 0) ReadRecord(file, level, record);
  return true;
}

// The members are defined in this file and the header declares these instantiations extern, so
// other files link against the ones made here.
template class GadgetData<InfoSheetData>;
template class GadgetData<CalcBlockData>;
template class GadgetData<TrScaleData>;

template <class Record>
bool RegisterGadgetData() {
  constexpr std::int32_t kDataTypeFlags = 520;
  // The last argument is the function with which the host makes an empty object of this type, for
  // Read to fill.
  return host::RegisterDataType({.id = kTypeOf<Record>,
                                 .name = kNameOf<Record>,
                                 .flags = kDataTypeFlags,
                                 .level = kLevelOf<Record>,
                                 .symbol = kSymbolOf<Record>},
                                std::make_unique<GadgetData<Record>>);
}
template bool RegisterGadgetData<InfoSheetData>();
template bool RegisterGadgetData<CalcBlockData>();
template bool RegisterGadgetData<TrScaleData>();

}  // namespace halvo
