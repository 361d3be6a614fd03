/*
 * Takes a query apart in two stages. TokenizeSearchQuery cuts it at blanks outside double quotes
 * and splits each term at its first operator into field, operator and value, without judging any
 * of them. What they mean is settled later and on demand: ResolveSearchField finds the field by
 * key or alias, and NumberConditionOf and ParseYesNo read the value. Input that doesn't fit comes
 * back as null, an invalid condition or kNeither, and the caller decides what to do with the term.
 */
#include "rules/search/query_language.h"

#include <algorithm>
#include <array>
#include <limits>
#include <utility>

#include "text/numbers.h"
#include "text/utf8.h"

namespace halvo {
namespace {

constexpr std::string_view kBlanks = " \t";

// ">=" and "<=" must stand before ">" and "<": ParseNumberCondition takes the first one that fits,
// and would otherwise leave the "=" in front of the number.
constexpr std::array<std::string_view, 6> kOperators{">=", "<=", "=", ">", "<", ":"};

constexpr SearchFieldType kText = SearchFieldType::kText;
constexpr SearchFieldType kNumber = SearchFieldType::kNumber;
constexpr SearchFieldType kLensField = SearchFieldType::kLens;

// Keys are in lower case because ResolveSearchField compares them exactly. "throw" and "fvalue"
// are lens fields by type although they hold numbers; ComparesNumbers picks them out by id, so a
// further lens field with a number has to be added there.
constexpr std::array kFields{
    SearchField{"brand", search_field::kBrand, kText, "", "Brand"},
    SearchField{"serie", search_field::kSeries, kText, "", "Commercial series"},
    SearchField{"label", search_field::kLabel, kText, "", "Projector label"},
    SearchField{"ref", search_field::kRef, kText, "", "Reference"},
    SearchField{"model", search_field::kModel, kText, "", "Model name"},
    SearchField{"chip", search_field::kChip, kText, "", "Chip technology"},
    SearchField{"lamp", search_field::kLamp, kText, "", "Lamp type"},
    SearchField{"chassis", search_field::kChassis, kText, "", "Chassis color"},
    SearchField{"mount", search_field::kMount, kText, "", "Lens mounting"},
    SearchField{"res", search_field::kResolution, kText, "", "Resolution (e.g. 3840x2160)"},
    SearchField{"lumens", search_field::kLumens, kNumber, "lm", "Brightness normal ISO (lm)"},
    SearchField{"lumensansi", search_field::kLumensAnsi, kNumber, "lm", "Brightness normal ANSI (lm)"},
    SearchField{"ecolumens", search_field::kEcoLumens, kNumber, "lm", "Brightness eco ISO (lm)"},
    SearchField{"weight", search_field::kWeight, kNumber, "kg", "Weight (kg)"},
    SearchField{"contrast", search_field::kContrast, kNumber, "", "Contrast ratio"},
    SearchField{"power", search_field::kPower, kNumber, "W", "Power normal (W)"},
    SearchField{"width", search_field::kWidth, kNumber, "m", "Width (m)"},
    SearchField{"height", search_field::kHeight, kNumber, "m", "Height (m)"},
    SearchField{"depth", search_field::kDepth, kNumber, "m", "Depth (m)"},
    SearchField{"refresh", search_field::kRefresh, kNumber, "Hz", "Refresh rate (Hz)"},
    SearchField{"stack", search_field::kStack, kNumber, "", "Max stack"},
    SearchField{"hpix", search_field::kHorizontalPixels, kNumber, "px", "Horizontal pixels"},
    SearchField{"vpix", search_field::kVerticalPixels, kNumber, "px", "Vertical pixels"},
    SearchField{"quad", search_field::kQuadPixel, SearchFieldType::kYesNo, "", "Quad Pixel Drive (yes/no)"},
    SearchField{"lens", search_field::kLens, kLensField, "", "Compatible lens name"},
    SearchField{"lenstype", search_field::kLensType, kLensField, "", "Lens type"},
    SearchField{"throw", search_field::kThrow, kLensField, "", "Throw ratio (e.g. <0.8, 1.2-2.0)"},
    SearchField{"fvalue", search_field::kFValue, kLensField, "", "Lens aperture f/ (e.g. <2.8)"},
};

// The right side must be a key of the table above, not another alias: whether a chain resolves
// would depend on the order of the rows.
constexpr std::array<std::pair<std::string_view, std::string_view>, 8> kAliases{{
    {"tr", "throw"},
    {"f", "fvalue"},
    {"series", "serie"},
    {"resolution", "res"},
    {"chiptech", "chip"},
    {"lamptype", "lamp"},
    {"lensmount", "mount"},
    {"qpd", "quad"},
}};

constexpr bool IsDigit(char c) {
  return c >= '0' && c <= '9';
}

// Takes the next term off the query, without its quotes.
std::string TakeTerm(std::string_view& query) {
  std::string term;
  bool quoted = false;
  std::size_t length = 0;
  for (; length < query.size(); ++length) {
    const char c = query[length];
    if (c == '"') {
      // A quote may open or close anywhere in a term, so `brand="Sol mira"` gives the same term as
      // `"brand=Sol mira"`. One that is never closed runs to the end of the query.
      quoted = !quoted;
    } else if (!quoted && kBlanks.find(c) != std::string_view::npos) {
      break;
    } else {
      term += c;
    }
  }
  query.remove_prefix(length);
  return term;
}

// The position starts as the largest possible value, so the first operator found is always the
// nearer one.
struct FoundOperator {
  std::size_t position = std::string::npos;
  std::string_view text;
};

// The first one in the term, and of ">=" and ">" the longer. Only the first place of each operator counts,
// and none at the very beginning.
FoundOperator FindOperator(std::string_view term) {
  FoundOperator found;
  for (const std::string_view op : kOperators) {
    const std::size_t position = term.find(op);
    if (position == 0 || position == std::string_view::npos) continue;
    // In `throw<=0.8` both "<=" and "<" stand at 5 and "=" at 6, so the longer "<=" wins.
    if (position < found.position || (position == found.position && op.size() > found.text.size())) {
      found = {position, op};
    }
  }
  return found;
}

SearchQueryToken SplitTerm(std::string term) {
  SearchQueryToken token;
  const FoundOperator found = FindOperator(term);
  if (found.position == std::string::npos) {
    token.value = term;
  } else {
    // Only the field is put in lower case; the value and the text stay as typed, for display and
    // for writing the query again.
    token.field = quern::AsciiLower(std::string_view(term).substr(0, found.position));
    token.op = found.text;
    token.value = term.substr(found.position + found.text.size());
    token.has_operator = true;
  }
  // Moved last, since the field and the value above are cut from it.
  token.text = std::move(term);
  return token;
}

std::string_view TrimBlanks(std::string_view text) {
  const std::size_t first = text.find_first_not_of(kBlanks);
  // A text of blanks alone has to end here, as `substr` would throw for a start beyond the text.
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

// Whether the whole text is one number, with a point or a comma and without an exponent.
bool ParseSearchNumber(std::string_view text, double& number) {
  text = TrimBlanks(text);
  std::string plain(text);
  // A comma is a decimal point, not a separator of thousands: "12,5" is 12.5 and "1,000" is 1.
  std::ranges::replace(plain, ',', '.');
  const std::string_view digits =
      std::string_view(plain).substr(text.starts_with('-') || text.starts_with('+') ? 1 : 0);
  const auto points = std::ranges::count(digits, '.');
  const auto figures = std::ranges::count_if(digits, IsDigit);
  // Any other character makes the sum fall short of the length, so "1e5" and "5 kg" fail, while
  // "5." and ".5" pass. On failure `number` keeps its old value.
  if (points > 1 || figures == 0 || points + figures != std::ssize(digits)) return false;

  // Out of range it is larger than any value, but still a number to compare with.
  constexpr double kLargest = std::numeric_limits<double>::max();
  // The checks above must stay ahead of this line, because the result is used without asking
  // whether there is one.
  number = std::clamp(quern::ReadLeadingNumber(plain)->value, -kLargest, kLargest);
  return true;
}

SearchOperator SearchOperatorCode(std::string_view op, SearchOperator fallback) {
  if (op == ">=") return SearchOperator::kAtLeast;
  if (op == "<=") return SearchOperator::kAtMost;
  if (op == ">") return SearchOperator::kAbove;
  if (op == "<") return SearchOperator::kBelow;
  if (op == "=") return SearchOperator::kEqual;
  // Reached by ":" and by an empty operator, whose meaning depends on the field or the term.
  return fallback;
}

NumberCondition ParseRange(std::string_view text) {
  // Starts behind the first character, so that a leading minus is a sign: "-5-10" is split at its
  // second dash into -5 and 10.
  for (std::size_t dash = 1; dash + 1 < text.size(); ++dash) {
    double a = 0;
    double b = 0;
    if (text[dash] == '-' && ParseSearchNumber(text.substr(0, dash), a) &&
        ParseSearchNumber(text.substr(dash + 1), b)) {
      // The ends may be typed in either order: "2.0-1.2" is the range from 1.2 to 2.0.
      return {SearchOperator::kBetween, std::min(a, b), std::max(a, b), true};
    }
  }
  return {};
}

}  // namespace

std::vector<SearchQueryToken> TokenizeSearchQuery(std::string_view query) {
  std::vector<SearchQueryToken> terms;
  while (true) {
    // When only blanks are left the search finds nothing and returns a huge position; the minimum
    // keeps the cut within the text.
    query.remove_prefix(std::min(query.find_first_not_of(kBlanks), query.size()));
    if (query.empty()) return terms;
    std::string term = TakeTerm(query);
    // A lone pair of quotes gives an empty term, which is dropped, so every term returned has some
    // text.
    if (!term.empty()) terms.push_back(SplitTerm(std::move(term)));
  }
}

std::span<const SearchField> SearchFieldTable() {
  return kFields;
}

const SearchField* ResolveSearchField(std::string_view field) {
  for (const auto& [alias, key] : kAliases) {
    if (field == alias) field = key;
  }
  const auto found = std::ranges::find(kFields, field, &SearchField::key);
  return found == kFields.end() ? nullptr : &*found;
}

NumberCondition ParseNumberCondition(std::string_view value, SearchOperator fallback) {
  value = TrimBlanks(value);
  // Tried before any operator, so `lumens>5000-9000` is a range and its ">" has no effect.
  if (const NumberCondition range = ParseRange(value); range.valid) return range;

  std::string_view op;
  for (const std::string_view candidate : kOperators) {
    // Keeps the first operator that fits. In `lumens=>5000` the term is split at "=", and the ">"
    // left in the value makes it "above 5000".
    if (candidate != ":" && op.empty() && value.starts_with(candidate)) op = candidate;
  }
  NumberCondition condition;
  condition.valid = ParseSearchNumber(value.substr(op.size()), condition.lo);
  // Without a readable number the operator stays kNoCondition, which the filter lets nothing pass.
  if (condition.valid) condition.op = SearchOperatorCode(op, fallback);
  return condition;
}

NumberCondition NumberConditionOf(const SearchQueryToken& term, const SearchField& field) {
  const SearchOperator colon =
      field.type == SearchFieldType::kLens ? SearchOperator::kEqual : SearchOperator::kAtLeast;
  // The fallback passes through two steps: the colon's meaning stands in if the term has no other
  // operator, and the outcome stands in if the value has none. So `lumens:5000` means at least
  // 5000, but `throw:1.5` means exactly 1.5.
  return ParseNumberCondition(term.value, SearchOperatorCode(term.op, colon));
}

YesNo ParseYesNo(std::string_view value) {
  constexpr std::array<std::string_view, 5> kYes{"1", "y", "on", "yes", "true"};
  constexpr std::array<std::string_view, 5> kNo{"0", "n", "no", "off", "false"};
  const std::string word = quern::AsciiLower(TrimBlanks(value));
  if (std::ranges::find(kYes, word) != kYes.end()) return YesNo::kYes;
  return std::ranges::find(kNo, word) != kNo.end() ? YesNo::kNo : YesNo::kNeither;
}

int CompareNoCase(std::string_view a, std::string_view b) {
  // Compared as unsigned, so that the bytes of non-ASCII letters come after all ASCII ones even
  // where `char` is signed.
  const auto byte = [](char c) { return static_cast<unsigned char>(quern::AsciiLower(c)); };
  if (std::ranges::lexicographical_compare(a, b, {}, byte, byte)) return -1;
  // Neither text coming before the other means they are equal but for case. A text that begins the
  // other one comes first.
  return std::ranges::lexicographical_compare(b, a, {}, byte, byte) ? 1 : 0;
}

}  // namespace halvo
