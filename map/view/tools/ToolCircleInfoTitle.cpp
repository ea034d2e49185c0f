#include "map/view/tools/ToolCircleInfoTitle.h"

#include "map/engine/device/JQRaster.h"
#include "map/engine/device/JQResourceManager.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/ToolCircleGraphic.h"
#include "map/view/tools/ToolResources.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/Windows.h"

namespace jqMap {
namespace {

// The band that the map window's panels leave free.
constexpr int kBandLeft = 72;
constexpr int kBandRight = 147;
constexpr int kBandTop = 10;

std::wstring Page(const std::wstring& bodyStyle, const std::wstring& body) {
    return L"<html><head><style>"
           L"html {background-color: transparent; background-image: url(pageback);"
           L" background-position: 8px 8px 8px 8px; background-repeat: expand; overflow: hidden;}"
           L"body {font-family: arial, sans-serif; font-size: 9pt; border: none;"
           L" padding: 2px 5px 2px 5px; margin: 0; " +
           bodyStyle +
           L"}"
           L"a {color: #0000ff;} img {vertical-align: middle; margin: 2px 3px 2px 0;}"
           L"</style></head><body>" +
           body + L"</body></html>";
}

/// From the widest to the narrowest, which also serves a band that none of them fits.
std::array<std::wstring, 3> PageVariants() {
    const std::wstring link = L"<a href=\"doClear\"><img src=\"clean\">Очистить</a>";
    const auto line = [&](const std::wstring& caption) {
        return L"&nbsp;<b>" + caption + L"</b>&nbsp; " + link + L"&nbsp;";
    };
    return {
        Page(L"width: max-intrinsic;", line(L"Поиск будет производиться в заданном радиусе")),
        Page(L"width: max-intrinsic;", line(L"Поиск в радиусе")),
        Page(L"", L"<table><tr><td><b>Поиск&nbsp;в&nbsp;радиусе</b></td></tr><tr><td>" + link + L"</td></tr></table>")};
}

} // namespace

void ToolCircleInfoTitleHandler::OnLink(const std::wstring&) {
    m_circle.Clear();
}

ToolCircleInfoTitle::ToolCircleInfoTitle(IJQMapView& view, ToolCircleGraphic& circle)
    : m_view(view), m_circle(circle), m_handler(circle) {
    const auto images = std::make_shared<ImageMap>();
    images->Add(L"clean", view.GetResourceManager().GetRaster(kPictureClear));
    images->Add(L"pageback", view.GetResourceManager().GetRaster(kPictureTitleFrame));
    const auto variants = PageVariants();
    for (std::size_t index = 0; index < kVariants; ++index) {
        m_pages[index].SetEventHandler(&m_handler);
        m_pages[index].SetImages(images);
        m_pages[index].SetContent(variants[index]);
    }
}

void ToolCircleInfoTitle::Measure() {
    const int band = Width(DeviceRectOf(*TransformOf(m_view))) - kBandLeft - kBandRight;
    for (m_variant = 0;; ++m_variant) {
        if (m_sizes[m_variant].cx == 0)
            m_sizes[m_variant] = m_pages[m_variant].ContentSize();
        if (m_sizes[m_variant].cx <= band || m_variant + 1 == kVariants)
            break;
    }
    const SIZE size = m_sizes[m_variant];
    const int left = kBandLeft + (band - size.cx) / 2;
    m_rect = {left, kBandTop, left + size.cx, kBandTop + size.cy};
}

RECT ToolCircleInfoTitle::GetBounds() {
    if (!m_circle.IsEditable() || !TransformOf(m_view))
        return {};
    if (std::exchange(m_needsMeasuring, false))
        Measure();
    return m_rect;
}

void ToolCircleInfoTitle::Draw(IJQDevice& device) {
    const RECT rect = GetBounds();
    if (const HDC dc = DeviceContextOf(device); dc && !IsRectEmpty(&rect))
        m_pages[m_variant].Paint(dc, rect.left, rect.top, Width(rect), Height(rect));
}

bool ToolCircleInfoTitle::ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const RECT rect = GetBounds();
    if (message == WM_GETPARTS) {
        if (!IsRectEmpty(&rect))
            m_pages[m_variant].AddParts(PartsOf(lParam), {rect.left, rect.top});
        return false;
    }

    POINT point = message == WM_SETCURSOR ? PointerIn(m_view) : PointFromLParam(lParam);
    if (IsWheelOrSwipe(message)) {
        ScreenToClient(m_view.GetWindow(), &point);
        lParam = MAKELPARAM(point.x, point.y);
    }
    if (message == WM_MOUSEMOVE && !(wParam & MK_LBUTTON))
        CancelPress();
    if (!PtInRect(&rect, point))
        return false;
    if (message == WM_LBUTTONDOWN || message == WM_LBUTTONUP)
        m_pressedPage = message == WM_LBUTTONDOWN ? &m_pages[m_variant] : nullptr;
    return m_pages[m_variant].HandleMouseMessage(rect, message, wParam, lParam);
}

/// A page that has not seen the release would go on repeating the press.
void ToolCircleInfoTitle::CancelPress() {
    if (ElementHTMLite* page = std::exchange(m_pressedPage, nullptr))
        page->HandleMouseMessage({}, WM_LBUTTONUP, 0, MAKELPARAM(-1, -1));
}

} // namespace jqMap
