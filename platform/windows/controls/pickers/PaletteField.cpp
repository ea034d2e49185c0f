#include "platform/windows/controls/pickers/PaletteField.h"

#include "platform/windows/Input.h"
#include "platform/windows/controls/pickers/Swatch.h"

namespace Platform {

LRESULT PaletteField::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case CPM_SETCOLOR: SetColour(static_cast<COLORREF>(lParam)); break;
    case CPM_GETCOLOR: return m_colour;
    }
    return DropField::OnMessage(message, wParam, lParam);
}

void PaletteField::PaintCell(HDC dc, int cell) const {
    PaintSwatch(dc, Inset(CellRect(cell), 2), *ColourOfCell(cell));
}

void PaletteField::ChooseColour(COLORREF colour) {
    const COLORREF before = m_colour;
    SetColour(colour);
    if (m_colour != before)
        SendCommand(CPN_SELENDOK);
}

void PaletteField::Drop() {
    m_cell.reset();
    for (int cell = CellCount() - 1; cell >= 0; --cell)
        if (ColourOfCell(cell) == m_colour)
            m_cell = cell;
    const RECT last = CellRect(CellCount() - 1);
    Open({CellsInRow() * kCellSize + 2 * kPadding, last.bottom + kPadding});
}

bool PaletteField::OnKey(WPARAM key) {
    const int step = key == VK_LEFT    ? -1
                     : key == VK_RIGHT ? 1
                     : key == VK_UP    ? -CellsInRow()
                     : key == VK_DOWN  ? CellsInRow()
                                       : 0;
    if (IsDropped() && step)
        PointAt(m_cell ? CellBeside(*m_cell, step) : 0);
    else if (IsDropped() && key == VK_RETURN && m_cell)
        Choose(*m_cell);
    else if (IsDropped() && key == VK_RETURN)
        Close();
    else if (key == VK_DOWN)
        Drop();
    else
        return false;
    return true;
}

std::optional<LRESULT> PaletteField::OnPopupMessage(UINT message, WPARAM, LPARAM lParam) {
    if (message == WM_MOUSEMOVE)
        PointAt(CellAt(PointFromLParam(lParam)));
    else if (message == WM_LBUTTONUP && CellAt(PointFromLParam(lParam)))
        Choose(*CellAt(PointFromLParam(lParam)));
    else if (message == WM_GETPARTS)
        AddParts(PartsOf(lParam));
    else if (message == WM_PAINT)
        PaintPalette();
    else
        return std::nullopt;
    return 0;
}

std::optional<int> PaletteField::CellAt(POINT point) const {
    for (int cell = 0; cell < CellCount(); ++cell)
        if (const RECT rect = CellRect(cell); PtInRect(&rect, point))
            return cell;
    return std::nullopt;
}

void PaletteField::PointAt(std::optional<int> cell) {
    if (cell && *cell >= 0 && *cell < CellCount() && std::exchange(m_cell, cell) != cell)
        InvalidateRect(PopupWindow(), nullptr, FALSE);
}

void PaletteField::Choose(int cell) {
    Close();
    OnCell(cell);
}

void PaletteField::AddParts(WindowParts& parts) const {
    for (int cell = 0; cell < CellCount(); ++cell) {
        const std::optional<COLORREF> colour = ColourOfCell(cell);
        parts.push_back({.rect = CellRect(cell),
                         .tag = colour ? ColourName(*colour) : L"",
                         .checked = colour == m_colour,
                         .focused = cell == m_cell});
    }
}

void PaletteField::PaintPalette() const {
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(PopupWindow(), &paint);
    SelectObject(dc, Font());
    FillSolidRect(dc, paint.rcPaint, GetControlColours().window);
    if (m_cell)
        PaintButtonFace(dc, Inset(CellRect(*m_cell), ColourOfCell(*m_cell) ? -1 : 0), {.focused = true});
    for (int cell = 0; cell < CellCount(); ++cell)
        PaintCell(dc, cell);
    EndPaint(PopupWindow(), &paint);
}

} // namespace Platform
