#pragma once

#include "api/util/LoopRegistration.h"
#include "map/ui/legend/ILegendItem.h"

#include <functional>
#include <unordered_map>
#include <vector>

class VeskLegendItem;

class IMapInfoLayerDataTreeNotifyHandler {
public:
    virtual void OnStateChanged(const LegendItemPtr& item, LegendState state) = 0;
    /// After its parents. A group that hides when empty is announced again with each item that comes under it.
    virtual void OnItemAdded(const LegendItemPtr& item, LegendState state, const LegendItemPtr& topAncestor) = 0;
    /// Also when it is only hidden.
    virtual void OnItemRemoved(const LegendItemPtr& item) = 0;

protected:
    ~IMapInfoLayerDataTreeNotifyHandler() = default;
};

struct LegendTreeNode;
/// In the order of their adding.
using LegendTreeNodes = std::vector<std::shared_ptr<LegendTreeNode>>;

struct LegendTreeNode {
    LegendItemPtr item;
    /// Of the item together with those under it, as of the last idle turn.
    LegendState state = LegendState::On;
    /// Neither listed nor announced.
    bool hidden = false;
    LegendTreeNodes children;
};

/// The legend of one view: the layers that the user can switch, in the groups that they name as their parents. States
/// are worked out at each idle turn, and listeners hear only of changes. They, and the items' callbacks, may add and
/// remove nodes while being called. For the UI thread.
class MapInfoLayerDataTree final : public CIdleHandler {
public:
    explicit MapInfoLayerDataTree(VeskMessageLoopImitation& loop) : m_idle(loop, this) {}

    /// The group of the user's layers. It has a node only while something is under it.
    const LegendItemPtr& GetRoot();

    /// The item of the object, which is added with its parent controls unless it is there. A group that becomes a block
    /// is described anew, and announced with all under it if it looks different. What names no parent goes under
    /// `defaultParent`. The callback must live until RemoveNode or Clear. Throws, with nothing changed, when the
    /// object or a parent lacks appearance, placement or caption, or when the parents form a circle.
    LegendItemPtr AddNode(const LegendItemPtr& defaultParent, IUnknown* block, ILegendItemCallback* callback,
                          bool isBlock);
    /// A block with items under it stays as a group. Groups that are left empty go too.
    void RemoveNode(const LegendItemPtr& item);
    /// Without telling the listeners.
    void Clear();

    /// Those at the top, for an item without a node.
    LegendTreeNodes GetChildren(const ILegendItem& item) const;
    /// Null when there is none.
    LegendItemPtr GetItemById(LegendId id) const;
    /// Throws tstd::umsgexception for an item without a node.
    LegendState GetState(const ILegendItem& item) const;

    /// Switches an item that is on off, and any other on, with all under it. An unknown id is ignored.
    void ToggleState(LegendId id);

    /// It is forgotten once it has expired.
    void RegisterNotifyHandler(std::weak_ptr<IMapInfoLayerDataTreeNotifyHandler> listener);

    BOOL OnIdle() override;

private:
    using NodePtr = std::shared_ptr<LegendTreeNode>;

    NodePtr FindNode(LegendId id) const;
    NodePtr FindParentNode(const ILegendItem& item) const;
    std::shared_ptr<VeskLegendItem> CreateLegendItem(const LegendItemPtr& defaultParent, const ComPtr<IUnknown>& block);
    void TurnIntoBlock(LegendTreeNode& node, const ComPtr<IUnknown>& source, ILegendItemCallback* callback);
    void InsertItem(const LegendItemPtr& item, bool holdsListedItem);
    void HideEmptyGroup(LegendTreeNode& node);
    void UpdateStates(LegendTreeNodes nodes);

    void NotifyAdded(const LegendTreeNode& node);
    void NotifyAllAdded(const LegendTreeNode& node);
    void NotifyRemoved(const LegendTreeNode& node);
    void Notify(const std::function<void(IMapInfoLayerDataTreeNotifyHandler&)>& tell);

    LegendTreeNodes m_topLevel;
    /// Those of the whole tree, by their items' ids.
    std::unordered_map<LegendId, NodePtr> m_nodes;
    LegendItemPtr m_root;
    std::vector<std::weak_ptr<IMapInfoLayerDataTreeNotifyHandler>> m_listeners;
    IdleRegistration m_idle;
};
