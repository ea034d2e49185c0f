#pragma once

#include "platform/html/HtmlEvents.h"

#include <cstddef>
#include <list>
#include <mutex>

class BaseViewThreadContext;

/// Draws a piece of a view's map into the HTML elements that have the style "behavior: vesk-map-view". An element names
/// the view in "vesk-context", and what to show in "vesk-geo-left", "-top", "-right" and "-bottom", or else in
/// "vesk-geo-x", "-y" and "-scale".
///
/// A picture is kept as it was first drawn, so whoever writes such elements anew clears the cache. Any thread may call;
/// a view's elements are drawn on that view's thread.
class vesk_map_behavior final : public HtmlBehavior {
public:
    static constexpr int kNoContext = -1;

    static vesk_map_behavior& Instance();

    /// Gives the view's number, which is never used for another; kNoContext for null.
    int AttachBaseView(BaseViewThreadContext* view);
    void DetachBaseView(const BaseViewThreadContext* view);
    /// kNoContext for a view that is not attached, for which the next two do nothing.
    int GetContextId(const BaseViewThreadContext* view);
    /// The cache holds 50 pictures at first, drops the oldest, and never shrinks.
    void EnsureCacheCapacity(const BaseViewThreadContext* view, std::size_t pictures);
    void ClearCache(const BaseViewThreadContext* view);

    /// Damaged map data raise their error.
    bool OnDraw(const HtmlElement& element, HtmlDrawKind kind, HDC dc, const RECT& area) override;

private:
    struct Entry;

    vesk_map_behavior();
    ~vesk_map_behavior() override;

    Entry* Find(const BaseViewThreadContext* view);

    /// Drawing a map draws its callouts, which are HTML too.
    std::recursive_mutex m_mutex;
    std::list<Entry> m_registry;
    int m_lastId = 0;
};
