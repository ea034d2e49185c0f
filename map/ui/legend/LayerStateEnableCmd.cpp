#include "map/ui/legend/LayerStateEnableCmd.h"

#include "core/text/Hotkeys.h"
#include "map/engine/device/JQRaster.h"
#include "map/ui/legend/LayerVisibility.h"
#include "platform/ribbon/CXTPPopupBar.h"

LayerStateEnableCmd::LayerStateEnableCmd(BaseViewThreadContext& context, const LegendItemPtr& item)
    : VeskCheckBox(&context), m_item(item) {
    SetCaption(EscapeMnemonics(item->GetCaption()));
    SetTooltip(item->GetDescription());
    if (const auto image = item->GetImage())
        SetImage(CXTPImage::Decode({image->GetData(), static_cast<std::size_t>(image->GetDataSize())}));
    SetState(item->GetVisibleState());
}

void LayerStateEnableCmd::Copy(const CXTPControl& source, bool recursive) {
    VeskCheckBox::Copy(source, recursive);
    if (const auto* other = dynamic_cast<const LayerStateEnableCmd*>(&source)) {
        m_item = other->m_item;
        m_state = other->m_state;
    }
}

void LayerStateEnableCmd::SetState(LegendState state) {
    m_state = state == LegendState::On    ? CheckState::Checked
              : state == LegendState::Off ? CheckState::Unchecked
                                          : CheckState::Mixed;
    Refresh();
}

void LayerStateEnableCmd::Recompute() {
    const LegendItemPtr item = m_item.lock();
    if (!item || item->IsBlock())
        return;

    std::optional<CheckState> agreed;
    for (const auto& child : GetChildren()) {
        child->Recompute();
        agreed = agreed.value_or(child->m_state) == child->m_state ? child->m_state : CheckState::Mixed;
    }
    m_state = agreed.value_or(CheckState::Unchecked);
    Refresh();
}

std::vector<std::shared_ptr<LayerStateEnableCmd>> LayerStateEnableCmd::GetChildren() const {
    std::vector<std::shared_ptr<LayerStateEnableCmd>> children;
    if (const CXTPPopupBar* menu = GetCommandBar())
        for (const CXTPControlPtr& control : menu->GetControls())
            children.push_back(std::static_pointer_cast<LayerStateEnableCmd>(control));
    return children;
}

void LayerStateEnableCmd::AddChild(const std::shared_ptr<LayerStateEnableCmd>& child) {
    if (!GetCommandBar())
        SetCommandBar(std::make_shared<CXTPPopupBar>());
    GetCommandBar()->GetControls().Add(child);
    Recompute();
}

void LayerStateEnableCmd::RemoveChild(const LayerStateEnableCmd& child) {
    if (CXTPPopupBar* menu = GetCommandBar(); menu && menu->GetControls().Remove(child))
        Recompute();
}

CheckState LayerStateEnableCmd::Toggle() {
    const LayerVisibilityBatch batch;
    SwitchAll(m_state == CheckState::Unchecked ? LegendState::On : LegendState::Off);
    return m_state;
}

void LayerStateEnableCmd::SwitchAll(LegendState state) {
    if (const LegendItemPtr item = m_item.lock())
        item->SetVisibleState(state);
    for (const auto& child : GetChildren())
        child->SwitchAll(state);
}
