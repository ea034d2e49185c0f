#pragma once

#include <functional>
#include <vector>

namespace jqMap {

class IJQGraphic;

/// A view's graphics by ascending z-order, each once. It does not own them. A removed graphic leaves a null place
/// until the next purge.
class GraphicList {
public:
    bool Contains(const IJQGraphic* graphic) const;
    /// After, or else before, the graphics of the same z-order.
    void Insert(IJQGraphic* graphic, bool inFront);
    /// False when it is not listed.
    bool Remove(const IJQGraphic* graphic);
    void Purge();

    const std::vector<IJQGraphic*>& GetPlaces() const { return m_places; }

    /// The function may change the list in any way: it is called for the graphics that were listed at the start and
    /// still are. From the bottom up.
    void ForEach(const std::function<void(IJQGraphic&)>& visit) const;
    /// Likewise, from the top down, until one answers true.
    bool AskFromTop(const std::function<bool(IJQGraphic&)>& ask) const;

private:
    std::vector<IJQGraphic*> m_places;
};

} // namespace jqMap
