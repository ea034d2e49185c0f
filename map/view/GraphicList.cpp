#include "map/view/GraphicList.h"

#include "map/view/IJQGraphic.h"

#include <algorithm>

namespace jqMap {

bool GraphicList::Contains(const IJQGraphic* graphic) const {
    return graphic && std::ranges::find(m_places, graphic) != m_places.end();
}

void GraphicList::Insert(IJQGraphic* graphic, bool inFront) {
    const int order = graphic->GetZOrder();
    const auto liesAbove = [&](const IJQGraphic* other) {
        return other && (inFront ? other->GetZOrder() > order : other->GetZOrder() >= order);
    };
    m_places.insert(std::ranges::find_if(m_places, liesAbove), graphic);
}

bool GraphicList::Remove(const IJQGraphic* graphic) {
    if (!Contains(graphic))
        return false;
    *std::ranges::find(m_places, graphic) = nullptr;
    return true;
}

void GraphicList::Purge() {
    std::erase(m_places, nullptr);
}

void GraphicList::ForEach(const std::function<void(IJQGraphic&)>& visit) const {
    for (IJQGraphic* graphic : std::vector(m_places))
        if (Contains(graphic))
            visit(*graphic);
}

bool GraphicList::AskFromTop(const std::function<bool(IJQGraphic&)>& ask) const {
    const std::vector fromTop(m_places.rbegin(), m_places.rend());
    return std::ranges::any_of(fromTop, [&](IJQGraphic* graphic) { return Contains(graphic) && ask(*graphic); });
}

} // namespace jqMap
