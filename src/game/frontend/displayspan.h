// Where the display shows a range of the windows' pixels.
//
// Windows live on a screen of 640 x 480, whatever the display has. One span is for the columns of
// a rectangle and one for its rows.
#pragma once

#include <algorithm>

class DisplaySpan {
public:
    // For the window pixels from `first` to `last`.
    DisplaySpan(int first, int last, int windowSize, int displaySize)
        : from(placeOf(first, windowSize, displaySize)),
          to(std::min(placeOf(last + 1, windowSize, displaySize), displaySize)),
          windowSize_(windowSize),
          displaySize_(displaySize) {}

    // The window pixel that a place on the display shows.
    int at(int place) const { return place * windowSize_ / displaySize_; }

    const int from, to;  // to lies outside

private:
    // The first place that shows this pixel or one behind it.
    static int placeOf(int pixel, int windowSize, int displaySize) {
        return (std::max(pixel, 0) * displaySize + windowSize - 1) / windowSize;
    }

    int windowSize_, displaySize_;
};
