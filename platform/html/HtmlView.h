#pragma once

#include "platform/html/HtmlNotifications.h"

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

namespace Platform::Html {
class Mouse;
class Page;
} // namespace Platform::Html

/// Shows an HTML page without a window: the owner gives it a size, a device context and the mouse.
///
/// A page is laid out when something first asks for it, and only the most recently used layouts of the process are
/// kept, so a view that is out of sight costs little more than its text. Callbacks and handlers may change the page,
/// but must not destroy the view.
class HtmlView {
public:
    using Callback = std::function<LRESULT(HtmlView& view, HtmlNotification& notification)>;

    HtmlView();
    ~HtmlView();

    void SetTag(void* tag) { m_tag = tag; }
    void* Tag() const { return m_tag; }

    /// What "@media" rules are held against; "screen" at first.
    void SetMediaType(std::string_view media);
    void SetCallback(Callback callback) { m_callback = std::move(callback); }

    /// Takes UTF-16LE or UTF-8, with or without a byte-order mark. Rejects an empty text and one that is too large or
    /// nested too deeply, and then holds no page. Either way kHtmlDocumentComplete is sent before it returns.
    bool Load(std::string_view bytes, std::string_view baseUrl = {});

    /// Gives the view its size. Until then the page is as narrow as its content allows, and has no scroll bars.
    void Measure(SIZE size);

    /// Draws the part `area` of the view, whose corner is the context's logical origin. False without a page, and for
    /// a page whose layout would take unreasonably long.
    bool Render(HDC dc, const RECT& area);

    HtmlElement Root() const;
    HtmlElement ElementAt(POINT point) const;

    /// The elements that are in sight, outer ones before those inside them.
    std::vector<HtmlShownElement> ShownElements() const;

    /// True when a handler, a link, a button or a scroll bar took the event.
    bool OnMouse(const HtmlMouseEvent& event);

    /// False for a timer that the view has not asked for.
    bool OnTimer(UINT id);

private:
    void AwaitFrame(UINT delay);

    void* m_tag = nullptr;
    Callback m_callback;
    std::optional<DWORD> m_frameDue; ///< the tick count for which a timer was asked
    std::unique_ptr<Platform::Html::Page> m_page;
    std::unique_ptr<Platform::Html::Mouse> m_mouse;
};
