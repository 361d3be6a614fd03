#pragma once

namespace quern {

// Of a lens's image circle.
struct CirclePoint {
  double x = 0;
  double y = 0;

  friend bool operator==(const CirclePoint&, const CirclePoint&) = default;
};

}  // namespace quern
