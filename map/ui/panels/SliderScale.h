#pragma once

/// What the positions of the zoom slider's thumb mean. They count pixels from the top of the track. The part above the
/// mark runs from 1:1400 to 1:5000, the part below from there to the whole map, each logarithmically. A zone without
/// scales of its own gives its start.
struct SliderScale {
    int mark = 0;
    int length = 0;
    /// At which the whole map fits the window.
    int maxScale = 0;

    int PositionOf(int scale) const;
    int ScaleAt(int position) const;
};
