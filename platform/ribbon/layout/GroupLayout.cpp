#include "platform/ribbon/layout/GroupLayout.h"

#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/ribbon/layout/Metrics.h"
#include "platform/windows/tree/Placement.h"

namespace Platform::Ribbon {
namespace {

constexpr int kRowPitch = kRowHeight + kRowGap;
constexpr int kOptionsWidth = 20;
constexpr int kCaptionTop = kGroupTopPadding + kStackHeight - 1;
constexpr int kWidestControl = 4000;

int HeightOfLines(int lines) {
    return lines * kRowPitch - kRowGap;
}

bool StandsAlone(const CXTPControl& control) {
    return IsLarge(control) || control.GetCell().fullHeight;
}

int LinesOf(const CXTPControl& control, SIZE size) {
    if (StandsAlone(control))
        return kRowsInStack;
    const int needed = (std::min(size.cy, kStackHeight) + kRowGap + kRowPitch - 1) / kRowPitch;
    return std::clamp(std::max(control.GetCell().heightInRows, needed), 1, kRowsInStack);
}

SIZE SizeInGroup(HDC dc, const CXTPControl& control) {
    const GroupCell& cell = control.GetCell();
    SIZE size = SizeOf(dc, control);
    if (cell.maxWidth > 0)
        size.cx = std::min(size.cx, cell.maxWidth);
    size.cx = std::min(std::max(size.cx, cell.minWidth), kWidestControl);

    const bool isOneLine = control.GetKind() == ControlKind::Field || control.GetKind() == ControlKind::ComboBox;
    const bool stretches = StandsAlone(control) || cell.heightInRows > 1;
    if (stretches && !isOneLine && control.GetHeight() <= 0)
        size.cy = HeightOfLines(LinesOf(control, size));
    size.cy = std::min(size.cy, kStackHeight);
    return size;
}

bool ShareRow(const CXTPControl& first, const CXTPControl& second) {
    const GroupCell& a = first.GetCell();
    const GroupCell& b = second.GetCell();
    return !StandsAlone(first) && !StandsAlone(second) && !a.row.empty() && a.row == b.row && a.column == b.column;
}

} // namespace

GroupLayout::GroupLayout(HDC dc, const CXTPPaintManager& paint, std::wstring caption, const CXTPControls& controls,
                         CXTPControl* optionsButton)
    : m_paint(paint), m_caption(std::move(caption)),
      m_optionsButton(optionsButton && optionsButton->IsVisible() ? optionsButton : nullptr) {
    for (const Stack& stack : MakeStacks(MakeRows(dc, controls)))
        m_contentWidth = ArrangeStack(dc, stack, m_contentWidth > 0 ? m_contentWidth + kGap : 0);

    const int captionWidth = paint.MeasureLine(dc, m_caption, BarFont::Small) + (m_optionsButton ? kOptionsWidth : 0);
    m_width = std::max(m_contentWidth, captionWidth) + 2 * kGap;
}

void GroupLayout::Place(POINT origin, std::vector<CXTPControl*>& shown) const {
    for (const Item& item : m_items) {
        item.control->SetRect(ToGroup(item.rect, origin));
        shown.push_back(item.control);
    }

    if (m_optionsButton) {
        const POINT corner{origin.x + m_width - kOptionsWidth - kSmallGap, origin.y + kCaptionTop};
        m_optionsButton->SetRect(MakeRect(corner, {kOptionsWidth, kSmallIcon}));
        shown.push_back(m_optionsButton);
    }
}

void GroupLayout::DrawCaptions(HDC dc, POINT origin) const {
    const BarColours& colours = m_paint.GetColours();
    for (const Item& item : m_items)
        m_paint.DrawLine(dc, item.control->GetCell().outerCaption, ToGroup(item.captionRect, origin), colours.text,
                         BarFont::Regular, DT_HIDEPREFIX);

    const SIZE size{m_width - (m_optionsButton ? kOptionsWidth : 0), kGroupCaptionHeight};
    m_paint.DrawLine(dc, m_caption, MakeRect({origin.x, origin.y + kCaptionTop}, size), colours.mutedText,
                     BarFont::Small, DT_CENTER | DT_NOPREFIX);
}

std::vector<GroupLayout::Row> GroupLayout::MakeRows(HDC dc, const CXTPControls& controls) {
    std::vector<Row> rows;
    for (const CXTPControlPtr& control : controls) {
        if (!control->IsVisible())
            continue;
        if (rows.empty() || !ShareRow(*rows.back().items.back().control, *control))
            rows.emplace_back();

        Row& row = rows.back();
        row.items.push_back({control.get(), SizeInGroup(dc, *control)});
        row.lines = std::max(row.lines, LinesOf(*control, row.items.back().size));
    }
    return rows;
}

std::vector<GroupLayout::Stack> GroupLayout::MakeStacks(std::vector<Row> rows) {
    const auto columnOf = [](const Row& row) { return row.items.front().control->GetCell().column; };

    std::vector<Stack> stacks;
    int lines = 0;
    for (Row& row : rows) {
        if (stacks.empty() || lines + row.lines > kRowsInStack || columnOf(row) != columnOf(stacks.back().back())) {
            stacks.emplace_back();
            lines = 0;
        }
        lines += row.lines;
        stacks.back().push_back(std::move(row));
    }
    return stacks;
}

int GroupLayout::ArrangeStack(HDC dc, const Stack& stack, int left) {
    int captionWidth = 0;
    for (const Row& row : stack)
        captionWidth = std::max(captionWidth, OuterCaptionWidth(dc, row.items.front()));

    int right = left;
    int top = 0;
    for (const Row& row : stack) {
        right = std::max(right, ArrangeRow(dc, row, {left, top}, captionWidth));
        top += row.lines * kRowPitch;
    }
    return right;
}

int GroupLayout::ArrangeRow(HDC dc, const Row& row, POINT origin, int firstCaptionWidth) {
    int right = origin.x;
    for (bool first = true; Item item : row.items) {
        const int captionWidth = first ? firstCaptionWidth : OuterCaptionWidth(dc, item);
        const int left = first ? right : right + (captionWidth > 0 ? kGap : kSmallGap);
        const int top = origin.y + (HeightOfLines(row.lines) - item.size.cy) / 2;
        item.captionRect = MakeRect({left, origin.y}, {captionWidth, HeightOfLines(row.lines)});
        item.rect = MakeRect({left + captionWidth, top}, item.size);
        m_items.push_back(item);
        right = item.rect.right;
        first = false;
    }
    return right;
}

int GroupLayout::OuterCaptionWidth(HDC dc, const Item& item) const {
    const std::wstring& caption = item.control->GetCell().outerCaption;
    return caption.empty() ? 0 : m_paint.MeasureLine(dc, caption, BarFont::Regular, DT_HIDEPREFIX) + kGap;
}

RECT GroupLayout::ToGroup(RECT rect, POINT origin) const {
    OffsetRect(&rect, origin.x + (m_width - m_contentWidth) / 2, origin.y + kGroupTopPadding);
    return rect;
}

} // namespace Platform::Ribbon
