#pragma once

#include "platform/html/HtmlNotifications.h"
#include "platform/html/layout/Layout.h"

#include <functional>
#include <list>

namespace Platform::Html {

/// The document of a view or of a print job: its tree, and the layout that is derived from it on demand.
class Page {
public:
    using Notify = std::function<LRESULT(HtmlNotification& notification)>;

    Page(bool forPaper, Notify notify);
    ~Page();

    void SetMedia(std::string_view media);
    bool Load(std::string_view bytes, std::string_view baseUrl);
    const NodePtr& Root() const { return m_root; }

    void SetViewport(const Viewport& viewport);

    /// Null without a document, for one that is too complex, and in callbacks from its own making. Hold it for as long
    /// as its boxes are used: any callback may drop it.
    std::shared_ptr<Layout> CurrentLayout();

    std::optional<std::string> StyleOf(const Node& element, const std::string& name);

    /// The tree or an attribute has changed.
    void OnTreeChanged();

    /// The program has set a style of the element.
    void OnStyleSet(const Node& element, std::string_view name);

    /// Gives elements new states, and repaints those that look different then.
    void ChangeStates(const NodeStates& states);

    void DropLayout();

    /// False when nothing moved.
    bool Scroll(Box& box, POINT position);
    void Reveal(const NodePtr& element);

    /// The page has been drawn as it is now.
    void OnShown();

    /// Reports all of the view for repainting, unless that has been done since it was last drawn.
    void Invalidate();

    /// Reports it again if it has still not been drawn.
    void RepeatInvalidation();

    LRESULT Send(HtmlNotification&& notification) const { return m_notify(notification); }

private:
    std::shared_ptr<const Cascade> CurrentCascade();
    std::shared_ptr<Layout> MakeLayout();
    void KeepLayout(std::shared_ptr<Layout> layout);
    void Restyle(Layout& layout, const Cascade& cascade, const Cascade::Matches& changed);
    void AttachBehavior(Node& element, std::string_view name) const;
    void ApplyReveal(Layout& layout);
    std::string Fetch(const std::string& url, HtmlDataType type) const;

    /// The pages that have a layout, the most recently used first.
    static std::list<Page*>& LaidOutPages();

    bool m_forPaper;
    Notify m_notify;
    std::string m_media = "screen";
    std::string m_baseUrl;
    NodePtr m_root;
    Viewport m_viewport;
    std::shared_ptr<const Cascade> m_cascade;
    std::shared_ptr<Layout> m_layout;
    std::size_t m_pictureBytes = 0; ///< that the layout has loaded
    std::list<Page*>::iterator m_placeInLaidOut;
    unsigned m_changeCount = 0;
    bool m_busy = false;
    bool m_tooComplex = false;
    std::weak_ptr<Node> m_revealed;
    bool m_mustReveal = false;
    bool m_shown = false;
    bool m_stale = false;
};

} // namespace Platform::Html
