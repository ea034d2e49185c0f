#include "ui/html/MessageBoxFont.h"

#include "platform/windows/Desktop.h"

#include <cstdlib>
#include <sstream>

namespace {

std::wstring SystemColour(int index) {
    const COLORREF colour = GetSysColor(index);
    std::wostringstream text;
    text << L"rgb(" << +GetRValue(colour) << L',' << +GetGValue(colour) << L',' << +GetBValue(colour) << L')';
    return text.str();
}

} // namespace

PageFont GetMessageBoxFont() {
    NONCLIENTMETRICSW metrics{};
    if (!SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0))
        return {L"Tahoma", 11};
    return {metrics.lfMessageFont.lfFaceName, std::abs(metrics.lfMessageFont.lfHeight)};
}

std::wstring SystemLookStyle() {
    const PageFont font = GetMessageBoxFont();
    return L"<style>html {font-family: " + font.face + L"; font-size: " + std::to_wstring(font.pixels) +
           L"px; color: " + SystemColour(COLOR_WINDOWTEXT) + L"} a[href] {color: " + SystemColour(COLOR_HOTLIGHT) +
           L"} a:focus {background-color: " + SystemColour(COLOR_HIGHLIGHT) + L"}</style>";
}
