/*
 * Keeps the wordmark's letters as polylines in a table built on first use, finds a letter in it by
 * linear search, and adds up the advances to get the width of the whole word.
 */
#include "rules/meshes/stroke_font.h"

#include <algorithm>
#include <array>

namespace halvo {
namespace {

struct Letter {
  char letter;
  Glyph glyph;
};

const std::array<Letter, 10>& Letters() {
  using Stroke = std::vector<GlyphPoint>;
  // The last point repeats the first because a stroke is an open line; without it the bowl would
  // have a gap. It is shared by a, o and g.
  static const Stroke kBowl{{0.48, 0.675}, {0.41, 0.905}, {0.25, 1.0},   {0.09, 0.905}, {0.02, 0.675},
                            {0.09, 0.445}, {0.25, 0.35},  {0.41, 0.445}, {0.48, 0.675}};
  static const std::array<Letter, 10> kLetters{{
      {'H', {0.66, {{{0.05, 0}, {0.05, 1}}, {{0.61, 0}, {0.61, 1}}, {{0.05, 0.48}, {0.61, 0.48}}}}},
      {'a', {0.53, {kBowl, {{0.48, 0.35}, {0.48, 1}}}}},
      {'l', {0.10, {{{0.05, 0}, {0.05, 1}}}}},
      {'v', {0.48, {{{0.01, 0.35}, {0.24, 1}, {0.47, 0.35}}}}},
      {'o', {0.50, {kBowl}}},
      {'E', {0.56, {{{0.54, 0}, {0.05, 0}, {0.05, 1}, {0.54, 1}}, {{0.05, 0.48}, {0.47, 0.48}}}}},
      {'n',
       {0.52,
        {{{0.05, 0.35}, {0.05, 1}},
         {{0.05, 0.55}, {0.13, 0.41}, {0.27, 0.35}, {0.41, 0.40}, {0.47, 0.54}, {0.47, 1}}}}},
      {'g', {0.53, {kBowl, {{0.48, 0.35}, {0.48, 1.1}, {0.41, 1.28}, {0.25, 1.35}, {0.08, 1.29}}}}},
      {'i', {0.10, {{{0.05, 0.35}, {0.05, 1}}, {{0.05, 0.09}, {0.05, 0.12}}}}},
      {'e',
       {0.50,
        {{{0.02, 0.675},
          {0.48, 0.675},
          {0.41, 0.445},
          {0.25, 0.35},
          {0.09, 0.445},
          {0.02, 0.675},
          {0.09, 0.905},
          {0.25, 1.0},
          {0.44, 0.92}}}}},
  }};
  return kLetters;
}

}  // namespace

const Glyph& StrokeGlyph(char letter) {
  // Static, like the table, because callers get a reference that has to outlive the call.
  static const Glyph kBlank{0.3, {}};
  const auto found = std::ranges::find(Letters(), letter, &Letter::letter);
  return found == Letters().end() ? kBlank : found->glyph;
}

double WordmarkWidth() {
  // Gaps lie between letters, not after the last: 11 letters give 10 gaps, 2.2, and with advances
  // of 5.0 the width is 7.2.
  double width = kLetterGap * static_cast<double>(kWordmark.size() - 1);
  for (const char letter : kWordmark) width += StrokeGlyph(letter).advance;
  return width;
}

}  // namespace halvo
