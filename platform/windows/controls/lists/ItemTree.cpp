#include "platform/windows/controls/lists/ItemTree.h"

#include <algorithm>

namespace Platform {
namespace {

auto PlaceOf(const TreeNode& node) {
    return std::ranges::find(node.parent->children, &node, &std::unique_ptr<TreeNode>::get);
}

void AppendRows(const TreeNode& parent, std::vector<TreeNode*>& rows) {
    for (const auto& child : parent.children) {
        child->row = static_cast<int>(rows.size());
        rows.push_back(child.get());
        if (child->IsExpanded())
            AppendRows(*child, rows);
    }
}

} // namespace

TreeNode* TreeNode::Sibling(int direction) const {
    const auto index = PlaceOf(*this) - parent->children.begin() + direction;
    return index >= 0 && index < std::ssize(parent->children) ? parent->children[index].get() : nullptr;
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
        place = PlaceOf(*before) + 1;
    TreeNode& node = **parent.children.insert(place, std::make_unique<TreeNode>());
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
        node.parent->children.erase(PlaceOf(node));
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
    for (const auto& child : node.children) {
        DeleteChildren(*child);
        m_nodes.erase(child->item.hItem);
    }
    node.children.clear();
}

} // namespace Platform
