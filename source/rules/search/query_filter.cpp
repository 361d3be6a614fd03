/*
 * Reads the terms of a query into conditions and narrows the catalogue's rows down to those that
 * meet them all. ReadConditions sorts the terms into free words, conditions on the projector and
 * conditions on its lenses. FilterProjectors then starts from every row, and each step only
 * removes rows, so the steps combine as "and" and keep the catalogue's order. Texts and lenses are
 * tested once each into flags, which the rows then look up by position.
 */
#include "rules/search/query_filter.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <optional>

#include "rules/search/query_edits.h"
#include "text/utf8.h"

namespace halvo {
namespace {

using Flags = std::vector<char>;  // one for each text or row

// The flag at a position belongs to the item at that position. The flags get their full size
// first, because the transform writes into them and doesn't grow them.
template <class Items, class Test>
Flags FlagsOf(const Items& items, Test test) {
  Flags flags(items.size());
  std::ranges::transform(items, flags.begin(), test);
  return flags;
}

Flags TextsWith(const std::vector<std::string>& texts, const std::string& part) {
  // A plain search, byte for byte: it counts on texts in lower case, as the part is. An empty part
  // would match every text, which is why ReadConditions skips empty values.
  return FlagsOf(texts, [&](const std::string& text) { return text.find(part) != std::string::npos; });
}

Flags NamesWith(const std::vector<SearchNames>& names, const std::string& word) {
  return FlagsOf(names, [&](const SearchNames& name) { return HoldsWord(name, word); });
}

template <class Test>
void Keep(std::vector<RowPosition>& rows, Test test) {
  // The rows that remain keep their order, so the result needs no sorting.
  std::erase_if(rows, [&](RowPosition row) { return !test(row); });
}

bool NumberPasses(const NumberCondition& condition, double value) {
  constexpr double kTolerance = 1e-6;
  if (value < 0) return false;  // the catalogue doesn't have it
  switch (condition.op) {
    case SearchOperator::kAtLeast:
      return value >= condition.lo;
    case SearchOperator::kAtMost:
      return value <= condition.lo;
    case SearchOperator::kAbove:
      return value > condition.lo;
    case SearchOperator::kBelow:
      return value < condition.lo;
    case SearchOperator::kEqual:
      // The tolerance grows with the number: for 25000 it is 0.025, and for numbers up to 1 it is
      // 0.000001.
      return std::abs(value - condition.lo) <= std::max(1.0, std::abs(condition.lo)) * kTolerance;
    case SearchOperator::kBetween:
      return condition.lo <= value && value <= condition.hi;
    default:
      return false;
  }
}

// Whether some value of the window meets the condition.
bool WindowPasses(const NumberCondition& condition, const ValueWindow& window) {
  // Without a positive upper end the window counts as unknown and meets no condition, not even "at
  // most".
  if (window.high <= 0) return false;
  switch (condition.op) {
    case SearchOperator::kAtLeast:
      return window.high >= condition.lo;
    case SearchOperator::kAtMost:
      return condition.lo >= window.low;
    case SearchOperator::kAbove:
      return window.high > condition.lo;
    case SearchOperator::kBelow:
      return condition.lo > window.low;
    case SearchOperator::kEqual:
      return window.low <= condition.lo && condition.lo <= window.high;
    case SearchOperator::kBetween:
      // The two ranges need only overlap: 1.8-2.5 passes for a window of 1.2 to 2.0, since 1.8 <=
      // 2.0 and 2.5 >= 1.2.
      return condition.lo <= window.high && condition.hi >= window.low;
    default:
      return false;
  }
}

double NumberOf(const quern::ProjectorRow& row, search_field::Id field) {
  switch (field) {
    case search_field::kLumens:
      return row.LumensNormalISO;
    case search_field::kLumensAnsi:
      return row.LumensNormalANSI;
    case search_field::kEcoLumens:
      return row.LumensEcoISO;
    case search_field::kWeight:
      return row.Weight;
    case search_field::kContrast:
      return row.ContrastRatio;
    case search_field::kPower:
      return row.PowerNormal220;
    case search_field::kWidth:
      return row.Width;
    case search_field::kHeight:
      return row.Height;
    case search_field::kDepth:
      return row.Depth;
    case search_field::kRefresh:
      return row.RefreshRate;
    case search_field::kStack:
      return row.StackMaxWNF;
    case search_field::kHorizontalPixels:
      return row.MatrixH;
    case search_field::kVerticalPixels:
      return row.MatrixV;
    default:
      // Negative means "not known" to NumberPasses, so a field without a number here lets no row
      // through.
      return -1;
  }
}

// Datasheets say "4K" of these, model names seldom do.
bool IsCalled4K(const quern::ProjectorRow& row) {
  return row.MatrixH >= 3840 && row.MatrixV >= 2160;
}

// A word may stand in the names of the projector, of a lens that fits it or of one of its accessories.
void KeepProjectorsWithWord(const SearchIndex& index, const std::string& word,
                            std::vector<RowPosition>& rows) {
  Flags found(index.lenses_of_projector.size());
  for (const auto field : {search_field::kLabel, search_field::kRef, search_field::kModel,
                           search_field::kBrand, search_field::kSeries}) {
    const ProjectorTexts& names = index.field_texts[field];
    const Flags with_word = TextsWith(names.texts, word);
    // Adds to what earlier fields found, so one matching name is enough. Only rows still in the
    // list are looked up; the flags of the others stay 0 and are never asked for.
    for (const RowPosition row : rows) found[row] |= with_word[names.text_of_row[row]];
  }
  // The word is already in lower case, so a typed "4K" arrives here as "4k".
  if (word == "4k") {
    for (const RowPosition row : rows) found[row] |= IsCalled4K(index.catalogue->Projectors[row]);
  }
  const Flags lenses = NamesWith(index.lens_names, word);
  const Flags accessories = NamesWith(index.accessory_names, word);
  // The three sources are alternatives for one word. Several words may each be met by a different
  // one, as FilterProjectors calls this once per word.
  Keep(rows, [&](RowPosition row) {
    return found[row] ||
           std::ranges::any_of(index.lenses_of_projector[row],
                               [&](const FittingLens& fitting) { return lenses[fitting.lens]; }) ||
           std::ranges::any_of(index.accessories_of_projector[row],
                               [&](RowPosition accessory) { return accessories[accessory]; });
  });
}

// What each lens does by itself is settled first; only throw ratios depend on the projector.
void KeepProjectorsWithLens(const SearchIndex& index, const std::vector<FieldCondition>& conditions,
                            std::vector<RowPosition>& rows) {
  // Every lens starts as allowed and each condition can only take lenses away, so the order of the
  // conditions doesn't matter.
  Flags lenses(index.lens_names.size(), true);
  std::vector<NumberCondition> throw_ratios;
  const auto restrict_to = [&](const Flags& matching) {
    std::ranges::transform(lenses, matching, lenses.begin(), std::bit_and());
  };
  for (const FieldCondition& condition : conditions) {
    if (condition.field == search_field::kLens) {
      restrict_to(NamesWith(index.lens_names, condition.value));
    } else if (condition.field == search_field::kLensType) {
      restrict_to(TextsWith(index.lens_types, condition.value));
    } else if (condition.field == search_field::kFValue) {
      restrict_to(FlagsOf(index.lens_apertures, [&](const ValueWindow& aperture) {
        return WindowPasses(condition.number, aperture);
      }));
    } else {
      // What is left is the throw ratio, as only fields of the lens type get into this list. It
      // waits for the loop over the rows because its window belongs to the pair of projector and
      // lens.
      throw_ratios.push_back(condition.number);
    }
  }
  const auto passes = [&](const FittingLens& fitting) {
    return lenses[fitting.lens] && std::ranges::all_of(throw_ratios, [&](const NumberCondition& ratio) {
             return WindowPasses(ratio, fitting.throw_ratio);
           });
  };
  // A projector without any fitting lens drops out here, whatever the conditions are.
  Keep(rows, [&](RowPosition row) { return std::ranges::any_of(index.lenses_of_projector[row], passes); });
}

void KeepProjectorsWithField(const SearchIndex& index, const FieldCondition& condition,
                             std::vector<RowPosition>& rows) {
  const std::vector<quern::ProjectorRow>& projectors = index.catalogue->Projectors;
  // Comes first because a yes/no condition has neither a valid number nor texts, and would
  // otherwise end up in the text branch.
  if (condition.field == search_field::kQuadPixel) {
    Keep(rows, [&](RowPosition row) { return projectors[row].HasQuadPixelDrive == condition.yes; });
  } else if (condition.number.valid) {
    // A valid number marks a number field: ReadCondition turns away those whose number can't be
    // read, so none of them falls through to the texts.
    Keep(rows, [&](RowPosition row) {
      return NumberPasses(condition.number, NumberOf(projectors[row], condition.field));
    });
  } else {
    const ProjectorTexts& texts = index.field_texts[static_cast<std::size_t>(condition.field)];
    const Flags matching = TextsWith(texts.texts, condition.value);
    Keep(rows, [&](RowPosition row) { return matching[texts.text_of_row[row]]; });
  }
}

// Nothing for a value that the field can't be compared with.
std::optional<FieldCondition> ReadCondition(const SearchQueryToken& term, const SearchField& field) {
  FieldCondition condition{.field = field.id, .value = quern::AsciiLower(term.value)};
  if (field.type == SearchFieldType::kYesNo) {
    const YesNo answer = ParseYesNo(term.value);
    if (answer == YesNo::kNeither) return std::nullopt;
    condition.yes = answer == YesNo::kYes;
  } else if (ComparesNumbers(field)) {
    condition.number = NumberConditionOf(term, field);
    if (!condition.number.valid) return std::nullopt;
  }
  return condition;
}

}  // namespace

SearchConditions ReadConditions(const std::vector<SearchQueryToken>& terms) {
  SearchConditions conditions;
  for (std::size_t i = 0; i < terms.size(); ++i) {
    const SearchQueryToken& term = terms[i];
    // A condition still being typed, such as `brand=`, has no effect yet and gets no chip.
    if (term.has_operator && term.value.empty()) continue;
    const SearchField* field = term.has_operator ? ResolveSearchField(term.field) : nullptr;
    if (!field) {
      // With an unknown field the whole term is the word, operator included: `foo=3` looks for
      // "foo=3".
      conditions.free_words.push_back(quern::AsciiLower(term.text));
    } else if (std::optional<FieldCondition> condition = ReadCondition(term, *field)) {
      // Lens conditions are gathered apart because they have to be tested together on each lens,
      // while those on the projector can be applied one by one.
      auto& list = field->type == SearchFieldType::kLens ? conditions.lens : conditions.projector;
      list.push_back(*std::move(condition));
    } else {
      conditions.not_understood.push_back(term.text);
      continue;
    }
    // The position counts skipped terms too, so it can be handed to QueryTextWithoutToken with the
    // same terms.
    conditions.query_chips.push_back(
        {DescribeQueryToken(term, field), static_cast<std::int32_t>(i), field != nullptr});
  }
  return conditions;
}

std::vector<RowPosition> FilterProjectors(const SearchIndex& index, const SearchConditions& conditions) {
  std::vector<RowPosition> rows(index.catalogue->Projectors.size());
  std::iota(rows.begin(), rows.end(), RowPosition{0});
  for (const FieldCondition& condition : conditions.projector) {
    KeepProjectorsWithField(index, condition, rows);
  }
  // The check is needed: with no lens conditions the call would still remove projectors that have
  // no fitting lens.
  if (!conditions.lens.empty()) KeepProjectorsWithLens(index, conditions.lens, rows);
  for (const std::string& word : conditions.free_words) KeepProjectorsWithWord(index, word, rows);
  return rows;
}

}  // namespace halvo
