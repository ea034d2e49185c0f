#pragma once

#include "platform/drawing/Text.h"
#include "platform/ribbon/CXTPControl.h"

#include <array>

struct BarColours {
    COLORREF surface; ///< menus, fields, tooltips, the current tab and its groups
    COLORREF bar;     ///< the tab row and tool bars
    COLORREF line;
    COLORREF border;
    COLORREF text;
    COLORREF mutedText;
    COLORREF disabledText;
    COLORREF sign; ///< arrows
    COLORREF accent;
    COLORREF pressedAccent;
    COLORREF hover;
    COLORREF pressed;
    COLORREF checked; ///< also a highlighted group

    /// Made of the system's colours.
    static BarColours OfSystem();
};

enum class BarFont { Regular, Bold, Small };

// The state bits of a button's face.
constexpr UINT kFaceEnabled = 1;
constexpr UINT kFaceChecked = 2;
constexpr UINT kFacePressed = 4;
constexpr UINT kFaceHighlighted = 8;

/// Measures and draws all parts of the bars. It starts with the system's colours and message font; a derived class sets
/// its own before any bar is shown.
class CXTPPaintManager {
public:
    CXTPPaintManager();
    virtual ~CXTPPaintManager();
    CXTPPaintManager(const CXTPPaintManager&) = delete;
    CXTPPaintManager& operator=(const CXTPPaintManager&) = delete;

    const BarColours& GetColours() const { return m_colours; }
    void SetColours(const BarColours& colours) { m_colours = colours; }

    /// The fonts are the paint manager's. Bold and Small, which is a pixel lower, are made from the regular one.
    HFONT GetFont(BarFont font = BarFont::Regular) const { return m_fonts[static_cast<int>(font)]; }
    void SetFont(const LOGFONTW& regular);

    // Parts that the program's own controls use too.

    /// The rounded tint behind a button; nothing for a button at rest.
    void DrawButtonFace(HDC dc, const RECT& rect, UINT state) const;
    void DrawFocusRing(HDC dc, const RECT& rect) const;

    /// As the standard controls draw them, in the middle of the rectangle. kFaceEnabled and kFaceHighlighted count.
    void DrawCheckBox(HDC dc, const RECT& rect, CheckState check, UINT state) const;
    void DrawRadioButton(HDC dc, const RECT& rect, bool checked, UINT state) const;

    /// Fills the rectangle of a field and draws its rounded border: in the accent colour while it has the focus.
    virtual void DrawFieldFrame(HDC dc, const CXTPControl& field) const;

    /// Fills the client area of a popup window and draws its border.
    void DrawPopupFrame(HDC dc, const RECT& client) const;

    /// One line in the middle of the rectangle's height, ending in "…" when it is too long.
    void DrawLine(HDC dc, std::wstring_view text, const RECT& rect, COLORREF colour, BarFont font = BarFont::Regular,
                  UINT format = DT_NOPREFIX) const;
    int MeasureLine(HDC dc, std::wstring_view text, BarFont font = BarFont::Regular, UINT format = DT_NOPREFIX) const;

    // What the bars call.

    /// A button, popup, label, check box or radio button, as its place and style say.
    virtual SIZE MeasureControl(HDC dc, const CXTPControl& control) const;
    virtual void DrawControl(HDC dc, const CXTPControl& control) const;

    /// The part of a control's rectangle that holds the arrow of its drop-down.
    RECT GetArrowRect(const CXTPControl& control) const;
    void DrawComboBoxArrow(HDC dc, const CXTPControl& comboBox) const;

    /// The application button, or the header of a tab, which is checked while it is the current one.
    SIZE MeasureTab(HDC dc, const CXTPControl& header) const;
    void DrawTab(HDC dc, const CXTPControl& header) const;

    void DrawRibbonBackground(HDC dc, const RECT& client) const;
    void DrawGroupBackground(HDC dc, const RECT& rect, bool highlighted) const;
    void DrawToolBarBackground(HDC dc, const RECT& client) const;

    /// The line before a control that has one.
    void DrawSeparator(HDC dc, const CXTPControl& control) const;

    void DrawMenuScrollSigns(HDC dc, const RECT& client, bool moreAbove, bool moreBelow) const;

    SIZE MeasureToolTip(const ToolTip& tip) const;
    void DrawToolTip(HDC dc, const RECT& client, const ToolTip& tip) const;

private:
    BarColours m_colours;
    std::array<HFONT, 3> m_fonts{};
};
