/*
 * Turns a followed place into numbered container entries and back. Both directions run the same
 * visitor, which hands the numbers to a callback in a fixed order while the entry ids count up.
 * That order is therefore the stored format: a field added, dropped or moved shifts every entry
 * behind it.
 */
#include "projector/state/standing.h"

#include <cmath>

#include "scene/projector_values.h"

namespace halvo {
namespace {

// Every number of a record in a fixed order, to write or to fill it: number(double&).
template <class Number>
class Numbers {
 public:
  explicit Numbers(Number number) : number_(number) {}

  void Visit(FollowedPlace& place) {
    Visit(place.group), Visit(place.local), Visit(place.rig);
    Visit(place.left);
  }

 private:
  void Visit(double& field) { number_(field); }
  // Written as 0 or 1. A missing entry arrives as NaN and counts as true here, but the reader then
  // rejects the whole record.
  void Visit(bool& field) {
    double flag = field;
    number_(flag);
    field = flag != 0;
  }
  void Visit(Vector3D& v) { Visit(v.x), Visit(v.y), Visit(v.z); }
  void Visit(host::Vector& v) { Visit(v.x), Visit(v.y), Visit(v.z); }
  void Visit(host::Matrix& m) { Visit(m.off), Visit(m.v1), Visit(m.v2), Visit(m.v3); }
  void Visit(AxisHoldBuildKey& key) { Visit(key.base_pivot), Visit(key.proj_dir); }
  void Visit(AimUpState& up) { Visit(up.edge), Visit(up.inverted), Visit(up.sweep), Visit(up.valid); }
  void Visit(RigFrame& rig) { Visit(rig.turn), Visit(rig.beam), Visit(rig.key), Visit(rig.way_to_base); }
  // The parameters are left out, since they are stored as changes against those of the projector.
  void Visit(Standing& standing) {
    Visit(standing.group), Visit(standing.local);
    Visit(standing.screen_point), Visit(standing.held_rig_origin);
    Visit(standing.up);
    Visit(standing.rig);
  }
  // The flag goes first because, in reading, it decides whether numbers follow. An absent value
  // takes up one entry only.
  template <class T>
  void Visit(std::optional<T>& field) {
    bool present = field.has_value();
    Visit(present);
    if (!present) return field.reset();
    if (!field) field.emplace();
    Visit(*field);
  }

  Number number_;
};

// Entries of the stored place; the numbers follow.
constexpr std::int32_t kRest = 0;
constexpr std::int32_t kParametersLeft = 1;  // those that have changed since
constexpr std::int32_t kFirstNumber = 2;

}  // namespace

void StoreFollowedPlace(host::Container& projector, const FollowedPlace& place) {
  host::Container data;
  data.Set(kRest, static_cast<std::int64_t>(place.rest));
  if (place.left) {
    host::Container changed;
    StoreChanges(changed, ReadParameters(projector), place.left->parameters);
    data.Set(kParametersLeft, std::move(changed));
  }
  std::int32_t id = kFirstNumber;
  // The visitor needs fields that it can write to, hence the copy.
  FollowedPlace numbers = place;
  Numbers([&](double& number) { data.Set(id++, number); }).Visit(numbers);
  projector.Set(param::kFollowedPlace, std::move(data));
}

std::optional<FollowedPlace> ReadFollowedPlace(const host::Container& projector) {
  if (!projector.Has(param::kFollowedPlace)) return std::nullopt;
  const host::Container data = projector.GetContainer(param::kFollowedPlace);
  FollowedPlace place;
  place.rest = static_cast<std::uint64_t>(data.GetInt64(kRest));
  std::int32_t id = kFirstNumber;
  bool sound = true;
  Numbers([&](double& number) {
    number = data.GetReal(id++, std::nan(""));
    // NaN fails this comparison too, so a record that was cut short is dropped just like one with
    // absurd numbers.
    sound = sound && std::abs(number) < 1e12;
  }).Visit(place);
  if (!sound) return std::nullopt;
  if (place.left) {
    // The stored changes are laid over a copy, so entries that were equal at the time of storing
    // come from the projector itself.
    host::Container left = projector;
    left.Merge(data.GetContainer(kParametersLeft));
    place.left->parameters = ReadParameters(left);
  }
  return place;
}

}  // namespace halvo
