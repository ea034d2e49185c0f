#pragma once

#include "map/ui/legend/ILegendItem.h"
#include "ui/frame/ribbon/VeskCheckBox.h"

/// The check box of a legend item in the layers popup. Its sub-menu holds those of the items under it.
class LayerStateEnableCmd final : public VeskCheckBox {
public:
    /// For Clone.
    LayerStateEnableCmd() = default;
    LayerStateEnableCmd(BaseViewThreadContext& context, const LegendItemPtr& item);

    void SetState(LegendState state);
    /// A group takes the state that its sub-menu agrees on, and is unchecked without one. A block keeps its own.
    void Recompute();

    /// At the end of the sub-menu, which is made if there is none.
    void AddChild(const std::shared_ptr<LayerStateEnableCmd>& child);
    void RemoveChild(const LayerStateEnableCmd& child);

    CXTPControlPtr Clone(bool recursive) const override { return CloneAs<LayerStateEnableCmd>(recursive); }
    void Copy(const CXTPControl& source, bool recursive) override;

private:
    /// Switches all on when none is, else all off. The new states come back through the legend.
    CheckState Toggle() override;
    CheckState ReadCheckState() const override { return m_state; }

    std::vector<std::shared_ptr<LayerStateEnableCmd>> GetChildren() const;
    void SwitchAll(LegendState state);

    std::weak_ptr<ILegendItem> m_item;
    CheckState m_state = CheckState::Unchecked;
};
