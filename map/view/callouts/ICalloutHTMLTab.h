#pragma once

#include "platform/Types.h"

#include <memory>
#include <string>

class ElementHTMLite;
class HtmlElement;

class ILinkHandler {
public:
    /// Comes from the message loop, so it may close the callout.
    virtual void OnLink(const std::wstring& url) = 0;

protected:
    ~ILinkHandler() = default;
};

class IMouseClickHandler {
public:
    enum Button { kLeftButton = 1, kRightButton = 2 };

    /// Comes from the message loop. The element is null when the page has changed since the click.
    virtual void OnMouseClick(Button button, const HtmlElement& element) = 0;

protected:
    ~IMouseClickHandler() = default;
};

namespace jqMap {

class JQRaster;
struct ToolTipInfo;

class ICalloutTabObserver {
public:
    /// The tab is being removed while it is the active one.
    virtual void OnActiveTabRemoved() = 0;

protected:
    ~ICalloutTabObserver() = default;
};

/// One tab of a callout: a header and an HTML page. Rectangles and points are in the client coordinates of the
/// callout's window. Handlers are not owned, and may be null.
class ICalloutHTMLTab {
public:
    virtual ~ICalloutHTMLTab() = default;

    /// The inside of the page's body; it is not escaped.
    virtual void SetHtml(const std::wstring& body) = 0;
    virtual ElementHTMLite& GetElement() = 0;
    virtual void ScrollToTop() = 0;

    virtual void SetTitle(std::wstring title) = 0;
    virtual std::wstring GetTitle() const = 0;
    /// The header's icon.
    virtual void SetImage(std::shared_ptr<JQRaster> image) = 0;
    virtual std::shared_ptr<JQRaster> GetImage() const = 0;
    /// The text of the header's tool-tip.
    virtual void SetDescription(std::wstring description) = 0;
    virtual std::wstring GetDescription() const = 0;

    virtual void SetHeaderRect(const RECT& rect) = 0;
    virtual RECT GetHeaderRect() const = 0;
    /// Widened to the right and downwards to the tab's minimum size.
    virtual void SetContentRect(const RECT& rect) = 0;
    virtual RECT GetContentRect() const = 0;

    /// The page alone.
    virtual void DrawTab(HDC dc) = 0;
    /// Prints the first page's worth; false when that failed.
    virtual bool PrintTab(HDC dc, const RECT& page, int pageWidth) = 0;
    /// From the attributes tooltip_caption, tooltip_description and tooltip_icon; false without either text.
    virtual bool GetToolTipAt(POINT point, ToolTipInfo& tip) = 0;

    /// At first links go to the callout.
    virtual void SetLinkHandler(ILinkHandler* handler) = 0;
    virtual void SetObserver(ICalloutTabObserver* observer) = 0;
    virtual void SetEventSink(IMouseClickHandler* sink) = 0;
};

} // namespace jqMap
