#pragma once

// How the layer's own controls, dialogs and menus are drawn.

#include "platform/drawing/Text.h"

#include <initializer_list>
#include <string_view>

namespace Platform {

constexpr UINT kWrappedText = DT_WORDBREAK | DT_EDITCONTROL | DT_EXPANDTABS;
constexpr UINT kOneLineText = DT_SINGLELINE | DT_VCENTER | DT_HIDEPREFIX;

struct FinePoint {
    double x;
    double y;
};

/// Shared; never delete it.
HFONT MessageFont();

/// The size that DrawTextW gives the text in the message font.
SIZE MeasureText(std::wstring_view text, UINT format, int maximumWidth = 0);

/// In the selected font, without a background.
void PaintText(HDC dc, std::wstring_view text, RECT rect, UINT format, COLORREF colour);

/// `percent` of the way from one colour to the other.
COLORREF Mix(COLORREF from, COLORREF to, int percent);

// Antialiased shapes. Lines have round ends.
void FillRoundedRect(HDC dc, const RECT& rect, double radius, COLORREF colour);
void StrokeLines(HDC dc, POINT origin, std::initializer_list<FinePoint> points, double width, COLORREF colour);

} // namespace Platform
