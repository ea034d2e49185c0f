#include "platform/windows/controls/lists/TreeSelection.h"

#include <algorithm>

namespace Platform {

const TreeSelection::Items& TreeSelection::Selected() const {
    if (std::exchange(m_mayHoldDeleted, false))
        std::erase_if(m_items, [&](HTREEITEM item) { return !m_tree.Find(item); });
    return m_items;
}

bool TreeSelection::Contains(HTREEITEM item) const {
    return std::ranges::count(m_items, item) > 0;
}

HTREEITEM TreeSelection::After(HTREEITEM item) const {
    const Items& items = Selected();
    const auto found = std::ranges::find(items, item);
    const auto next = item ? found + (found != items.end()) : items.begin();
    return next == items.end() ? nullptr : *next;
}

void TreeSelection::Set(Items items, HTREEITEM anchor) {
    m_items = std::move(items);
    m_anchor = anchor;
    ForgetDeleted();
}

std::optional<TreeSelection::Items> TreeSelection::WithToggled(HTREEITEM item) const {
    Items items = Selected();
    if (std::erase(items, item) > 0)
        return items;
    if (!items.empty() && m_tree.Find(items.front())->parent != m_tree.Find(item)->parent)
        return std::nullopt;
    items.push_back(item);
    return items;
}

std::optional<TreeSelection::Items> TreeSelection::RangeTo(HTREEITEM item) const {
    const TreeNode* from = m_tree.Find(m_anchor);
    const TreeNode* to = m_tree.Find(item);
    if (!from)
        return Items{item};
    if (from->parent != to->parent)
        return std::nullopt;

    Items items;
    bool within = false;
    for (const TreeNode& child : to->parent->children) {
        const bool isEnd = &child == from || &child == to;
        if (within || isEnd)
            items.push_back(child.item.hItem);
        within ^= isEnd && from != to;
    }
    return items;
}

} // namespace Platform
