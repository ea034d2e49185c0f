#include "map/ui/panels/SliderScale.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kTopScale = 1400;
constexpr int kMarkScale = 5000;

struct Zone {
    int start;
    int length;
    double low;
    double high;

    bool IsEmpty() const { return length <= 0 || high <= low; }
};

Zone ZoneOf(const SliderScale& track, bool belowMark) {
    if (belowMark)
        return {track.mark, track.length - track.mark, kMarkScale, double(track.maxScale)};
    return {0, track.mark, kTopScale, kMarkScale};
}

} // namespace

int SliderScale::PositionOf(int scale) const {
    const Zone zone = ZoneOf(*this, scale > kMarkScale);
    if (zone.IsEmpty())
        return zone.start;
    const double share =
        std::log(std::clamp<double>(scale, zone.low, zone.high) / zone.low) / std::log(zone.high / zone.low);
    return zone.start + static_cast<int>(std::lround(share * zone.length));
}

int SliderScale::ScaleAt(int position) const {
    const Zone zone = ZoneOf(*this, position >= mark);
    if (zone.IsEmpty())
        return static_cast<int>(zone.low);
    return static_cast<int>(zone.low * std::pow(zone.high / zone.low, double(position - zone.start) / zone.length));
}
