#include "map/ui/legend/MapInfoLayerDataTree.h"

#include "core/Exceptions.h"
#include "map/ui/legend/LayerVisibility.h"
#include "map/ui/legend/LegendSource.h"
#include "strings/MapPanelText.h"

namespace {

void MakeBlock(ILegendItem& item, bool block, ILegendItemCallback* callback) {
    if (auto* own = dynamic_cast<VeskLegendItem*>(&item)) {
        own->SetBlock(block);
        own->SetCallback(callback);
    }
}

/// Of thousands of layers that go one by one, each is the last.
void RemoveFrom(LegendTreeNodes& nodes, const std::shared_ptr<LegendTreeNode>& node) {
    if (const auto found = std::ranges::find(nodes.rbegin(), nodes.rend(), node); found != nodes.rend())
        nodes.erase(found.base() - 1);
}

LegendItemPtr GetTopAncestor(const LegendItemPtr& item) {
    const LegendItemPtr parent = item->GetParent();
    return parent ? GetTopAncestor(parent) : item;
}

/// What the children, and a block itself, agree on. A group without children is on.
LegendState AgreedState(const LegendTreeNode& node) {
    const LegendState first = node.item->IsBlock()    ? node.item->GetVisibleState()
                              : node.children.empty() ? LegendState::On
                                                      : node.children.front()->state;
    const bool agreed = std::ranges::all_of(node.children, [&](const auto& child) { return child->state == first; });
    return agreed ? first : LegendState::Mixed;
}

/// The nodes are a copy, since a callback may change the tree.
void SwitchAll(LegendTreeNodes nodes, LegendState state) {
    for (const auto& node : nodes) {
        if (node->state != state)
            node->item->SetVisibleState(state);
        SwitchAll(node->children, state);
    }
}

} // namespace

const LegendItemPtr& MapInfoLayerDataTree::GetRoot() {
    if (!m_root)
        m_root = std::make_shared<DataTreeRootLegendItem>(MapPanelText::kUserLayers, MapPanelText::kUserLayers);
    return m_root;
}

MapInfoLayerDataTree::NodePtr MapInfoLayerDataTree::FindNode(LegendId id) const {
    const auto found = m_nodes.find(id);
    return found == m_nodes.end() ? nullptr : found->second;
}

MapInfoLayerDataTree::NodePtr MapInfoLayerDataTree::FindParentNode(const ILegendItem& item) const {
    const LegendItemPtr parent = item.GetParent();
    return parent ? FindNode(parent->GetId()) : nullptr;
}

LegendTreeNodes MapInfoLayerDataTree::GetChildren(const ILegendItem& item) const {
    const NodePtr node = FindNode(item.GetId());
    return node ? node->children : m_topLevel;
}

LegendItemPtr MapInfoLayerDataTree::GetItemById(LegendId id) const {
    const NodePtr node = FindNode(id);
    return node ? node->item : nullptr;
}

LegendState MapInfoLayerDataTree::GetState(const ILegendItem& item) const {
    const NodePtr node = FindNode(item.GetId());
    if (!node)
        throw tstd::umsgexception(L"No such node in legend tree");
    return node->state;
}

// Adding and removing

LegendItemPtr MapInfoLayerDataTree::AddNode(const LegendItemPtr& defaultParent, IUnknown* block,
                                            ILegendItemCallback* callback, bool isBlock) {
    if (HasCyclicParents(block))
        throw Tesvil::exception("cyclic references found");

    if (const NodePtr known = FindNode(LegendIdOf(block))) {
        if (isBlock && !known->item->IsBlock())
            TurnIntoBlock(*known, block, callback);
        return known->item;
    }

    const auto item = CreateLegendItem(defaultParent, block);
    MakeBlock(*item, isBlock, callback);
    InsertItem(item, false);
    return item;
}

void MapInfoLayerDataTree::TurnIntoBlock(LegendTreeNode& node, const ComPtr<IUnknown>& source,
                                         ILegendItemCallback* callback) {
    auto* own = dynamic_cast<VeskLegendItem*>(node.item.get());
    const bool looksOther = own && own->TakeAppearance(DescribeLegendSource(source));
    MakeBlock(*node.item, true, callback);
    if (looksOther) {
        NotifyRemoved(node);
        NotifyAllAdded(node);
    }
}

std::shared_ptr<VeskLegendItem> MapInfoLayerDataTree::CreateLegendItem(const LegendItemPtr& defaultParent,
                                                                       const ComPtr<IUnknown>& block) {
    VeskLegendItem::Fields fields = DescribeLegendSource(block);
    if (const ComPtr<IUnknown> parent = LegendParentOf(block)) {
        const LegendItemPtr known = GetItemById(LegendIdOf(parent));
        fields.parent = known ? known : CreateLegendItem(defaultParent, parent);
    } else if (defaultParent) {
        fields.parent = defaultParent;
        fields.hiddenWhenEmpty = false;
    }
    return std::make_shared<VeskLegendItem>(std::move(fields));
}

void MapInfoLayerDataTree::InsertItem(const LegendItemPtr& item, bool holdsListedItem) {
    const bool listed = holdsListedItem || !item->IsHiddenWhenEmpty();
    if (const LegendItemPtr parent = item->GetParent())
        InsertItem(parent, listed);

    if (const NodePtr node = FindNode(item->GetId())) {
        node->hidden = node->hidden && !listed;
        if (item->IsHiddenWhenEmpty())
            NotifyAdded(*node);
        return;
    }

    const NodePtr parent = FindParentNode(*item);
    if (item->GetParent() && !parent)
        return;
    const auto node = std::make_shared<LegendTreeNode>(LegendTreeNode{.item = item, .hidden = !listed});
    (parent ? parent->children : m_topLevel).push_back(node);
    m_nodes.emplace(item->GetId(), node);
    NotifyAdded(*node);
}

void MapInfoLayerDataTree::RemoveNode(const LegendItemPtr& item) {
    const NodePtr node = item ? FindNode(item->GetId()) : nullptr;
    if (!node)
        return;
    const NodePtr parent = FindParentNode(*node->item);

    MakeBlock(*node->item, false, nullptr);
    if (node->children.empty()) {
        RemoveFrom(parent ? parent->children : m_topLevel, node);
        m_nodes.erase(node->item->GetId());
        NotifyRemoved(*node); // only now, for a listener may add something to the group that goes
    }

    if (parent && parent->children.empty() && !parent->item->IsBlock())
        RemoveNode(parent->item);
    else if (parent)
        HideEmptyGroup(*parent);
}

void MapInfoLayerDataTree::HideEmptyGroup(LegendTreeNode& node) {
    const bool isEmpty = std::ranges::all_of(node.children, [](const NodePtr& child) { return child->hidden; });
    if (!node.item->IsHiddenWhenEmpty() || !isEmpty || node.hidden)
        return;

    NotifyRemoved(node);
    node.hidden = true;
    if (const NodePtr parent = FindParentNode(*node.item))
        HideEmptyGroup(*parent);
}

void MapInfoLayerDataTree::Clear() {
    m_topLevel.clear();
    for (const auto& [id, node] : std::exchange(m_nodes, {}))
        MakeBlock(*node->item, false, nullptr);
}

// States

void MapInfoLayerDataTree::ToggleState(LegendId id) {
    const LayerVisibilityBatch batch;
    if (const NodePtr node = FindNode(id))
        SwitchAll({node}, node->state == LegendState::On ? LegendState::Off : LegendState::On);
}

BOOL MapInfoLayerDataTree::OnIdle() {
    const LayerVisibilityBatch batch;
    UpdateStates(m_topLevel);
    return FALSE;
}

void MapInfoLayerDataTree::UpdateStates(LegendTreeNodes nodes) {
    for (const NodePtr& node : nodes) {
        UpdateStates(node->children);
        const LegendState state = AgreedState(*node);
        const bool wasTold = node->item->TakeWasSetTo(state);
        if (std::exchange(node->state, state) == state)
            continue;
        if (!wasTold) // a layer that has switched itself is drawn anew, and its state is kept
            node->item->SetVisibleState(state);
        Notify([&](auto& listener) { listener.OnStateChanged(node->item, state); });
    }
}

// Listeners

void MapInfoLayerDataTree::RegisterNotifyHandler(std::weak_ptr<IMapInfoLayerDataTreeNotifyHandler> listener) {
    m_listeners.push_back(std::move(listener));
}

void MapInfoLayerDataTree::NotifyAdded(const LegendTreeNode& node) {
    if (!node.hidden)
        Notify([&](auto& listener) { listener.OnItemAdded(node.item, node.state, GetTopAncestor(node.item)); });
}

void MapInfoLayerDataTree::NotifyAllAdded(const LegendTreeNode& node) {
    NotifyAdded(node);
    for (const NodePtr& child : LegendTreeNodes(node.children))
        NotifyAllAdded(*child);
}

void MapInfoLayerDataTree::NotifyRemoved(const LegendTreeNode& node) {
    if (!node.hidden)
        Notify([&](auto& listener) { listener.OnItemRemoved(node.item); });
}

void MapInfoLayerDataTree::Notify(const std::function<void(IMapInfoLayerDataTreeNotifyHandler&)>& tell) {
    std::erase_if(m_listeners, [](const auto& listener) { return listener.expired(); });
    for (const auto& weak : std::vector(m_listeners))
        if (const auto listener = weak.lock())
            tell(*listener);
}
