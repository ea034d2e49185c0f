#pragma once

#include "map/ui/legend/LayerStateEnableCmd.h"
#include "map/ui/legend/MapInfoLayerDataTree.h"

#include <map>

/// The menu of the map's layers button: a check box for each item of the legend, which it follows whether it is open
/// or not.
class LayerStatePopup final : public IMapInfoLayerDataTreeNotifyHandler {
public:
    explicit LayerStatePopup(BaseViewThreadContext& context);
    ~LayerStatePopup();

    /// Once, with the pointer that owns the object.
    void Fill(const std::shared_ptr<LayerStatePopup>& self);

    /// At a point of the screen; returns at once. The first try within a second of its closing fails, so that the click
    /// that closes it does not open it again.
    bool TryOpen(int x, int y);
    bool IsOpen() const;

    void OnStateChanged(const LegendItemPtr& item, LegendState state) override;
    /// Throws Tesvil::exception for an item at the top other than the legend's root.
    void OnItemAdded(const LegendItemPtr& item, LegendState state, const LegendItemPtr& topAncestor) override;
    void OnItemRemoved(const LegendItemPtr& item) override;

private:
    class TrackedPopupBar;
    using CommandPtr = std::shared_ptr<LayerStateEnableCmd>;

    /// Null for null, and when there is none.
    CommandPtr FindCommand(const LegendItemPtr& item) const;
    CommandPtr MakeCommand(const LegendItemPtr& item);
    void AddAll(const LegendTreeNodes& nodes, LayerStateEnableCmd& parent);

    BaseViewThreadContext& m_context;
    /// The tick at which it closed, until the next try.
    std::optional<DWORD> m_closedAt;
    std::shared_ptr<TrackedPopupBar> m_bar;
    LegendItemPtr m_root;
    /// Each command owns those of its sub-menu.
    CommandPtr m_rootCommand;
    std::map<LegendId, std::weak_ptr<LayerStateEnableCmd>> m_commands;
};
