#include "api/util/DialogLayout.h"

#include "platform/Rect.h"

void LayoutAnchor::Apply(LayoutItem& item) const {
    const auto setLeft = [&](int left) { OffsetRect(&item, left - item.left, 0); };
    const auto setTop = [&](int top) { OffsetRect(&item, 0, top - item.top); };

    switch (side) {
    case LayoutSide::Below: return setTop(reference.bottom + offset);
    case LayoutSide::Above: return setTop(reference.top - offset - item.height);
    case LayoutSide::RightOf: return setLeft(reference.right + offset);
    case LayoutSide::LeftOf: return setLeft(reference.left - offset - item.width);
    case LayoutSide::AlignRight: return setLeft(reference.right + offset - item.width);
    case LayoutSide::AlignLeft: return setLeft(reference.left + offset);
    case LayoutSide::AlignTop: return setTop(reference.top + offset);
    case LayoutSide::AlignBottom: return setTop(reference.bottom + offset - item.height);
    }
}

LayoutItem::LayoutItem(LayoutList& list, int controlId, SIZE size, POINT position)
    : RECT{position.x, position.y, position.x + size.cx, position.y + size.cy}, width(size.cx), height(size.cy),
      controlId(controlId) {
    list.push_back(this);
}

LayoutItem::LayoutItem(LayoutList& list, int controlId, SIZE size, const LayoutAnchor& anchor, int top)
    : LayoutItem(list, controlId, size, POINT{0, top}) {
    anchor.Apply(*this);
}

LayoutItem::LayoutItem(LayoutList& list, int controlId, SIZE size, const LayoutAnchor& first,
                       const LayoutAnchor& second)
    : LayoutItem(list, controlId, size, first, 0) {
    second.Apply(*this);
}

void LayoutResult::Clear() {
    items.clear();
    bounds = {};
}

void CollectLayout(const LayoutList& list, LayoutResult& result) {
    result.Clear();
    for (const LayoutItem* item : list) {
        UnionRect(&result.bounds, &result.bounds, item);
        result.items.push_back(*item);
    }
}
