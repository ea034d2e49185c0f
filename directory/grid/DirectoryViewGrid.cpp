#include "directory/grid/DirectoryViewGrid.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/HTMLParamContext.h"
#include "core/drawing/WindowPainting.h"
#include "directory/cells/TemplateCell.h"
#include "directory/grid/DirectoryViewCOMObject.h"
#include "platform/drawing/Regions.h"
#include "platform/drawing/Shapes.h"
#include "platform/windows/Input.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/Swipe.h"
#include "ui/frame/VeskPaintManager.h"

#include <algorithm>

using namespace VeskCore;

namespace {

constexpr int kFocusBarWidth = 3;
/// So many rows above and below those in sight keep their documents.
constexpr int kNearRows = 8;
/// For text whose card names no colour: that of the organisations' cards.
constexpr std::wstring_view kTextStyle = L"<style>html {color: #23292f}</style>";

/// As a line, since a filled row of units would take one pixel here and two there at some scales.
void DrawDivider(HDC dc, int y, int right, COLORREF colour) {
    const HPEN pen = CreatePen(PS_SOLID, 1, colour);
    const HGDIOBJ former = SelectObject(dc, pen);
    MoveToEx(dc, 0, y, nullptr);
    LineTo(dc, right, y);
    SelectObject(dc, former);
    DeleteObject(pen);
}

} // namespace

DirectoryViewGrid::DirectoryViewGrid(BaseViewThreadContext& context, HWND parent) : m_context(context) {
    if (!Create({.style = WS_CHILD | WS_VISIBLE | WS_VSCROLL, .parent = parent, .className = L"VeskDirectoryGrid"}))
        throw std::runtime_error("can't create directory grid");
    m_toolTips.emplace(context.GetCommandBars(), Handle(), static_cast<IToolTipsHandler*>(this));
    UpdateScrollBar();
}

DirectoryViewGrid::~DirectoryViewGrid() {
    m_rows.Set({});
}

void DirectoryViewGrid::SetCells(CellControllers notices, std::shared_ptr<const CellControllers> results,
                                 std::optional<GridPosition> position) {
    m_notices = std::move(notices);
    m_results = std::move(results);
    if (!position) {
        ChangeRows();
        return;
    }

    StopGliding();
    m_toolTips->HideTip();
    m_hotCell = nullptr;
    m_mostCells = position->mostCells;
    m_focusedRow = position->focusedRow;
    m_viewport.SetAnchor(position->anchor);
    DelayLayout();
    m_rows.Set(ListRows());
    DelayLayout();
}

CellControllers DirectoryViewGrid::ListRows() {
    CellControllers rows = m_notices;
    const int count = m_results ? static_cast<int>(m_results->size()) : 0;
    if (count > 0)
        rows.insert(rows.end(), m_results->begin(), m_results->begin() + std::min(count, m_mostCells));
    if (count <= m_mostCells)
        return rows;

    if (!m_showMore)
        m_showMore = CreateNoticeCell(m_context.GetCity(), L"add_page_card.html", {}, [this] { ShowMore(); });
    rows.push_back(m_showMore);
    return rows;
}

void DirectoryViewGrid::ChangeRows() {
    const RowViewport::Anchor anchor = m_viewport.GetAnchor();
    const std::vector<int> newRows = m_rows.Set(ListRows());
    const auto follow = [&](int row) { return row >= 0 && row < std::ssize(newRows) ? newRows[row] : -1; };

    // Whoever sees the list's head keeps seeing it, whatever comes to stand there.
    if (anchor.row > 0 || anchor.offset > 0)
        m_viewport.SetAnchor({std::max(follow(anchor.row), 0), anchor.offset});
    m_focusedRow = follow(m_focusedRow);
    DelayLayout();
}

void DirectoryViewGrid::ShowMore() {
    m_mostCells += kCellsInPortion;
    // With a new one, the focus goes to the first of the added cells instead of following it to the end.
    m_showMore = nullptr;
    ChangeRows();
}

ComPtr<IDirectoryView> DirectoryViewGrid::GetViewObject() {
    return m_apiObject.GetWrapper();
}

std::wstring DirectoryViewGrid::WrapContent(const std::wstring& content) {
    const auto page = HTMLParamContext::Get(&m_context);
    return page->Header() + std::wstring(kTextStyle) + content + page->Footer();
}

void DirectoryViewGrid::OnCellChanged() {
    DelayLayout();
}

void DirectoryViewGrid::RepaintCell(const DirectoryViewCell& cell) {
    if (const Place* place = FindPlace(m_rows.FindRow(&cell))) {
        const RECT rect = RectOf(*place);
        InvalidateRect(Handle(), &rect, FALSE);
    }
}

void DirectoryViewGrid::RevealCell(const DirectoryViewCell& cell) {
    RevealRow(m_rows.FindRow(&cell));
}

void DirectoryViewGrid::DelayLayout() {
    m_needsLayout = true;
    if (Handle())
        InvalidateRect(Handle(), nullptr, FALSE);
}

void DirectoryViewGrid::UpdateLayout() {
    if (!std::exchange(m_needsLayout, false))
        return;

    m_places = m_viewport.Arrange(m_focusedRow);
    if (!m_places.empty())
        m_rows.KeepDocuments(m_places.front().row - kNearRows, m_places.back().row + kNearRows);
    if (!m_draggingThumb)
        UpdateScrollBar();
    // Other results came while the keyboard was here.
    if (m_focusedRow < 0 && GetFocus() == Handle())
        FocusRow(FindFirstRowInSight());
}

void DirectoryViewGrid::UpdateScrollBar() {
    // The bar stays when there is nothing to scroll, or the cards would wrap anew each time one of them grows.
    const RowViewport::Extent extent = m_viewport.GetExtent();
    const SCROLLINFO info{.cbSize = sizeof info,
                          .fMask = SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL,
                          .nMin = 0,
                          .nMax = std::max(extent.total - 1, 0),
                          .nPage = static_cast<UINT>(std::max<LONG>(ClientRectOf(Handle()).bottom, 1)),
                          .nPos = extent.position,
                          .nTrackPos = 0};
    SetScrollInfo(Handle(), SB_VERT, &info, TRUE);
}

/// Without the line below.
RECT DirectoryViewGrid::RectOf(const Place& place) const {
    return {0, place.top, ClientRectOf(Handle()).right, place.bottom - GridRows::kLineHeight};
}

const RowViewport::Place* DirectoryViewGrid::FindPlace(int row) const {
    const auto found = std::ranges::find(m_places, row, &Place::row);
    return found == m_places.end() ? nullptr : &*found;
}

LRESULT DirectoryViewGrid::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (m_toolTips)
        m_toolTips->FilterToolTipMessage(message, wParam, lParam);
    if (OnInput(message, wParam, lParam))
        return message == WM_SETCURSOR || message == WM_SWIPE;

    switch (message) {
    case WM_SIZE: OnSize(); return 0;
    case WM_PAINT: OnPaint(); return 0;
    case WM_GETPARTS: AddParts(PartsOf(lParam)); return 0;
    case WM_SETFOCUS: OnSetFocus(); return 0;
    case WM_KILLFOCUS: InvalidateRect(Handle(), nullptr, FALSE); return 0;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

void DirectoryViewGrid::OnSize() {
    const RECT client = ClientRectOf(Handle());
    m_rows.SetWidth(client.right);
    m_viewport.SetHeight(client.bottom);
    DelayLayout();
}

void DirectoryViewGrid::OnPaint() {
    const bool hasChanged = m_needsLayout;
    UpdateLayout();
    if (hasChanged && m_pointer && !m_pressedCell)
        OnMouseMove(0, *m_pointer);

    const PaintScope dc(Handle());
    FillSolidRect(dc, ClientRectOf(Handle()), GetVeskPaintManager().GetColours().surface);
    for (const Place& place : std::vector(m_places))
        PaintRow(dc, place);
}

void DirectoryViewGrid::PaintRow(HDC dc, const Place& place) {
    const BarColours& colours = GetVeskPaintManager().GetColours();
    const RECT rect = RectOf(place);
    DrawDivider(dc, rect.bottom, rect.right, colours.line);

    const auto cell = m_rows.GetCell(place.row);
    if (!cell || !RectVisible(dc, &rect))
        return;

    if (cell == m_hotCell && cell->CanExpand())
        FillSolidRect(dc, rect, colours.hover);
    cell->Paint(dc, rect);
    if (place.row == m_focusedRow && GetFocus() == Handle())
        FillSolidRect(dc, {0, rect.top, kFocusBarWidth, rect.bottom}, colours.accent);
}

void DirectoryViewGrid::AddParts(WindowParts& parts) const {
    const std::size_t first = parts.size();
    for (const Place& place : m_places) {
        const auto cell = m_rows.GetCell(place.row);
        if (!cell)
            continue;

        const bool focused = place.row == m_focusedRow && GetFocus() == Handle();
        const std::size_t card = parts.size();
        parts.push_back({.rect = RectOf(place), .tag = kCardTag, .checked = cell->CanCollapse()});
        cell->AddParts(parts, {0, place.top});
        for (std::size_t part = card; part < parts.size(); ++part)
            parts[part].focused = focused;
    }

    const RECT client = ClientRectOf(Handle());
    for (std::size_t part = first; part < parts.size(); ++part)
        IntersectRect(&parts[part].rect, &parts[part].rect, &client);
}
