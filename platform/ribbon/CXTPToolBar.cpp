#include "platform/ribbon/CXTPToolBar.h"

#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/ribbon/layout/Metrics.h"
#include "platform/windows/tree/Placement.h"

using namespace Platform::Ribbon;

namespace {

struct Item {
    CXTPControl* control;
    RECT rect;
};

int GapBefore(const CXTPControl& control) {
    return control.HasSeparatorBefore() ? kSeparatorThickness : kRowGap;
}

/// From the left, in rows that end at `right`.
std::vector<Item> Flow(HDC dc, const CXTPControls& controls, int right) {
    std::vector<Item> items;
    int top = kSmallGap;
    int bottom = top;
    for (const CXTPControlPtr& control : controls) {
        if (!control->IsVisible())
            continue;

        SIZE size = SizeOf(dc, *control);
        size.cx = std::min(size.cx, std::max(right - kSmallGap, 1));
        int left = items.empty() ? kSmallGap : items.back().rect.right + GapBefore(*control);
        if (!items.empty() && left + size.cx > right) {
            left = kSmallGap;
            top = bottom + kRowGap;
        }
        items.push_back({control.get(), Platform::MakeRect({left, top + std::max(kRowHeight - size.cy, 0) / 2}, size)});
        bottom = std::max({bottom, top + kRowHeight, items.back().rect.bottom});
    }
    return items;
}

/// Moves each row's controls, from the first that keeps to the right on, against `right`.
void AlignRight(std::vector<Item>& items, int right) {
    const auto first = std::ranges::find_if(items, [](const Item& item) { return item.control->IsRightAligned(); });
    int shift = 0;
    bool endsRow = true;
    for (auto item = items.end(); item != first;) {
        --item;
        if (endsRow)
            shift = right - item->rect.right;
        endsRow = item->rect.left == kSmallGap;
        OffsetRect(&item->rect, shift, 0);
    }
}

} // namespace

bool CXTPToolBar::Create(CXTPCommandBars& commandBars, HWND parent, int id) {
    SetCommandBars(&commandBars);
    return WindowObject::Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, .parent = parent, .id = id});
}

SIZE CXTPToolBar::CalcSize(int width) {
    SIZE size{};
    for (const Item& item : Flow(MeasuringDC(), GetControls(), width - kSmallGap))
        size = {std::max(size.cx, item.rect.right + kSmallGap), std::max(size.cy, item.rect.bottom + kSmallGap)};
    return size;
}

std::vector<CXTPControl*> CXTPToolBar::Arrange(HDC dc, SIZE client) {
    std::vector<Item> items = Flow(dc, GetControls(), client.cx - kSmallGap);
    AlignRight(items, client.cx - kSmallGap);

    std::vector<CXTPControl*> shown;
    for (const Item& item : items) {
        item.control->SetRect(item.rect);
        shown.push_back(item.control);
    }
    return shown;
}

void CXTPToolBar::DrawBackground(HDC dc, const RECT& client) {
    GetPaintManager().DrawToolBarBackground(dc, client);
    for (const CXTPControl* control : GetShownControls())
        if (control->HasSeparatorBefore() && control->GetRect().left > kSmallGap)
            GetPaintManager().DrawSeparator(dc, *control);
}
