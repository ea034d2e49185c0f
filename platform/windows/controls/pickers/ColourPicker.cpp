#include "platform/windows/ColourPicker.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/controls/pickers/DropField.h"

#include <cwchar>

namespace Platform {
namespace {

constexpr int kSwatchSize = 14;
constexpr int kSwatchGap = 6;
constexpr double kSwatchRadius = 3;
constexpr int kCellSize = 22;
constexpr int kPadding = 4;

/// A column for each hue, from pale to dark.
constexpr COLORREF kHues[] = {RGB(128, 128, 128), RGB(255, 0, 0),   RGB(255, 128, 0), RGB(255, 215, 0),
                              RGB(0, 176, 0),     RGB(0, 176, 176), RGB(0, 128, 255), RGB(0, 0, 255),
                              RGB(128, 0, 255),   RGB(255, 0, 160)};
constexpr int kColumns = std::size(kHues);
constexpr int kRows = 5;
constexpr int kCells = kColumns * kRows;

/// The greys reach from white to black.
COLORREF ColourOfCell(int cell) {
    const int steps = cell / kColumns - kRows / 2;
    const int percentPerStep = cell % kColumns == 0 ? 50 : 30;
    return Mix(kHues[cell % kColumns], steps < 0 ? RGB(255, 255, 255) : RGB(0, 0, 0), std::abs(steps) * percentPerStep);
}

RECT CellRect(int cell) {
    const POINT corner{kPadding + cell % kColumns * kCellSize, kPadding + cell / kColumns * kCellSize};
    return {corner.x, corner.y, corner.x + kCellSize, corner.y + kCellSize};
}

template <class Accepts>
std::optional<int> FindCell(Accepts accepts) {
    for (int cell = 0; cell < kCells; ++cell)
        if (accepts(cell))
            return cell;
    return std::nullopt;
}

std::optional<int> CellAt(POINT point) {
    return FindCell([&](int cell) {
        const RECT rect = CellRect(cell);
        return PtInRect(&rect, point);
    });
}

std::wstring NameOf(COLORREF colour) {
    wchar_t name[8];
    std::swprintf(name, std::size(name), L"#%02X%02X%02X", GetRValue(colour), GetGValue(colour), GetBValue(colour));
    return name;
}

std::optional<COLORREF> ColourNamed(std::wstring name) {
    name.erase(0, name.starts_with(L'#') ? 1 : 0);
    if (name.size() != 6 || name.find_first_not_of(L"0123456789abcdefABCDEF") != name.npos)
        return std::nullopt;
    const unsigned long value = std::wcstoul(name.c_str(), nullptr, 16);
    return RGB(static_cast<BYTE>(value >> 16), static_cast<BYTE>(value >> 8), static_cast<BYTE>(value));
}

void PaintSwatch(HDC dc, const RECT& rect, COLORREF colour) {
    PaintOutlined(dc, rect, kSwatchRadius, Mix(colour, RGB(0, 0, 0), 20), colour);
}

class ColourPicker final : public DropField {
public:
    using DropField::DropField;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_CREATE:
            CreatePopup();
            CreateEditor(kSwatchSize + kSwatchGap);
            SetColour(m_colour);
            break;
        case CPM_SETCOLOR: SetColour(static_cast<COLORREF>(lParam)); break;
        case CPM_GETCOLOR: return m_colour;
        }
        return DropField::OnMessage(message, wParam, lParam);
    }

private:
    void SetColour(COLORREF colour) {
        Show(m_colour, colour);
        SetEditorText(NameOf(colour));
    }

    void Drop() override {
        m_cell = FindCell([&](int cell) { return ColourOfCell(cell) == m_colour; });
        Open({kColumns * kCellSize + 2 * kPadding, kRows * kCellSize + 2 * kPadding});
    }

    void Choose(std::optional<int> cell) {
        const COLORREF before = m_colour;
        Close();
        SetColour(cell ? ColourOfCell(*cell) : m_colour);
        if (m_colour != before)
            SendCommand(CPN_SELENDOK);
    }

    void PointAt(std::optional<int> cell) {
        if (cell && *cell >= 0 && *cell < kCells && std::exchange(m_cell, cell) != cell)
            InvalidateRect(PopupWindow(), nullptr, FALSE);
    }

    bool OnKey(WPARAM key) override {
        const int step = key == VK_LEFT    ? -1
                         : key == VK_RIGHT ? 1
                         : key == VK_UP    ? -kColumns
                         : key == VK_DOWN  ? kColumns
                                           : 0;
        if (IsDropped() && step)
            PointAt(m_cell ? *m_cell + step : 0);
        else if (IsDropped() && key == VK_RETURN)
            Choose(m_cell);
        else if (key == VK_DOWN)
            Drop();
        else
            return false;
        return true;
    }

    void OnEdited() override {
        const std::optional<COLORREF> colour = ColourNamed(GetWindowTextW(EditorWindow()));
        if (!colour || colour == m_colour)
            return;
        Show(m_colour, *colour);
        SendCommand(CPN_SELENDOK);
    }

    void OnFocusChanged(bool focused) override {
        if (!focused)
            SetColour(m_colour);
    }

    std::optional<LRESULT> OnPopupMessage(UINT message, WPARAM, LPARAM lParam) override {
        if (message == WM_MOUSEMOVE)
            PointAt(CellAt(PointFromLParam(lParam)));
        else if (message == WM_LBUTTONUP && CellAt(PointFromLParam(lParam)))
            Choose(CellAt(PointFromLParam(lParam)));
        else if (message == WM_GETPARTS)
            AddParts(PartsOf(lParam));
        else if (message == WM_PAINT)
            PaintPalette();
        else
            return std::nullopt;
        return 0;
    }

    void AddParts(WindowParts& parts) const {
        for (int cell = 0; cell < kCells; ++cell)
            parts.push_back({.rect = CellRect(cell),
                             .tag = NameOf(ColourOfCell(cell)),
                             .checked = ColourOfCell(cell) == m_colour,
                             .focused = cell == m_cell});
    }

    void PaintPalette() const {
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(PopupWindow(), &paint);
        FillBox(dc, paint.rcPaint, GetControlColours().window);
        if (m_cell)
            PaintButtonFace(dc, Inset(CellRect(*m_cell), -1), {.focused = true});
        for (int cell = 0; cell < kCells; ++cell)
            PaintSwatch(dc, Inset(CellRect(cell), 2), ColourOfCell(cell));
        EndPaint(PopupWindow(), &paint);
    }

    void Paint(HDC dc, const RECT& client) override {
        PaintEmptyField(dc);
        const POINT corner{ContentRect().left, (client.bottom - kSwatchSize) / 2};
        PaintSwatch(dc, {corner.x, corner.y, corner.x + kSwatchSize, corner.y + kSwatchSize},
                    Mix(m_colour, Background(), IsEnabled() ? 0 : 60));
    }

    COLORREF m_colour = RGB(0, 0, 0);
    std::optional<int> m_cell; ///< Of the palette, that Enter would choose.
};

} // namespace

WindowClass ColourPickerClass() {
    return {WC_COLORPICKER, 0, ControlProcedure<ColourPicker>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
