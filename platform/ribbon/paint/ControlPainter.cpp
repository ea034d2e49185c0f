#include "platform/ribbon/paint/ControlPainter.h"

#include "platform/ribbon/CXTPCommandBar.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/ribbon/layout/Metrics.h"
#include "platform/ribbon/paint/Captions.h"
#include "platform/windows/controls/Look.h"

namespace Platform::Ribbon {
namespace {

constexpr int kShortcutGap = 32;
constexpr int kIconPitch = kSmallIcon + 6; ///< an icon or a mark, with the room before what follows
constexpr int kNarrowestLarge = 56;
constexpr int kWidestLargeLine = 72; ///< a longer caption is broken, if it can be
constexpr int kLargeIconTop = 7;
constexpr int kLargeCaptionTop = kLargeIconTop + kLargeIcon + 4;
constexpr int kLineHeight = 15;

} // namespace

ControlPainter::ControlPainter(const CXTPPaintManager& paint, HDC dc, const CXTPControl& control)
    : m_paint(paint), m_dc(dc), m_control(control), m_rect(control.GetRect()), m_image(ShownImage(control)),
      m_caption(ShowsCaption(control) ? Trimmed(control.GetCaption()) : std::wstring_view()) {}

SIZE ControlPainter::Measure() const {
    if (m_control.GetPlace() == ControlPlace::Menu)
        return MeasureMenuItem();
    return IsLarge(m_control) ? MeasureLarge() : MeasureInRow();
}

void ControlPainter::Draw() const {
    if (m_control.GetPlace() == ControlPlace::Menu)
        return DrawMenuItem();

    DrawFace();
    IsLarge(m_control) ? DrawLarge() : DrawInRow();
    DrawArrow();
    if (m_control.IsSelected() && !m_control.IsPoppedUp() && ShowsKeyboardCues(m_control))
        m_paint.DrawFocusRing(m_dc, m_rect);
}

// In a menu

SIZE ControlPainter::MeasureMenuItem() const {
    const std::wstring& shortcut = m_control.GetShortcutText();
    const int shortcutWidth = shortcut.empty() ? 0 : kShortcutGap + m_paint.MeasureLine(m_dc, shortcut);
    const int imageWidth = HasMark() && m_image ? kIconPitch : 0;
    return {kMenuSignWidth + imageWidth + TextWidth(m_caption) + shortcutWidth + kMenuArrowWidth, kMenuRowHeight};
}

void ControlPainter::DrawMenuItem() const {
    const BarColours& colours = m_paint.GetColours();
    if (m_control.IsSelected() || m_control.IsPoppedUp())
        FillRoundedRect(m_dc, m_rect, kCornerRadius, m_control.IsPressed() ? colours.pressed : colours.hover);
    if (m_control.IsSelected() && !m_control.IsPoppedUp() && ShowsKeyboardCues(m_control))
        m_paint.DrawFocusRing(m_dc, m_rect);

    RECT text{m_rect.left + kMenuSignWidth, m_rect.top, m_rect.right - kMenuArrowWidth, m_rect.bottom};
    DrawMenuSign({m_rect.left, m_rect.top, text.left, m_rect.bottom});
    if (HasMark() && m_image) {
        DrawImage({text.left + kSmallIcon / 2, CentreOf(text).y}, kSmallIcon);
        text.left += kIconPitch;
    }

    const std::wstring& shortcut = m_control.GetShortcutText();
    const int shortcutWidth = shortcut.empty() ? 0 : kGap + m_paint.MeasureLine(m_dc, shortcut);
    DrawCaption(m_caption, {text.left, text.top, text.right - shortcutWidth, text.bottom});
    m_paint.DrawLine(m_dc, shortcut, text, m_control.IsEnabled() ? colours.mutedText : colours.disabledText,
                     BarFont::Regular, DT_RIGHT | DT_NOPREFIX);
    DrawArrow();
}

void ControlPainter::DrawMenuSign(const RECT& column) const {
    const BarColours& colours = m_paint.GetColours();
    const POINT centre = CentreOf(column);
    if (HasMark())
        return DrawMark(column);

    const COLORREF markColour = m_control.IsEnabled() ? colours.accent : colours.disabledText;
    if (m_control.IsChecked() && m_image)
        PaintOutlined(m_dc, SquareAround(centre, kIconPitch), kCornerRadius, markColour, colours.checked);
    else if (m_control.IsChecked())
        PaintCheckMark(m_dc, centre, markColour);
    DrawImage(centre, kSmallIcon);
}

// Large

SIZE ControlPainter::MeasureLarge() const {
    const CaptionLines lines = LargeCaption();
    return {std::max(kNarrowestLarge, std::max(TextWidth(lines.first), TextWidth(lines.second)) + 2 * kGap),
            kStackHeight};
}

void ControlPainter::DrawLarge() const {
    const int top = m_rect.top;
    DrawImage({CentreOf(m_rect).x, top + kLargeIconTop + kLargeIcon / 2}, kLargeIcon);

    const CaptionLines lines = LargeCaption();
    RECT line{m_rect.left + 2, top + kLargeCaptionTop, m_rect.right - 2, top + kLargeCaptionTop + kLineHeight};
    DrawCaption(lines.first, line, DT_CENTER);
    OffsetRect(&line, 0, kLineHeight);
    DrawCaption(lines.second, line, DT_CENTER);
}

/// Broken at the blank that makes it narrowest. An arrow takes the second line.
ControlPainter::CaptionLines ControlPainter::LargeCaption() const {
    CaptionLines best{m_caption, {}};
    int leastWidth = TextWidth(m_caption);
    if (HasArrow() || leastWidth <= kWidestLargeLine)
        return best;

    for (std::size_t blank = m_caption.find(L' '); blank != m_caption.npos; blank = m_caption.find(L' ', blank + 1)) {
        const CaptionLines lines{m_caption.substr(0, blank), m_caption.substr(blank + 1)};
        if (const int width = std::max(TextWidth(lines.first), TextWidth(lines.second)); width < leastWidth) {
            best = lines;
            leastWidth = width;
        }
    }
    return best;
}

// In a row

SIZE ControlPainter::MeasureInRow() const {
    const int signs = (HasMark() ? 1 : 0) + (m_image ? 1 : 0);
    const int arrow = HasArrow() ? kArrowWidth : 0;
    if (m_caption.empty())
        return {std::max(signs * kRowHeight + arrow, kRowHeight), kRowHeight};

    const int end = m_control.GetKind() == ControlKind::Popup ? kSmallGap / 2 : kGap;
    const int begin = signs > 0 ? kSmallGap + signs * kIconPitch : kGap;
    return {begin + TextWidth(m_caption) + end + arrow, kRowHeight};
}

void ControlPainter::DrawInRow() const {
    RECT rest = m_rect;
    rest.right -= HasArrow() ? kArrowWidth : 0;
    if (m_caption.empty() && !HasMark())
        return DrawImage(CentreOf(rest), kSmallIcon);

    rest.left += HasMark() || m_image ? kSmallGap : kGap;
    if (HasMark()) {
        DrawMark({rest.left, rest.top, rest.left + kSmallIcon, rest.bottom});
        rest.left += kIconPitch;
    }
    if (m_image) {
        DrawImage({rest.left + kSmallIcon / 2, CentreOf(rest).y}, kSmallIcon);
        rest.left += kIconPitch;
    }
    DrawCaption(m_caption, rest);
}

// Pieces

void ControlPainter::DrawFace() const {
    if (m_control.GetKind() == ControlKind::Label)
        return;

    const UINT state = FaceState();
    const bool isSplit = HasArrow() && m_control.GetKind() != ControlKind::Popup;
    if (!isSplit || !(state & kFaceHighlighted))
        return m_paint.DrawButtonFace(m_dc, m_rect, state);

    const RECT arrow = m_paint.GetArrowRect(m_control);
    const bool below = IsLarge(m_control);
    const RECT button{m_rect.left, m_rect.top, below ? m_rect.right : arrow.left - 1,
                      below ? arrow.top - 1 : m_rect.bottom};
    m_paint.DrawButtonFace(m_dc, button, m_control.IsPoppedUp() ? state & ~kFacePressed : state);
    m_paint.DrawButtonFace(m_dc, arrow, m_control.IsPoppedUp() ? state : state & ~kFacePressed);
}

void ControlPainter::DrawMark(const RECT& rect) const {
    if (m_control.GetKind() == ControlKind::RadioButton)
        m_paint.DrawRadioButton(m_dc, rect, m_control.IsChecked(), FaceState());
    else
        m_paint.DrawCheckBox(m_dc, rect, m_control.GetCheckState(), FaceState());
}

void ControlPainter::DrawImage(POINT centre, int side) const {
    if (m_image)
        m_image->Draw(m_dc, SquareAround(centre, side), m_control.IsEnabled());
}

void ControlPainter::DrawCaption(std::wstring_view text, const RECT& rect, UINT format) const {
    const BarColours& colours = m_paint.GetColours();
    const bool isHeading = m_control.GetKind() == ControlKind::Label && m_control.GetPlace() == ControlPlace::Menu;
    const COLORREF colour = !m_control.IsEnabled() ? colours.disabledText
                            : isHeading            ? colours.mutedText
                                                   : colours.text;
    m_paint.DrawLine(m_dc, text, rect, colour, BarFont::Regular, format | PrefixFormat(m_control));
}

void ControlPainter::DrawArrow() const {
    if (!HasArrow())
        return;
    const BarColours& colours = m_paint.GetColours();
    PaintChevron(m_dc, CentreOf(m_paint.GetArrowRect(m_control)),
                 m_control.GetPlace() == ControlPlace::Menu ? Direction::Right : Direction::Down,
                 m_control.IsEnabled() ? colours.sign : colours.disabledText);
}

bool ControlPainter::HasMark() const {
    return m_control.GetKind() == ControlKind::CheckBox || m_control.GetKind() == ControlKind::RadioButton;
}

bool ControlPainter::HasArrow() const {
    return m_control.GetCommandBar() != nullptr;
}

UINT ControlPainter::FaceState() const {
    const bool down = m_control.IsPressed() || m_control.IsPoppedUp();
    const UINT checked = m_control.IsChecked() && !HasMark() ? kFaceChecked : 0;
    if (!m_control.IsEnabled())
        return checked;
    return kFaceEnabled | checked | (down ? kFacePressed : 0) | (down || m_control.IsHot() ? kFaceHighlighted : 0);
}

int ControlPainter::TextWidth(std::wstring_view text) const {
    return m_paint.MeasureLine(m_dc, text, BarFont::Regular, DT_HIDEPREFIX);
}

} // namespace Platform::Ribbon
