
#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/geometry/parallel.h"
#include "rules/pictures/text_raster.h"

namespace halvo {
namespace {

// Distances up and down to the next ink, in pixels; this one stands for "none".
constexpr std::uint16_t kNoInk = std::numeric_limits<std::uint16_t>::max();

// One line of the box, whose pixels know how far their column's next ink is. By Pythagoras each of them spans
// a parabola over the line, and the lowest parabola at a pixel is the squared distance to the nearest ink.
class DistanceLine {
 public:
  explicit DistanceLine(std::size_t width) : parabolas_(width) {}

  void Fill(std::span<const std::uint16_t> vertical, double reach) {
    count_ = 0;
    for (std::size_t x = 0; x < vertical.size(); ++x) {
      if (vertical[x] == kNoInk || vertical[x] > reach) continue;
      Add(static_cast<double>(x), static_cast<double>(vertical[x]) * vertical[x]);
    }
    next_ = 0;
  }

  // To be asked from left to right.
  double SquaredDistance(double x) {
    if (count_ == 0) return std::numeric_limits<double>::infinity();
    while (next_ + 1 < count_ && parabolas_[next_ + 1].from < x) ++next_;
    const Parabola& lowest = parabolas_[next_];
    return (x - lowest.centre) * (x - lowest.centre) + lowest.height;
  }

 private:
  struct Parabola {
    double centre = 0;
    double height = 0;
    double from = 0;  // where it becomes the lowest
  };

  void Add(double centre, double height) {
    double from = -std::numeric_limits<double>::infinity();
    for (; count_ > 0; --count_) {
      const Parabola& last = parabolas_[count_ - 1];
      from = (height + centre * centre - (last.height + last.centre * last.centre)) /
             (2 * (centre - last.centre));
      if (from > last.from) break;
      from = -std::numeric_limits<double>::infinity();
    }
    parabolas_[count_++] = {centre, height, from};
  }

  std::vector<Parabola> parabolas_;
  std::size_t count_ = 0;
  std::size_t next_ = 0;
};

}  // namespace

std::vector<std::uint8_t> DilateTextOutline(std::span<const std::uint8_t> fill, std::int32_t width,
                                            std::int32_t height, PixelBox box, double radius) {
  std::vector<std::uint8_t> outline(static_cast<std::size_t>(width) * height);
  box = {std::max(box.left, 0), std::max(box.top, 0), std::min(box.right, width - 1),
         std::min(box.bottom, height - 1)};
  if (box.right < box.left || box.bottom < box.top) return outline;
  const std::size_t columns = box.right - box.left + 1;
  const std::size_t rows = box.bottom - box.top + 1;
  const auto offset = [&](std::size_t row) { return (box.top + row) * width + box.left; };

  // How far the next ink is in every column: first from above, then from below.
  std::vector<std::uint16_t> vertical(columns * rows, kNoInk);
  const auto farther = [](std::uint16_t distance) {
    return static_cast<std::uint16_t>(distance + (distance != kNoInk));
  };
  ForStretches(columns, 64, [&](std::size_t begin, std::size_t end) {
    for (std::size_t row = 0; row < rows; ++row) {
      std::uint16_t* const line = &vertical[row * columns];
      const std::uint8_t* const ink = &fill[offset(row)];
      for (std::size_t x = begin; x < end; ++x) {
        line[x] = ink[x] >= 128 ? 0 : row > 0 ? farther(vertical[(row - 1) * columns + x]) : kNoInk;
      }
    }
    for (std::size_t row = rows - 1; row-- > 0;) {
      std::uint16_t* const line = &vertical[row * columns];
      for (std::size_t x = begin; x < end; ++x) line[x] = std::min(line[x], farther(line[x + columns]));
    }
  });

  const double reach = radius + 0.5;
  ForStretches(rows, 16, [&](std::size_t begin, std::size_t end) {
    DistanceLine distances(columns);
    for (std::size_t row = begin; row < end; ++row) {
      distances.Fill({&vertical[row * columns], columns}, reach);
      for (std::size_t x = 0; x < columns; ++x) {
        const double squared = distances.SquaredDistance(static_cast<double>(x));
        double alpha = 0;
        if (squared == 0) {
          alpha = 1;
        } else if (squared < reach * reach) {
          alpha = std::clamp(reach - std::sqrt(squared), 0.0, 1.0);
        }
        const std::size_t pixel = offset(row) + x;
        outline[pixel] = std::max(static_cast<std::uint8_t>(std::round(alpha * 255)), fill[pixel]);
      }
    }
  });
  return outline;
}

}  // namespace halvo
