#pragma once

#include "api/controls/IVeskHTMLViewControlPriv.h"
#include "api/controls/IWindowedControl.h"
#include "api/controls/html/PluginPage.h"
#include "api/idl/HtmlView.h"
#include "api/util/rasters/RasterSets.h"
#include "platform/windows/WindowObject.h"
#include "ui/frame/tooltips/RibbonToolTipsHelper.h"

class VeskActionContainer;

/// An HTML page in a window of its own, which plug-ins and dialogs fill and listen to through the API. It works without
/// a window too, and may outlive its view; only its tooltips need that.
class ActiveXHTMLViewControl final : public Object<VeskCore::IVeskHTMLViewControl, VeskHidden::IVeskHTMLViewControlPriv,
                                                   IWindowedControl, ConnectionPointContainer>,
                                     public RibbonToolTipsHelper::IToolTipsHandler,
                                     private IElementHTMLiteEventHandler,
                                     private WindowObject {
public:
    /// `view` leads to the view whose frame shows the tooltips; with null there are none.
    explicit ActiveXHTMLViewControl(std::shared_ptr<VeskActionContainer> view);

    HRESULT put_Content(BSTR html) override;
    HRESULT get_Content(BSTR* html) override;
    HRESULT putref_Images(VeskCore::IRasterSet* images) override;
    HRESULT get_Images(VeskCore::IRasterSet** images) override;
    HRESULT SetAttribute(BSTR id, BSTR name, BSTR value) override;
    HRESULT GetAttribute(BSTR id, BSTR name, BSTR* value) override;
    HRESULT SetStyleAttribute(BSTR id, BSTR name, BSTR value) override;
    HRESULT GetStyleAttribute(BSTR id, BSTR name, BSTR* value) override;
    HRESULT get_ContentSize(VeskCore::IDevSize** size) override;
    HRESULT EnsureVisible(BSTR id) override;
    HRESULT ModifyHTML(BSTR id, VeskCore::HTMLModificationType type, BSTR html) override;
    HRESULT ClientToScreen(VeskCore::IDevPoint* point, VeskCore::IDevPoint** result) override;
    HRESULT ScreenToClient(VeskCore::IDevPoint* point, VeskCore::IDevPoint** result) override;
    HRESULT GetElementIDByPos(VeskCore::IDevPoint* point, BSTR* id) override;

    HRESULT GetElementRect(BSTR id, VeskCore::IDevRect** rect) override;
    HRESULT CreateControlWindow(HWND parent, const RECT& rect, HWND* window) override;

    std::shared_ptr<EmbeddedToolTipInfo> GetToolTip(POINT point) override;

private:
    using Setter = decltype(&ElementHTMLite::SetAttribute);
    using Getter = decltype(&ElementHTMLite::GetAttribute);

    HRESULT Write(Setter setter, BSTR id, BSTR name, BSTR value);
    HRESULT Read(Getter getter, BSTR id, BSTR name, BSTR* value) const;
    HRESULT Convert(BOOL (*convert)(HWND, POINT*), VeskCore::IDevPoint* point, VeskCore::IDevPoint** result) const;
    std::wstring IdAt(POINT point) const;

    void OnLink(const std::wstring& href) override;
    void OnButton(const std::wstring& id) override;
    void OnLeftClick(int x, int y) override;
    void OnInvalidate(const RECT& area) override;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool OnMouseMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void OnContextMenu(POINT point);
    void OnPaint();

    std::shared_ptr<VeskActionContainer> m_view;
    PluginPage m_element;
    VeskUtil::ImageMapBridge m_images;
    VeskCore::CProxy_IVeskHTMLViewControlEvents m_events{*this};
    std::unique_ptr<RibbonToolTipsHelper> m_toolTips;
    bool m_leftClickArmed = false; ///< The left button went down in the control, and no click has been told of since.
};
