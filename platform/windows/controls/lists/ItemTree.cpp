#include "platform/windows/controls/lists/ItemTree.h"

namespace Platform {

static void AppendRows(TreeNode& parent, std::vector<TreeNode*>& rows) {
    for (TreeNode& child : parent.children) {
        child.row = static_cast<int>(rows.size());
        rows.push_back(&child);
        if (child.IsExpanded())
            AppendRows(child, rows);
    }
}

TreeNode* TreeNode::Next() const {
    return IsLast() ? nullptr : &*std::next(place);
}

TreeNode* TreeNode::Previous() const {
    return place == parent->children.begin() ? nullptr : &*std::prev(place);
}

TreeNode* ItemTree::Find(HTREEITEM handle) const {
    const auto found = m_nodes.find(handle);
    return found == m_nodes.end() ? nullptr : found->second;
}

TreeNode* ItemTree::FindParent(HTREEITEM handle) {
    return !handle || handle == TVI_ROOT ? &m_root : Find(handle);
}

TreeNode& ItemTree::Insert(TreeNode& parent, HTREEITEM after) {
    auto place = after == TVI_FIRST ? parent.children.begin() : parent.children.end();
    if (const TreeNode* before = Find(after); before && before->parent == &parent)
        place = std::next(before->place);
    place = parent.children.emplace(place);
    TreeNode& node = *place;
    node.place = place;
    node.item.hItem = reinterpret_cast<HTREEITEM>(++m_lastHandle);
    node.parent = &parent;
    node.level = parent.level + 1;
    m_nodes[node.item.hItem] = &node;
    return node;
}

void ItemTree::Delete(TreeNode& node) {
    DeleteChildren(node);
    m_nodes.erase(node.item.hItem);
    if (node.parent)
        node.parent->children.erase(node.place);
}

std::vector<TreeNode*> ItemTree::ListRows() {
    std::vector<TreeNode*> rows;
    AppendRows(m_root, rows);
    return rows;
}

void ItemTree::ForgetTextWidths() {
    for (const auto& [handle, node] : m_nodes)
        node->textWidth = -1;
}

void ItemTree::DeleteChildren(TreeNode& node) {
    for (TreeNode& child : node.children) {
        DeleteChildren(child);
        m_nodes.erase(child.item.hItem);
    }
    node.children.clear();
}

} // namespace Platform
