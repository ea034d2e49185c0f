#include "ui/search/popup/ListPlacement.h"

#include "platform/Rect.h"
#include "platform/windows/Desktop.h"

#include <cstdlib>

namespace {

constexpr int kGapAboveField = 3;

/// Along one axis.
struct Extent {
    bool forwards;
    int length;
};

Extent FitExtent(int length, int spaceForwards, int spaceBackwards) {
    const bool forwards = spaceForwards >= length || (spaceBackwards < length && spaceForwards >= spaceBackwards);
    return {forwards, std::min(length, forwards ? spaceForwards : spaceBackwards)};
}

/// Scroll bars and gaps must not push the list over an edge.
RECT KeptInside(RECT rect, const RECT& limits) {
    OffsetRect(&rect, std::max(0, limits.left - rect.left) - std::max(0, rect.right - limits.right), 0);
    IntersectRect(&rect, &rect, &limits);
    return rect;
}

} // namespace

void VeskPopupCtrlGrowSizeStrategy::SetMinSize(SIZE size) {
    m_width.minimum = std::abs(size.cx);
    m_height.minimum = std::abs(size.cy);
}

void VeskPopupCtrlGrowSizeStrategy::SetMaxSize(SIZE size) {
    m_width.maximum = std::abs(size.cx);
    m_height.maximum = std::abs(size.cy);
}

void VeskPopupCtrlGrowSizeStrategy::SetWidthStep(int step) {
    m_width.step = std::abs(step);
}

void VeskPopupCtrlGrowSizeStrategy::SetHeightStep(int step) {
    m_height.step = std::abs(step);
}

SIZE VeskPopupCtrlGrowSizeStrategy::GetSize(SIZE needed) const {
    return {m_width.Fit(needed.cx), m_height.Fit(needed.cy)};
}

int VeskPopupCtrlGrowSizeStrategy::Side::Fit(int needed) const {
    if (minimum && needed < minimum)
        return minimum;
    if (maximum && needed > maximum)
        return maximum;
    if (minimum && maximum && step)
        return std::min(minimum + step * ((needed - minimum) / step + 1), maximum);
    return needed;
}

ListPlacement PlaceList(const RECT& field, const RECT& workArea, SIZE needed,
                        const IVeskPopupCtrlResizeStrategy& strategy) {
    RECT anchor{};
    if (!IntersectRect(&anchor, &field, &workArea))
        return {};

    const SIZE size = strategy.GetSize(needed);
    const bool scrolls = size.cy < needed.cy;
    OffsetRect(&anchor, scrolls ? 1 : 0, scrolls ? 0 : 1);

    auto [below, height] = FitExtent(size.cy, workArea.bottom - anchor.bottom, anchor.top - workArea.top);
    auto [rightwards, width] = FitExtent(size.cx, workArea.right - anchor.left, anchor.right - workArea.left);
    const int left = rightwards ? anchor.left : anchor.right - width;

    if (width < needed.cx)
        height += GetSystemMetrics(SM_CYHSCROLL);
    if (height < needed.cy)
        width += GetSystemMetrics(SM_CXVSCROLL);

    const int top = below ? anchor.bottom : anchor.top - kGapAboveField - height;
    return {KeptInside({left, top, left + width, top + height}, workArea), below};
}
