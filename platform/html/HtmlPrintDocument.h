#pragma once

#include "platform/html/HtmlNotifications.h"

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

namespace Platform::Html {
class Page;
struct Slice;
} // namespace Platform::Html

/// An HTML page cut into sheets. It is laid out in px (1/96 inch) and scaled to the device when drawn.
class HtmlPrintDocument {
public:
    /// Receives kHtmlLoadData, kHtmlDataLoaded, kHtmlDocumentComplete and kHtmlAttachBehavior.
    using Callback = std::function<LRESULT(HtmlNotification& notification)>;

    /// Proposes a page by its index, start and height in px; the callback may change the height.
    using PageCallback = std::function<void(UINT index, int position, UINT& height)>;

    explicit HtmlPrintDocument(std::string_view media);
    ~HtmlPrintDocument();

    void SetCallback(Callback callback) { m_callback = std::move(callback); }
    void SetPageCallback(PageCallback callback) { m_pageCallback = std::move(callback); }

    /// As HtmlView::Load.
    bool Load(std::string_view bytes, std::string_view baseUrl = {});
    HtmlElement Root() const;

    /// The width in px below which it would not fit; 0 on failure. What was measured before is forgotten.
    int LeastWidth();

    /// Lays out at `viewWidth` px, which are to fill the width of `page` (device units), and returns the number of
    /// pages, 0 on failure. Cuts move up so as not to pass through a line of text or a picture that fits on a page. A
    /// margin at the document's end never takes a page of its own. The first `keptPages` stay as they were last
    /// measured, which must have been at the same width.
    int Measure(int viewWidth, SIZE page, int keptPages = 0);

    /// In px, as last measured; zero when that failed.
    SIZE DocumentSize() const { return m_size; }

    /// Draws a page of the last measuring with its corner at a logical point of the context.
    bool Render(HDC dc, POINT corner, int pageIndex);

private:
    Callback m_callback;
    PageCallback m_pageCallback;
    std::unique_ptr<Platform::Html::Page> m_page;
    std::vector<Platform::Html::Slice> m_slices;
    SIZE m_size{};
    int m_viewWidth = 0;
    double m_scale = 1;
};
