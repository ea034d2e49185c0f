#include "platform/windows/ColourPicker.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/controls/pickers/PaletteField.h"
#include "platform/windows/controls/pickers/Swatch.h"

namespace Platform {
namespace {

constexpr int kSwatchSize = 14;
constexpr int kSwatchGap = 6;

/// A column for each hue, from pale to dark.
constexpr COLORREF kHues[] = {RGB(128, 128, 128), RGB(255, 0, 0),   RGB(255, 128, 0), RGB(255, 215, 0),
                              RGB(0, 176, 0),     RGB(0, 176, 176), RGB(0, 128, 255), RGB(0, 0, 255),
                              RGB(128, 0, 255),   RGB(255, 0, 160)};
constexpr int kColumns = std::size(kHues);
constexpr int kRows = 5;

class ColourPicker final : public PaletteField {
public:
    using PaletteField::PaletteField;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_CREATE) {
            CreatePopup();
            CreateEditor(kSwatchSize + kSwatchGap);
            SetColour(Colour());
        }
        return PaletteField::OnMessage(message, wParam, lParam);
    }

private:
    int CellCount() const override { return kColumns * kRows; }
    int CellsInRow() const override { return kColumns; }

    RECT CellRect(int cell) const override {
        const POINT corner{kPadding + cell % kColumns * kCellSize, kPadding + cell / kColumns * kCellSize};
        return {corner.x, corner.y, corner.x + kCellSize, corner.y + kCellSize};
    }

    /// The greys reach from white to black.
    std::optional<COLORREF> ColourOfCell(int cell) const override {
        const int steps = cell / kColumns - kRows / 2;
        const int percentPerStep = cell % kColumns == 0 ? 50 : 30;
        return Mix(kHues[cell % kColumns], steps < 0 ? RGB(255, 255, 255) : RGB(0, 0, 0),
                   std::abs(steps) * percentPerStep);
    }

    void OnCell(int cell) override { ChooseColour(*ColourOfCell(cell)); }

    void SetColour(COLORREF colour) override {
        PaletteField::SetColour(colour);
        SetEditorText(ColourName(colour));
    }

    void OnEdited() override {
        const std::optional<COLORREF> colour = ColourNamed(GetWindowTextW(EditorWindow()));
        if (!colour || colour == Colour())
            return;
        PaletteField::SetColour(*colour);
        SendCommand(CPN_SELENDOK);
    }

    void OnFocusChanged(bool focused) override {
        if (!focused)
            SetColour(Colour());
    }

    void Paint(HDC dc, const RECT& client) override {
        PaintEmptyField(dc);
        const POINT corner{ContentRect().left, (client.bottom - kSwatchSize) / 2};
        PaintSwatch(dc, {corner.x, corner.y, corner.x + kSwatchSize, corner.y + kSwatchSize},
                    Mix(Colour(), Background(), IsEnabled() ? 0 : 60));
    }
};

} // namespace

WindowClass ColourPickerClass() {
    return {WC_COLORPICKER, 0, ControlProcedure<ColourPicker>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
