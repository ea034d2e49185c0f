#include "map/view/callouts/JQCalloutImpl.h"

#include "map/view/ViewGeometry.h"
#include "map/view/callouts/CalloutTabControl.h"

namespace jqMap {
namespace {

constexpr int kPointerBase = 25;
constexpr int kPointerIndent = 25;    ///< from the nearer corner, on the top or bottom edge
constexpr int kPointerClearance = 12; ///< the least from either corner, on a side

std::pair<POINT, POINT> ComputePointer(const RECT& box, POINT anchor) {
    if (anchor.y < box.top || anchor.y > box.bottom) {
        const int y = anchor.y < box.top ? box.top : box.bottom - 1;
        if (anchor.x < (box.left + box.right) / 2)
            return {{box.left + kPointerIndent, y}, {box.left + kPointerIndent + kPointerBase, y}};
        return {{box.right - kPointerIndent, y}, {box.right - kPointerIndent - kPointerBase, y}};
    }
    const int x = anchor.x < box.left ? box.left : box.right - 1;
    const int y = std::min(std::max(anchor.y - kPointerBase / 2, box.top + kPointerClearance),
                           box.bottom - kPointerClearance - kPointerBase);
    return {{x, y}, {x, y + kPointerBase}};
}

} // namespace

JQCalloutImpl::JQCalloutImpl() : m_tabs(std::make_shared<CalloutTabControl>()) {}

void JQCalloutImpl::GetPointerPolygon(std::vector<POINT>& points) const {
    if (const RECT covered = Grown(m_outerRect, 1); PtInRect(&covered, m_anchorPixel))
        return;
    const auto [start, end] = ComputePointer(m_outerRect, m_anchorPixel);
    points.insert(points.end(), {start, m_anchorPixel, end});
}

std::shared_ptr<JQRaster> JQCalloutImpl::GetButtonImage(int index) const {
    if (!HasButton(index))
        return nullptr;
    const CalloutButton& button = m_buttons[index];
    return button.toggled && button.toggledImage ? button.toggledImage : button.image;
}

void JQCalloutImpl::SetButtonRect(int index, const RECT& rect) {
    if (HasButton(index))
        m_buttons[index].rect = rect;
}

} // namespace jqMap
