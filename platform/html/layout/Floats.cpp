#include "platform/html/layout/Floats.h"

#include <algorithm>
#include <span>

namespace Platform::Html {

const std::vector<Floats::Area>& Floats::Areas() const {
    constexpr std::size_t kAreasInStep = 16;
    m_context.Spend(m_areas.size() / kAreasInStep);
    return m_areas;
}

void Floats::Place(Box& box, Lane lane, float top) {
    top = Below(box.style->clear, m_areas.empty() ? top : std::max(top, m_areas.back().top));
    Lane free = FreePart(lane, top, 0);
    while (free != lane && box.OuterWidth() > free.Width() + kSlack) {
        top = NextEnd(top);
        free = FreePart(lane, top, 0);
    }

    const FloatSide side = box.style->floatSide;
    const float left = side == FloatSide::Left ? free.left : free.right - box.OuterWidth();
    box.x = left + box.edges.margin.left;
    box.y = top + box.edges.margin.top;
    m_areas.push_back({&box, side, {left, left + box.OuterWidth()}, top, top + box.OuterHeight()});
}

void Floats::MoveUnsettled(float distance) {
    m_context.Spend(m_areas.size() - m_settledCount);
    for (Area& area : std::span(m_areas).subspan(m_settledCount)) {
        area.box->y += distance;
        area.top += distance;
        area.bottom += distance;
    }
}

Lane Floats::FreePart(Lane lane, float top, float height) const {
    for (const Area& area : Areas()) {
        if (area.bottom <= top || (area.top > top && area.top >= top + height))
            continue;
        if (area.side == FloatSide::Left)
            lane.left = std::max(lane.left, area.lane.right);
        else
            lane.right = std::min(lane.right, area.lane.left);
    }
    return lane;
}

float Floats::NextEnd(float top) const {
    float next = top;
    for (const Area& area : Areas()) {
        if (area.bottom > top && (next == top || area.bottom < next))
            next = area.bottom;
    }
    return next;
}

float Floats::Below(FloatSide side, float top) const {
    if (side == FloatSide::None)
        return top;
    for (const Area& area : Areas()) {
        if (side == FloatSide::Both || side == area.side)
            top = std::max(top, area.bottom);
    }
    return top;
}

} // namespace Platform::Html
