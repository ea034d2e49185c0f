#pragma once

#include "platform/windows/controls/lists/ItemTree.h"

#include <optional>

namespace Platform {

/// The selected items of a tree view, in the order in which they were chosen. All have the same parent.
class TreeSelection {
public:
    using Items = std::vector<HTREEITEM>;

    explicit TreeSelection(const ItemTree& tree) : m_tree(tree) {}

    const Items& Selected() const;
    bool Contains(HTREEITEM item) const;

    /// The first one for null; null after the last.
    HTREEITEM After(HTREEITEM item) const;

    /// Leaves out items that are gone. The next range begins at `anchor`.
    void Set(Items items, HTREEITEM anchor);

    /// Call it when items have been deleted.
    void ForgetDeleted() { m_mayHoldDeleted = true; }

    // What the selection would become; nothing when the item is no sibling of the others.
    std::optional<Items> WithToggled(HTREEITEM item) const;
    std::optional<Items> RangeTo(HTREEITEM item) const;

    HTREEITEM Anchor() const { return m_anchor; }

private:
    const ItemTree& m_tree;
    mutable Items m_items;
    mutable bool m_mayHoldDeleted = false; ///< They are sought only when the selection is next asked for.
    HTREEITEM m_anchor = nullptr;          ///< May be of an item that is gone.
};

} // namespace Platform
