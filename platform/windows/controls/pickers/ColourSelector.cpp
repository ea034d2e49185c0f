#include "platform/windows/ColourSelector.h"

#include "platform/windows/ColourDialog.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/ToolTips.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/controls/pickers/PaletteField.h"
#include "platform/windows/controls/pickers/Swatch.h"

#include <array>

namespace Platform {
namespace {

constexpr int kSwatchInset = 4;

constexpr std::array<COLORREF, 40> kColours{
    RGB(0x00, 0x00, 0x00), RGB(0x99, 0x33, 0x00), RGB(0x33, 0x33, 0x00), RGB(0x00, 0x33, 0x00), RGB(0x00, 0x33, 0x66),
    RGB(0x00, 0x00, 0x80), RGB(0x33, 0x33, 0x35), RGB(0x33, 0x33, 0x33), RGB(0x80, 0x00, 0x00), RGB(0xFF, 0x66, 0x00),
    RGB(0x80, 0x80, 0x00), RGB(0x00, 0x80, 0x00), RGB(0x00, 0x80, 0x80), RGB(0x00, 0x00, 0xFF), RGB(0x66, 0x66, 0x99),
    RGB(0x80, 0x80, 0x80), RGB(0xFF, 0x00, 0x00), RGB(0xFF, 0x99, 0x00), RGB(0x99, 0xCC, 0x00), RGB(0x33, 0x99, 0x66),
    RGB(0x33, 0xCC, 0xCC), RGB(0x33, 0x66, 0xFF), RGB(0x80, 0x00, 0x80), RGB(0x99, 0x99, 0x99), RGB(0xFF, 0x00, 0xFF),
    RGB(0xFF, 0xCC, 0x00), RGB(0xFF, 0xFF, 0x00), RGB(0x00, 0xFF, 0x00), RGB(0x00, 0xFF, 0xFF), RGB(0x00, 0xCC, 0xFF),
    RGB(0x99, 0x33, 0x66), RGB(0xC0, 0xC0, 0xC0), RGB(0xFF, 0x99, 0xCC), RGB(0xFF, 0xCC, 0x99), RGB(0xFF, 0xFF, 0x99),
    RGB(0xCC, 0xFF, 0xCC), RGB(0xCC, 0xFF, 0xFF), RGB(0x99, 0xCC, 0xFF), RGB(0xCC, 0x99, 0xFF), RGB(0xFF, 0xFF, 0xFF)};

// The cells: the colours stand between two buttons.
constexpr int kColumns = 8;
constexpr int kAutomatic = 0;
constexpr int kOthers = static_cast<int>(kColours.size()) + 1;

constexpr bool IsButton(int cell) {
    return cell == kAutomatic || cell == kOthers;
}

class ColourSelector final : public PaletteField {
public:
    using PaletteField::PaletteField;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_CREATE) {
            CreatePopup();
            m_hint.Create({.style = WS_POPUP, .parent = m_window, .baseClass = TOOLTIPS_CLASS});
            SetColour(Colour());
        }
        return PaletteField::OnMessage(message, wParam, lParam);
    }

private:
    int CellCount() const override { return kOthers + 1; }
    int CellsInRow() const override { return kColumns; }

    RECT CellRect(int cell) const override {
        const int top = kPadding + (cell + kColumns - 1) / kColumns * kCellSize;
        const int left = kPadding + (IsButton(cell) ? 0 : (cell - 1) % kColumns * kCellSize);
        return {left, top, left + (IsButton(cell) ? kColumns : 1) * kCellSize, top + kCellSize};
    }

    int CellBeside(int cell, int step) const override { return std::clamp(cell + step, kAutomatic, kOthers); }

    std::optional<COLORREF> ColourOfCell(int cell) const override {
        return IsButton(cell) ? std::nullopt : std::optional(kColours[cell - 1]);
    }

    void PaintCell(HDC dc, int cell) const override {
        if (!IsButton(cell))
            return PaletteField::PaintCell(dc, cell);
        PaintText(dc, cell == kAutomatic ? L"Авто" : L"Другие цвета...", CellRect(cell), kRowText | DT_CENTER,
                  GetControlColours().text);
    }

    void OnCell(int cell) override {
        CHOOSECOLORW dialog{GetAncestor(m_window, GA_ROOT), Colour()};
        if (cell != kOthers)
            ChooseColour(ColourOfCell(cell).value_or(RGB(0, 0, 0)));
        else if (ChooseColorW(&dialog))
            ChooseColour(dialog.rgbResult);
    }

    void SetColour(COLORREF colour) override {
        PaletteField::SetColour(colour);
        const std::wstring name = ColourName(colour);
        const TOOLINFOW tool{.uFlags = TTF_IDISHWND | TTF_SUBCLASS,
                             .hwnd = m_window,
                             .uId = reinterpret_cast<UINT_PTR>(m_window),
                             .lpszText = name.c_str()};
        SendMessageW(m_hint.Handle(), TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
    }

    /// Without a text to type, Space serves like Enter.
    bool OnKey(WPARAM key) override {
        return PaletteField::OnKey(key != VK_SPACE ? key : IsDropped() ? VK_RETURN : VK_DOWN);
    }

    void Paint(HDC dc, const RECT& client) override {
        PaintEmptyField(dc);
        PaintSwatch(dc, {kSwatchInset, kSwatchInset, ButtonRect().left, client.bottom - kSwatchInset},
                    Mix(Colour(), Background(), IsEnabled() ? 0 : 60));
    }

    WindowObject m_hint;
};

} // namespace

WindowClass ColourSelectorClass() {
    return {WC_COLORSELECTOR, 0, ControlProcedure<ColourSelector>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
