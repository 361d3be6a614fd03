/*
 * Checks that the visitor over ProjectorParameters pairs each field with an id of its own, and
 * that comparing two parameter sets reports just the fields that differ.
 */
#include "rules/projector/projector_parameters.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>
#include <vector>

namespace halvo {
namespace {

TEST(ProjectorParameters, EachFieldHasAnIdOfItsOwn) {
  ProjectorParameters p;
  std::set<param::Id> ids;
  std::set<const void*> fields;
  int count = 0;
  ForEachParameter(p, [&](param::Id id, auto& field) {
    ids.insert(id);
    // Addresses are collected besides ids, so a field visited twice under two ids fails the test
    // too.
    fields.insert(&field);
    ++count;
  });
  EXPECT_EQ(std::ssize(ids), count);
  EXPECT_EQ(std::ssize(fields), count);
}

TEST(ForEachChange, GivesOnlyWhatDiffers) {
  const ProjectorParameters before;
  ProjectorParameters after;
  after.throw_ratio = 2;
  after.one_shift_serves_all = false;
  std::vector<param::Id> ids;
  ForEachChange(before, after, [&](param::Id id, const auto&) { ids.push_back(id); });
  EXPECT_THAT(ids, testing::UnorderedElementsAre(param::kThrowRatio, param::kOneShiftServesAll));
}

}  // namespace
}  // namespace halvo
