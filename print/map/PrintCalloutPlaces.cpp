#include "print/map/PrintCalloutPlaces.h"

#include "map/view/ViewGeometry.h"
#include "map/view/balloons/PlacedObject.h"
#include "platform/Rect.h"
#include "print/layout/PaperLengths.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace {

// Hundredths of a millimetre.
constexpr int kStep = 200;
constexpr int kRoomAtHouse = 100;
constexpr int kRoomForPointer = 400;

// To cover a square millimetre, or to hide a pointer, is as bad as to stand so many millimetres farther off.
constexpr double kCostOfCovering = 10;
constexpr double kCostOfHiding = 50;

/// In which each makes way for those that were placed after it.
constexpr int kRounds = 3;

double CommonArea(const RECT& a, const RECT& b) {
    RECT common{};
    return IntersectRect(&common, &a, &b) ? static_cast<double>(Width(common)) * Height(common) : 0;
}

/// Narrows the part of a line, from 0 to 1, to where it lies between two bounds. False when none of it does.
bool ClipLine(double start, double length, double low, double high, double& from, double& to) {
    if (length == 0)
        return low < start && start < high;
    const auto [enter, leave] = std::minmax({(low - start) / length, (high - start) / length});
    from = std::max(from, enter);
    to = std::min(to, leave);
    return from < to;
}

bool IsCrossed(const RECT& rect, POINT a, POINT b) {
    double from = 0, to = 1;
    return ClipLine(a.x, b.x - a.x, rect.left, rect.right, from, to) &&
           ClipLine(a.y, b.y - a.y, rect.top, rect.bottom, from, to);
}

class Placing {
public:
    Placing(const std::vector<PrintCalloutPlace>& callouts, const RECT& map, int dotsPerInch)
        : m_callouts(callouts), m_map(map), m_dotsPerInch(dotsPerInch), m_balloons(callouts.size()) {
        for (std::size_t index = 0; index < callouts.size(); ++index) {
            const PrintCalloutPlace& callout = callouts[index];
            const auto& [x, y] = callout.anchor;
            m_kept.push_back(jqMap::Grown({x, y, x, y}, ToDots(kRoomForPointer)));
            if (!IsRectEmpty(&callout.house))
                m_kept.push_back(jqMap::Grown(callout.house, ToDots(kRoomAtHouse)));
            if (callout.isFixed)
                m_balloons[index] = At(callout, callout.centre);
            else
                m_order.push_back(index);
        }
        // The large ones have the least choice.
        std::ranges::stable_sort(m_order, std::greater(), [&](std::size_t index) {
            return std::int64_t{callouts[index].size.cx} * callouts[index].size.cy;
        });
    }

    std::vector<POINT> FindCentres() {
        for (int round = 0; round < kRounds; ++round) {
            for (const std::size_t index : m_order) {
                m_balloons[index].reset();
                m_balloons[index] = At(m_callouts[index], FindCentre(m_callouts[index]));
            }
        }
        std::vector<POINT> centres;
        for (const auto& balloon : m_balloons)
            centres.push_back(balloon->centre);
        return centres;
    }

private:
    struct Balloon {
        POINT centre;
        RECT frame;
        POINT anchor;
        std::optional<CalloutTail> tail;

        bool IsPointerCoveredBy(const RECT& rect) const {
            return tail && (IsCrossed(rect, anchor, tail->from) || IsCrossed(rect, anchor, tail->to));
        }
    };

    static Balloon At(const PrintCalloutPlace& callout, POINT centre) {
        const RECT frame = jqMap::RectAround(centre, callout.size);
        return {centre, frame, callout.anchor, FindCalloutTail(frame, callout.anchor, callout.tail)};
    }

    int ToDots(int hundredths) const { return HundredthsToDots(hundredths, m_dotsPerInch); }

    POINT FindCentre(const PrintCalloutPlace& callout) const {
        const auto& [width, height] = callout.size;
        // One that is too large for the map has its middle there.
        const RECT room{m_map.left + std::min<LONG>(width, Width(m_map)) / 2,
                        m_map.top + std::min<LONG>(height, Height(m_map)) / 2,
                        m_map.right - std::min<LONG>(width + 1, Width(m_map)) / 2,
                        m_map.bottom - std::min<LONG>(height + 1, Height(m_map)) / 2};
        const POINT wanted{std::clamp(callout.centre.x, room.left, room.right),
                           std::clamp(callout.centre.y, room.top, room.bottom)};
        POINT best = wanted;
        double least = CostOf(callout, wanted, 0);
        const int step = std::max(1, ToDots(kStep));
        for (LONG y = room.top + (wanted.y - room.top) % step; y <= room.bottom && least > 0; y += step) {
            for (LONG x = room.left + (wanted.x - room.left) % step; x <= room.right; x += step) {
                const double distance = std::hypot(x - wanted.x, y - wanted.y);
                const double cost = distance < least ? CostOf(callout, {x, y}, distance) : distance;
                if (cost < least) {
                    least = cost;
                    best = {x, y};
                }
            }
        }
        return best;
    }

    double CostOf(const PrintCalloutPlace& callout, POINT centre, double distance) const {
        const Balloon balloon = At(callout, centre);
        double covered = 0;
        int hidden = !balloon.tail;
        for (const RECT& kept : m_kept)
            covered += CommonArea(kept, balloon.frame);
        for (const auto& other : m_balloons) {
            if (!other)
                continue;
            covered += CommonArea(other->frame, balloon.frame);
            hidden += other->IsPointerCoveredBy(balloon.frame) + balloon.IsPointerCoveredBy(other->frame);
        }
        const double millimetre = m_dotsPerInch / 25.4;
        return distance + covered / millimetre * kCostOfCovering + hidden * kCostOfHiding * millimetre;
    }

    const std::vector<PrintCalloutPlace>& m_callouts;
    const RECT m_map;
    const int m_dotsPerInch;
    std::vector<RECT> m_kept;                       ///< Houses, and the ends of pointers.
    std::vector<std::optional<Balloon>> m_balloons; ///< As far as they have been placed.
    std::vector<std::size_t> m_order;
};

} // namespace

void PlacePrintCallouts(std::vector<PrintCalloutPlace>& callouts, const RECT& map, int dotsPerInch) {
    const std::vector<POINT> centres = Placing(callouts, map, dotsPerInch).FindCentres();
    for (std::size_t index = 0; index < callouts.size(); ++index)
        callouts[index].centre = centres[index];
}
