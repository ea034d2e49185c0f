#pragma once

/// A point in the map's coordinates, or in geographic ones.
struct TMapPointRec {
    double X = 0;
    double Y = 0;
    bool operator==(const TMapPointRec&) const = default;
};

struct TMapRectRec {
    double MinX = 0;
    double MinY = 0;
    double MaxX = 0;
    double MaxY = 0;
    bool operator==(const TMapRectRec&) const = default;
};
