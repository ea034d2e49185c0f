#include "api/controls/html/ActiveXHTMLViewControl.h"

#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/drawing/OffscreenDC.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Conversion.h"
#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "ui/frame/tooltips/TooltipInfoFiller.h"
#include "ui/html/view/HtmlAttribFinder.h"

#include <utility>

using namespace VeskCore;
using namespace VeskUtil;

namespace {

bool IsEmpty(BSTR text) {
    return !text || text[0] == 0;
}

std::wstring TextOf(BSTR text) {
    return std::wstring(BstrView(text));
}

} // namespace

ActiveXHTMLViewControl::ActiveXHTMLViewControl(std::shared_ptr<VeskActionContainer> view) : m_view(std::move(view)) {
    m_element.SetEventHandler(this);
}

HRESULT ActiveXHTMLViewControl::put_Content(BSTR html) {
    return ApiCall([&] { m_element.SetContent(TextOf(html)); });
}

HRESULT ActiveXHTMLViewControl::get_Content(BSTR* html) {
    return ApiResult(html, [&] { return m_element.GetContent(); });
}

HRESULT ActiveXHTMLViewControl::putref_Images(IRasterSet* images) {
    return ApiCall([&] {
        auto map = ReadImageMap(images);
        RequireArgument(map);
        m_element.SetImages(std::move(map));
        m_images.SetRasterSet(images);

        // The page may have been laid out with the earlier pictures.
        m_element.GetRootElement().Update(kHtmlMeasureDeep);
        OnInvalidate(ClientRectOf(Handle()));
    });
}

HRESULT ActiveXHTMLViewControl::get_Images(IRasterSet** images) {
    return ApiResult(images, [&] { return m_images.GetRasterSet(); });
}

HRESULT ActiveXHTMLViewControl::SetAttribute(BSTR id, BSTR name, BSTR value) {
    return Write(&ElementHTMLite::SetAttribute, id, name, value);
}

HRESULT ActiveXHTMLViewControl::GetAttribute(BSTR id, BSTR name, BSTR* value) {
    return Read(&ElementHTMLite::GetAttribute, id, name, value);
}

HRESULT ActiveXHTMLViewControl::SetStyleAttribute(BSTR id, BSTR name, BSTR value) {
    return Write(&ElementHTMLite::SetStyleAttribute, id, name, value);
}

HRESULT ActiveXHTMLViewControl::GetStyleAttribute(BSTR id, BSTR name, BSTR* value) {
    return Read(&ElementHTMLite::GetStyleAttribute, id, name, value);
}

HRESULT ActiveXHTMLViewControl::Write(Setter setter, BSTR id, BSTR name, BSTR value) {
    return ApiCall([&] {
        RequireArgument(!IsEmpty(id) && !IsEmpty(name) && value);
        return (m_element.*setter)(TextOf(id), WideToAnsi(TextOf(name)), TextOf(value)) ? S_OK : S_FALSE;
    });
}

HRESULT ActiveXHTMLViewControl::Read(Getter getter, BSTR id, BSTR name, BSTR* value) const {
    if (IsEmpty(id) || IsEmpty(name))
        return E_INVALIDARG;
    return ApiResult(value, [&] {
        std::wstring text;
        return (m_element.*getter)(TextOf(id), WideToAnsi(TextOf(name)), text) ? std::optional(text) : std::nullopt;
    });
}

HRESULT ActiveXHTMLViewControl::get_ContentSize(IDevSize** size) {
    return ApiResult(size, [&] { return MakeDevSize(m_element.ContentSize()); });
}

HRESULT ActiveXHTMLViewControl::EnsureVisible(BSTR id) {
    return ApiCall([&] {
        RequireArgument(!IsEmpty(id));
        m_element.EnsureVisible(TextOf(id));
    });
}

HRESULT ActiveXHTMLViewControl::ModifyHTML(BSTR id, HTMLModificationType type, BSTR html) {
    return ApiCall([&] {
        const auto place = static_cast<HtmlPlace>(type);
        RequireArgument(!IsEmpty(id) && place >= HtmlPlace::Content && place <= HtmlPlace::After);
        m_element.ModifyHTML(TextOf(id), place, TextOf(html));
    });
}

HRESULT ActiveXHTMLViewControl::ClientToScreen(IDevPoint* point, IDevPoint** result) {
    return Convert(::ClientToScreen, point, result);
}

HRESULT ActiveXHTMLViewControl::ScreenToClient(IDevPoint* point, IDevPoint** result) {
    return Convert(::ScreenToClient, point, result);
}

HRESULT ActiveXHTMLViewControl::Convert(BOOL (*convert)(HWND, POINT*), IDevPoint* point, IDevPoint** result) const {
    return ApiResult(result, [&] {
        POINT converted = ReadDevPoint(point);
        if (!Handle() || !convert(Handle(), &converted))
            RefuseCall(E_FAIL);
        return MakeDevPoint(converted);
    });
}

HRESULT ActiveXHTMLViewControl::GetElementIDByPos(IDevPoint* point, BSTR* id) {
    return ApiResult(id, [&] { return IdAt(ReadDevPoint(point)); });
}

std::wstring ActiveXHTMLViewControl::IdAt(POINT point) const {
    return HtmlAttribFinder(&m_element, point, HtmlAttribFinder::kId).Get(HtmlAttribFinder::kId);
}

HRESULT ActiveXHTMLViewControl::GetElementRect(BSTR id, IDevRect** rect) {
    return ApiResult(rect, [&]() -> std::optional<ComPtr<IDevRect>> {
        HtmlElement element = m_element.FindElementById(TextOf(id));
        if (!element)
            return std::nullopt;
        RECT box{};
        for (; element && IsRectEmpty(&box); element = element.Parent())
            box = element.Location(HtmlBox::Margin);
        return MakeDevRect(box);
    });
}

HRESULT ActiveXHTMLViewControl::CreateControlWindow(HWND parent, const RECT& rect, HWND* window) {
    return ApiCall(window, [&] {
        m_toolTips.reset();
        Destroy();
        // Without double clicks, so that the second of two quick presses reaches the page too.
        if (!Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN,
                     .rect = rect,
                     .parent = parent,
                     .classStyle = CS_HREDRAW | CS_VREDRAW}))
            RefuseCall(E_FAIL);
        if (m_view && !m_view->IsClosed())
            m_toolTips =
                std::make_unique<RibbonToolTipsHelper>(m_view->GetViewContext().GetCommandBars(), Handle(), this);
        *window = Handle();
    });
}

std::shared_ptr<EmbeddedToolTipInfo> ActiveXHTMLViewControl::GetToolTip(POINT point) {
    using Finder = HtmlAttribFinder;
    const Finder finder(&m_element, point,
                        Finder::kId | Finder::kTooltipCaption | Finder::kTooltipDescription | Finder::kTooltipIcon);
    const auto filler = CreateTooltipInfoFiller();
    Tell(filler, &IHitTestFill::SetCaption, finder.Get(Finder::kTooltipCaption));
    Tell(filler, &IHitTestFill::SetDescription, finder.Get(Finder::kTooltipDescription));
    if (const std::wstring icon = finder.Get(Finder::kTooltipIcon); !icon.empty())
        Tell(filler, &IHitTestFill::SetImage, m_images.GetRasterObject(icon));

    m_events.Fire_OnHitTest(MakeDevPoint(point).Get(), Bstr(finder.Get(Finder::kId)).Get(), filler.Get());
    return filler->MakeTooltip();
}

void ActiveXHTMLViewControl::OnLink(const std::wstring& href) {
    m_events.Fire_OnLink(Bstr(href).Get());
}

void ActiveXHTMLViewControl::OnButton(const std::wstring& id) {
    m_events.Fire_OnButton(Bstr(id).Get());
}

void ActiveXHTMLViewControl::OnLeftClick(int x, int y) {
    if (std::exchange(m_leftClickArmed, false))
        m_events.Fire_OnLeftMouseButtonClick(MakeDevPoint(x, y).Get(), Bstr(IdAt({x, y})).Get());
}

void ActiveXHTMLViewControl::OnInvalidate(const RECT& area) {
    if (Handle() && IsWindowVisible(Handle()))
        InvalidateRect(Handle(), &area, TRUE);
}

LRESULT ActiveXHTMLViewControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // A sink may drop the last reference.
    const ComPtr<IVeskHTMLViewControl> self(this);
    if (message == WM_CONTEXTMENU) {
        if (wParam == reinterpret_cast<WPARAM>(Handle()))
            OnContextMenu(PointFromLParam(lParam));
        return 0;
    }
    if (message == WM_ERASEBKGND)
        return TRUE;
    if (m_toolTips)
        m_toolTips->FilterToolTipMessage(message, wParam, lParam);

    switch (message) {
    case WM_PAINT: OnPaint(); return 0;
    case WM_GETPARTS: m_element.AddParts(PartsOf(lParam), {}); return 0;
    default: break;
    }
    if (OnMouseMessage(message, wParam, lParam))
        return message == WM_SETCURSOR || message == WM_SWIPE;
    return WindowObject::OnMessage(message, wParam, lParam);
}

bool ActiveXHTMLViewControl::OnMouseMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const RECT client = ClientRectOf(Handle());
    POINT point = PointFromLParam(lParam);
    if (message == WM_LBUTTONDOWN) {
        SetCapture(Handle());
        m_leftClickArmed = true;
    } else if (message == WM_LBUTTONUP) {
        if (GetCapture() == Handle())
            ReleaseCapture();
        m_leftClickArmed &= PtInRect(&client, point) != FALSE;
    } else if (IsWheelOrSwipe(message)) {
        ::ScreenToClient(Handle(), &point);
        lParam = MAKELPARAM(point.x, point.y);
    } else if (message != WM_MOUSEMOVE && message != WM_SETCURSOR) {
        return false;
    }
    return m_element.HandleMouseMessage(client, message, wParam, lParam);
}

void ActiveXHTMLViewControl::OnContextMenu(POINT point) {
    ::ScreenToClient(Handle(), &point);
    m_events.Fire_OnRightMouseButtonClick(MakeDevPoint(point).Get(), Bstr(IdAt(point)).Get());
}

void ActiveXHTMLViewControl::OnPaint() {
    const PaintScope dc(Handle());
    const RECT client = ClientRectOf(Handle());
    const OffscreenDC picture(dc, client);
    FillRect(picture, &client, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
    m_element.Paint(picture, 0, 0, client.right, client.bottom);
    BitBlt(dc, 0, 0, client.right, client.bottom, picture, 0, 0, SRCCOPY);
}
