#pragma once

#include "platform/html/layout/Context.h"

namespace Platform::Html {

/// A stretch from left to right.
struct Lane {
    float left;
    float right;

    float Width() const { return right - left; }
    bool operator==(const Lane&) const = default;
};

/// The floating boxes inside one independent box.
class Floats {
public:
    explicit Floats(Context& context) : m_context(context) {}

    /// Puts a box that has its size as high as it fits, but not above `top`.
    void Place(Box& box, Lane lane, float top);

    /// Those placed since the last Settle can still be moved up or down.
    void MoveUnsettled(float distance);
    void Settle() { m_settledCount = m_areas.size(); }
    bool AreSettled() const { return m_settledCount == m_areas.size(); }

    /// What they leave free of a lane over this height.
    Lane FreePart(Lane lane, float top, float height) const;

    /// The nearest level below `top` at which one of them ends; `top` when there is none.
    float NextEnd(float top) const;

    /// `top`, or the end of the lowest one on that side if it is further down.
    float Below(FloatSide side, float top) const;

private:
    struct Area {
        Box* box;
        FloatSide side;
        Lane lane;
        float top;
        float bottom;
    };

    const std::vector<Area>& Areas() const;

    Context& m_context;
    std::vector<Area> m_areas;
    std::size_t m_settledCount = 0;
};

} // namespace Platform::Html
