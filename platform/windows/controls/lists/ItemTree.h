#pragma once

#include "platform/windows/TreeView.h"

#include <list>
#include <unordered_map>
#include <vector>

namespace Platform {

struct TreeNode {
    TVITEMW item;
    TreeNode* parent = nullptr; ///< The unseen root for the items at the top; null for that.
    std::list<TreeNode> children;
    std::list<TreeNode>::iterator place; ///< Among the parent's children.
    int level = -1;
    int row = -1;       ///< Among the rows as they were last listed; stale for an item in a closed branch.
    int textWidth = -1; ///< -1 until it is measured.

    bool IsExpanded() const { return item.state & TVIS_EXPANDED; }
    bool HasButton() const { return !children.empty() || item.cChildren; }
    bool IsLast() const { return &parent->children.back() == this; }

    /// Whether it is the node or lies below it.
    bool IsWithin(const TreeNode& ancestor) const {
        return this == &ancestor || (parent && parent->IsWithin(ancestor));
    }

    /// Null at the top.
    TreeNode* ParentItem() const { return level > 0 ? parent : nullptr; }

    // Among the parent's children; null when there is none.
    TreeNode* Next() const;
    TreeNode* Previous() const;
};

/// The items of a tree view.
class ItemTree {
public:
    /// Null when there is no such item.
    TreeNode* Find(HTREEITEM handle) const;

    /// Also takes null and TVI_ROOT, for the unseen root.
    TreeNode* FindParent(HTREEITEM handle);

    std::size_t Count() const { return m_nodes.size(); }

    /// An empty item. One to go after that is not among the parent's children counts as TVI_LAST.
    TreeNode& Insert(TreeNode& parent, HTREEITEM after);

    /// With all below it. The root only loses its children.
    void Delete(TreeNode& node);

    /// The items that are not in closed branches, from the top down; each learns its row.
    std::vector<TreeNode*> ListRows();
    void ForgetTextWidths();

private:
    void DeleteChildren(TreeNode& node);

    TreeNode m_root;
    std::unordered_map<HTREEITEM, TreeNode*> m_nodes;
    UINT_PTR m_lastHandle = 0;
};

} // namespace Platform
