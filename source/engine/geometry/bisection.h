// Halving the doubt between a value that holds and one that doesn't.
#pragma once

namespace halvo {

// The largest value found that holds. The lower one is taken to hold and is never tested.
template <class Holds>
double Bisect(double lower, double upper, int iterations, Holds holds) {
  for (int i = 0; i < iterations; ++i) {
    const double middle = (upper + lower) * 0.5;
    (holds(middle) ? lower : upper) = middle;
  }
  return lower;
}

}  // namespace halvo
