#pragma once

#include "platform/windows/ColourPicker.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/controls/pickers/DropField.h"

namespace Platform {

/// A field that shows a colour and drops down a palette of cells, which are chosen by mouse or by arrows and Enter.
class PaletteField : public DropField {
public:
    static constexpr int kCellSize = 22;
    static constexpr int kPadding = 4;

    using DropField::DropField;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    virtual int CellCount() const = 0;
    virtual int CellsInRow() const = 0;
    virtual RECT CellRect(int cell) const = 0;

    /// Where an arrow leads, for which `step` is 1 or CellsInRow(), or one of these negative.
    virtual int CellBeside(int cell, int step) const { return cell + step; }

    /// Nothing for a cell that is a button.
    virtual std::optional<COLORREF> ColourOfCell(int cell) const = 0;
    virtual void PaintCell(HDC dc, int cell) const;

    /// The user has chosen it, and the palette is closed.
    virtual void OnCell(int cell) = 0;

    COLORREF Colour() const { return m_colour; }
    virtual void SetColour(COLORREF colour) { Show(m_colour, colour); }

    /// Reports it if it is another one.
    void ChooseColour(COLORREF colour);

    void Drop() override;
    bool OnKey(WPARAM key) override;

private:
    std::optional<LRESULT> OnPopupMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    std::optional<int> CellAt(POINT point) const;
    void PointAt(std::optional<int> cell);
    void Choose(int cell);
    void AddParts(WindowParts& parts) const;
    void PaintPalette() const;

    COLORREF m_colour = RGB(0, 0, 0);
    std::optional<int> m_cell; ///< Of the palette, that Enter would choose.
};

} // namespace Platform
