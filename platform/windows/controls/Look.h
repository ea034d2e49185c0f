#pragma once

// How the layer's own controls, dialogs and menus are drawn.

#include "platform/drawing/Icons.h"
#include "platform/drawing/Text.h"
#include "platform/windows/Skin.h"

#include <initializer_list>
#include <string_view>

using cairo_t = struct _cairo;

namespace Platform {

constexpr UINT kWrappedText = DT_WORDBREAK | DT_EDITCONTROL | DT_EXPANDTABS;
constexpr UINT kOneLineText = DT_SINGLELINE | DT_VCENTER | DT_HIDEPREFIX;

/// For texts that users or data give, in which "&" is a letter.
constexpr UINT kRowText = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;

constexpr int kFieldHeight = 24;
constexpr double kControlRadius = 4;

/// A line of one pixel, and room for its curve at the corners.
constexpr int kRoundedBorderWidth = 2;

/// Of a check box or radio button; its focus ring lies around that.
constexpr int kMarkSize = 14;
constexpr int kFocusRingWidth = 2;

struct Mood {
    bool enabled = true;
    bool hot = false;
    bool pressed = false;
    bool focused = false;
};

enum class Direction { Left, Up, Right, Down };

struct FinePoint {
    double x;
    double y;
};

// Shared; never delete them.
HFONT MessageFont();
HFONT BoldVariant(HFONT font);
HBRUSH SharedBrush(COLORREF colour);

POINT CentreOf(const RECT& rect);
RECT SquareAround(POINT centre, int side);
RECT Inset(RECT rect, int by);

/// The size that DrawTextW gives the text; without a font, in the message font.
SIZE MeasureText(std::wstring_view text, UINT format, int maximumWidth = 0, HFONT font = nullptr);

/// In the selected font, without a background.
void PaintText(HDC dc, std::wstring_view text, RECT rect, UINT format, COLORREF colour);

/// `percent` of the way from one colour to the other.
COLORREF Mix(COLORREF from, COLORREF to, int percent);

/// Behind selected letters, which are too narrow for the colour of a selected row.
COLORREF TextSelectionColour();

/// Adds the outline to the path, as much further in as `inset` says.
void TraceRoundedRect(cairo_t* cairo, const RECT& rect, double radius, double inset = 0);

// Antialiased shapes. Lines have round ends.
void FillRoundedRect(HDC dc, const RECT& rect, double radius, COLORREF colour);
void StrokeRoundedRect(HDC dc, const RECT& rect, double radius, COLORREF colour);
void StrokeLines(HDC dc, POINT origin, std::initializer_list<FinePoint> points, double width, COLORREF colour);

/// Around what has no ground of its own; the rectangle is the ring's outer edge.
void StrokeFocusRing(HDC dc, const RECT& rect, double radius = kControlRadius);

/// A rounded rectangle with a border of one pixel.
void PaintOutlined(HDC dc, const RECT& rect, double radius, COLORREF border, COLORREF fill);

// The pieces of controls, in the present colours.
void PaintField(HDC dc, const RECT& rect, Mood mood, COLORREF fill);
void PaintPopupFrame(HDC dc, const RECT& rect);
void PaintButtonFace(HDC dc, const RECT& rect, Mood mood, bool accented = false);
void PaintChevron(HDC dc, POINT centre, Direction direction, COLORREF colour);
void PaintCheckMark(HDC dc, POINT centre, COLORREF colour);
void PaintRadioButton(HDC dc, POINT centre, bool checked, Mood mood);

/// `check` is one of Controls.h's BST_ values.
void PaintCheckBox(HDC dc, POINT centre, UINT check, Mood mood);

/// At its own size; pale when disabled.
void PaintIcon(HDC dc, POINT centre, HICON icon, bool enabled);
SIZE IconSize(HICON icon);

} // namespace Platform
