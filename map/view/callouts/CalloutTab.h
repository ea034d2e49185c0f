#pragma once

#include "map/view/callouts/ICalloutHTMLTab.h"
#include "map/view/callouts/JQCalloutHost.h"
#include "platform/drawing/Text.h"
#include "ui/html/view/ElementHTMLite.h"

namespace jqMap {

class CalloutTabControl;

/// Where the tabs of a callout are shown.
struct CalloutTabSite {
    HWND window = nullptr;
    CalloutHostRef host;
    SIZE maximumSize{}; ///< of a measured page; a width of 0 means none
};

/// The system's message font, in which callouts are written.
LOGFONTW GetCalloutFont();

/// Until it has a site with a host, whatever needs a repaint throws tstd::umsgexception.
class CalloutTab final : public ICalloutHTMLTab, private IElementHTMLiteEventHandler {
public:
    CalloutTab();

    void SetHtml(const std::wstring& body) override;
    ElementHTMLite& GetElement() override { return m_element; }
    void ScrollToTop() override;

    void SetTitle(std::wstring title) override;
    std::wstring GetTitle() const override { return m_title; }
    void SetImage(std::shared_ptr<JQRaster> image) override;
    std::shared_ptr<JQRaster> GetImage() const override { return m_image; }
    void SetDescription(std::wstring description) override { m_description = std::move(description); }
    std::wstring GetDescription() const override { return m_description; }

    void SetHeaderRect(const RECT& rect) override { m_headerRect = rect; }
    RECT GetHeaderRect() const override { return m_headerRect; }
    void SetContentRect(const RECT& rect) override;
    RECT GetContentRect() const override { return m_contentRect; }

    void DrawTab(HDC dc) override;
    bool PrintTab(HDC dc, const RECT& page, int pageWidth) override;
    bool GetToolTipAt(POINT point, ToolTipInfo& tip) override;

    void SetLinkHandler(ILinkHandler* handler) override { m_linkHandler = handler; }
    void SetObserver(ICalloutTabObserver* observer) override { m_observer = observer; }
    void SetEventSink(IMouseClickHandler* sink) override { m_eventSink = sink; }

    // For the tab control

    void SetSite(CalloutTabSite site) { m_site = std::move(site); }
    /// The control hears of presses on the page, and of its links.
    void Attach(CalloutTabControl& control);
    /// Others may hold the tab for longer: it lets go of its control and host, and asks for no repaint any more.
    void Detach();

    static constexpr SIZE GetMinimumSize() { return {100, 30}; }
    /// What the page needs, with room for a scroll bar. The last result stands unless forced.
    SIZE MeasureTab(bool force);
    bool ProcessTabMessage(UINT message, WPARAM wParam, LPARAM lParam);
    /// From the left button's press on the page until its release.
    bool IsPressed() const { return m_pressed; }
    /// Ends the press without a click.
    void CancelPress();
    void NotifyObserver();

private:
    void OnLink(const std::wstring& url) override;
    void OnInvalidate(const RECT& area) override;
    void OnLeftClick(int x, int y) override { ReportClick(IMouseClickHandler::kLeftButton, {x, y}); }
    void OnRightClick(int x, int y) override { ReportClick(IMouseClickHandler::kRightButton, {x, y}); }

    void OnHeaderChanged();
    void ReportClick(IMouseClickHandler::Button button, POINT point);
    bool TrackPress(UINT message, POINT point);
    void SetPressed(bool pressed);
    POINT ToClient(POINT screenPoint) const;
    void Repaint(const RECT& area) const;

    std::wstring m_title;
    std::wstring m_description;
    std::shared_ptr<JQRaster> m_image;
    RECT m_headerRect{};
    RECT m_contentRect{};
    SIZE m_measuredSize{};

    CalloutTabSite m_site;
    CalloutTabControl* m_control = nullptr;
    ILinkHandler* m_linkHandler = nullptr;
    IMouseClickHandler* m_eventSink = nullptr;
    ICalloutTabObserver* m_observer = nullptr;
    bool m_detached = false;
    bool m_pressed = false;
    bool m_firstPaintPending = true;

    ElementHTMLite m_element{"screen"};
};

} // namespace jqMap
