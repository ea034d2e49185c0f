#include "platform/windows/ColourDialog.h"

#include "platform/drawing/Drawing.h"
#include "platform/windows/Controls.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/UpDown.h"
#include "platform/windows/WindowObject.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/controls/pickers/Swatch.h"
#include "platform/windows/tree/Placement.h"

#include <cmath>

using namespace Platform;

namespace {

constexpr SIZE kFieldSize{200, 170};
constexpr int kBarWidth = 18;
constexpr int kMargin = 12;
constexpr int kMarkerSize = 10;

enum Id { kRed = 10, kGreen, kBlue, kName, kPreview };
constexpr int kArrows = 10; ///< Added to a number's id.

/// Each from 0 to 1. Unlike the three primaries, they keep the hue of a colour that turns grey.
struct Shade {
    double hue;
    double saturation;
    double lightness;
};

COLORREF ColourOf(Shade shade) {
    const auto part = [&](double offset) {
        const double place = std::fmod(offset + shade.hue * 12, 12);
        const double reach = shade.saturation * std::min(shade.lightness, 1 - shade.lightness);
        const double value = shade.lightness - reach * std::max(-1.0, std::min({place - 3, 9 - place, 1.0}));
        return static_cast<BYTE>(std::lround(value * 255));
    };
    return RGB(part(0), part(8), part(4));
}

/// A grey keeps the hue of `before`.
Shade ShadeOf(COLORREF colour, Shade before) {
    const double red = GetRValue(colour) / 255.0;
    const double green = GetGValue(colour) / 255.0;
    const double blue = GetBValue(colour) / 255.0;
    const double highest = std::max({red, green, blue});
    const double lowest = std::min({red, green, blue});
    const double range = highest - lowest;
    const double lightness = (highest + lowest) / 2;
    if (range == 0)
        return {before.hue, 0, lightness};
    const double sector = highest == red     ? (green - blue) / range + 6
                          : highest == green ? (blue - red) / range + 2
                                             : (red - green) / range + 4;
    return {std::fmod(sector, 6) / 6, range / (1 - std::abs(2 * lightness - 1)), lightness};
}

struct Place {
    double x;
    double y;
};

/// An area of colours, of which the user picks one by dragging a marker. Places run from 0 to 1 each way.
class ColourArea final : public WindowObject {
public:
    std::function<COLORREF(Place)> colourAt;
    std::function<Place()> marker;
    std::function<void(Place)> pick;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_PAINT: Paint(); return 0;
        case WM_LBUTTONDOWN: SetCapture(Handle()); [[fallthrough]];
        case WM_MOUSEMOVE:
            if (GetCapture() == Handle())
                Pick(PointFromLParam(lParam));
            break;
        case WM_LBUTTONUP: ReleaseCapture(); break;
        }
        return WindowObject::OnMessage(message, wParam, lParam);
    }

    SIZE Size() const {
        RECT client;
        GetClientRect(Handle(), &client);
        return {client.right, client.bottom};
    }

    void Pick(POINT point) const {
        const SIZE size = Size();
        pick({std::clamp(point.x / (size.cx - 1.0), 0.0, 1.0), std::clamp(point.y / (size.cy - 1.0), 0.0, 1.0)});
    }

    void Paint() const {
        const SIZE size = Size();
        std::vector<DWORD> pixels;
        for (int y = 0; y < size.cy; ++y)
            for (int x = 0; x < size.cx; ++x) {
                const COLORREF colour = colourAt({x / (size.cx - 1.0), y / (size.cy - 1.0)});
                pixels.push_back(GetRValue(colour) << 16 | GetGValue(colour) << 8 | GetBValue(colour));
            }
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(Handle(), &paint);
        const HDC source = CreateCompatibleDC(dc);
        const HBITMAP bitmap = CreateBitmap(size.cx, size.cy, 1, 32, pixels.data());
        SelectObject(source, bitmap);
        BitBlt(dc, 0, 0, size.cx, size.cy, source, 0, 0, SRCCOPY);
        DeleteDC(source);
        DeleteObject(bitmap);

        const Place place = marker();
        const POINT centre{static_cast<LONG>(std::lround(place.x * (size.cx - 1))),
                           static_cast<LONG>(std::lround(place.y * (size.cy - 1)))};
        StrokeRoundedRect(dc, SquareAround(centre, kMarkerSize), kMarkerSize / 2.0, RGB(0, 0, 0));
        StrokeRoundedRect(dc, SquareAround(centre, kMarkerSize - 2), kMarkerSize / 2.0 - 1, RGB(255, 255, 255));
        EndPaint(Handle(), &paint);
    }
};

class ColourDialog {
public:
    bool Run(CHOOSECOLORW& request) {
        m_shade = ShadeOf(m_colour = request.rgbResult, {});
        if (DialogBoxIndirectW(Layout(), request.hwndOwner, std::bind_front(&ColourDialog::OnMessage, this)) != IDOK)
            return false;
        request.rgbResult = m_colour;
        return true;
    }

private:
    static DialogTemplate Layout() {
        const int left = kMargin + kFieldSize.cx + kMargin + kBarWidth + kMargin + 4;
        DialogTemplate layout{.caption = L"Цвет", .width = left + 148 + kMargin, .height = 232, .inPixels = true};
        const auto add = [&](const wchar_t* kind, const wchar_t* text, int id, DWORD style, const RECT& rect) {
            layout.items.push_back({kind, text, id, style, rect.left, rect.top, Width(rect), Height(rect)});
        };
        int top = kMargin;
        for (const auto& [id, text] : {std::pair{kRed, L"&Красный:"}, {kGreen, L"&Зелёный:"}, {kBlue, L"&Синий:"}}) {
            add(WC_STATIC, text, -1, SS_CENTERIMAGE, {left, top, left + 66, top + kFieldHeight});
            add(WC_EDIT, L"", id, WS_BORDER | WS_TABSTOP | ES_NUMBER, {left + 70, top, left + 148, top + kFieldHeight});
            add(UPDOWN_CLASS, L"", id + kArrows, UDS_AUTOBUDDY | UDS_ALIGNRIGHT, {});
            top += kFieldHeight + 8;
        }
        add(WC_STATIC, L"К&од:", -1, SS_CENTERIMAGE, {left, top, left + 66, top + kFieldHeight});
        add(WC_EDIT, L"", kName, WS_BORDER | WS_TABSTOP, {left + 70, top, left + 148, top + kFieldHeight});
        top += kFieldHeight + 8;
        add(WC_STATIC, L"", kPreview, SS_OWNERDRAW, {left, top, left + 148, kMargin + kFieldSize.cy});
        const int buttons = layout.height - kMargin - kFieldHeight;
        const int right = layout.width - kMargin;
        add(WC_BUTTON, L"ОК", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON,
            {right - 184, buttons, right - 96, buttons + kFieldHeight});
        add(WC_BUTTON, L"Отмена", IDCANCEL, WS_TABSTOP, {right - 88, buttons, right, buttons + kFieldHeight});
        return layout;
    }

    INT_PTR OnMessage(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
        switch (message) {
        case WM_INITDIALOG: OnOpen(dialog); return TRUE;
        case WM_DRAWITEM: {
            const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
            FillRect(item.hDC, &item.rcItem, GetSysColorBrush(COLOR_BTNFACE));
            PaintSwatch(item.hDC, item.rcItem, m_colour);
            return TRUE;
        }
        case WM_COMMAND:
            if (HIWORD(wParam) == EN_CHANGE && LOWORD(wParam) != IDOK && LOWORD(wParam) != IDCANCEL)
                OnTyped(LOWORD(wParam));
            else if (LOWORD(wParam) == IDOK || LOWORD(wParam) == IDCANCEL)
                EndDialog(dialog, LOWORD(wParam));
            return TRUE;
        default: return FALSE;
        }
    }

    void OnOpen(HWND dialog) {
        m_dialog = dialog;
        for (const int id : {kRed, kGreen, kBlue})
            SendDlgItemMessageW(dialog, id + kArrows, UDM_SETRANGE32, 0, 255);
        m_hues.colourAt = [](Place place) { return ColourOf({place.x, 1 - place.y, 0.5}); };
        m_hues.marker = [this] { return Place{m_shade.hue, 1 - m_shade.saturation}; };
        m_hues.pick = [this](Place place) { Pick({place.x, 1 - place.y, m_shade.lightness}); };
        m_bar.colourAt = [this](Place place) { return ColourOf({m_shade.hue, m_shade.saturation, 1 - place.y}); };
        m_bar.marker = [this] { return Place{0.5, 1 - m_shade.lightness}; };
        m_bar.pick = [this](Place place) { Pick({m_shade.hue, m_shade.saturation, 1 - place.y}); };
        const RECT hues = MakeRect({kMargin, kMargin}, kFieldSize);
        const RECT bar{hues.right + kMargin, hues.top, hues.right + kMargin + kBarWidth, hues.bottom};
        m_hues.Create({.style = WS_CHILD | WS_VISIBLE, .rect = hues, .parent = dialog});
        m_bar.Create({.style = WS_CHILD | WS_VISIBLE, .rect = bar, .parent = dialog});
        TellFields(0);
    }

    void Pick(const Shade& shade) {
        m_shade = shade;
        m_colour = ColourOf(shade);
        TellFields(0);
    }

    /// The field that the user types in is left alone.
    void TellFields(int typedIn) {
        m_telling = true;
        const std::pair<int, std::wstring> texts[] = {{kRed, std::to_wstring(GetRValue(m_colour))},
                                                      {kGreen, std::to_wstring(GetGValue(m_colour))},
                                                      {kBlue, std::to_wstring(GetBValue(m_colour))},
                                                      {kName, ColourName(m_colour)}};
        for (const auto& [id, text] : texts)
            if (id != typedIn)
                SetDlgItemTextW(m_dialog, id, text.c_str());
        m_telling = false;
        RedrawWindow(m_dialog, nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    }

    void OnTyped(int id) {
        if (m_telling)
            return;
        const auto number = [&](int field) {
            return static_cast<BYTE>(SendDlgItemMessageW(m_dialog, field + kArrows, UDM_GETPOS32, 0, 0));
        };
        m_colour = id == kName ? ColourNamed(GetDlgItemTextW(m_dialog, kName)).value_or(m_colour)
                               : RGB(number(kRed), number(kGreen), number(kBlue));
        m_shade = ShadeOf(m_colour, m_shade);
        TellFields(id);
    }

    HWND m_dialog = nullptr;
    COLORREF m_colour = 0;
    Shade m_shade{};
    bool m_telling = false;
    ColourArea m_hues; ///< Across, with the greys at the bottom.
    ColourArea m_bar;  ///< From white to black.
};

} // namespace

BOOL ChooseColorW(CHOOSECOLORW* dialog) {
    return ColourDialog().Run(*dialog);
}
