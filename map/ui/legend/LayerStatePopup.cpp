#include "map/ui/legend/LayerStatePopup.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/Exceptions.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "platform/sync/Clock.h"
#include "ui/frame/commands/VeskCommandBars.h"

namespace {

constexpr DWORD kReopeningGuard = 1000;

} // namespace

/// Notes the time of each closing.
class LayerStatePopup::TrackedPopupBar final : public CXTPPopupBar {
public:
    TrackedPopupBar(CXTPCommandBars& commandBars, std::optional<DWORD>& closedAt)
        : CXTPPopupBar(&commandBars), m_closedAt(closedAt) {}

    bool SetTrackingMode(bool tracking) override {
        const bool changed = CXTPPopupBar::SetTrackingMode(tracking);
        if (changed && !tracking)
            m_closedAt = GetTickCount();
        return changed;
    }

private:
    std::optional<DWORD>& m_closedAt;
};

LayerStatePopup::LayerStatePopup(BaseViewThreadContext& context)
    : m_context(context), m_bar(std::make_shared<TrackedPopupBar>(context.GetCommandBars(), m_closedAt)) {}

LayerStatePopup::~LayerStatePopup() {
    m_bar->Close();
}

void LayerStatePopup::Fill(const std::shared_ptr<LayerStatePopup>& self) {
    MapInfoLayerDataTree& legend = m_context.GetMapInfoLayerDataTree();
    m_root = legend.GetRoot();
    m_rootCommand = MakeCommand(m_root);
    m_rootCommand->SetCommandBar(m_bar);
    AddAll(legend.GetChildren(*m_root), *m_rootCommand);
    legend.RegisterNotifyHandler(self);
}

LayerStatePopup::CommandPtr LayerStatePopup::MakeCommand(const LegendItemPtr& item) {
    const CommandPtr command = MakeControl<LayerStateEnableCmd>(m_context, item);
    m_commands[item->GetId()] = command;
    return command;
}

LayerStatePopup::CommandPtr LayerStatePopup::FindCommand(const LegendItemPtr& item) const {
    const auto found = item ? m_commands.find(item->GetId()) : m_commands.end();
    return found == m_commands.end() ? nullptr : found->second.lock();
}

void LayerStatePopup::AddAll(const LegendTreeNodes& nodes, LayerStateEnableCmd& parent) {
    for (const auto& node : nodes) {
        const CommandPtr command = MakeCommand(node->item);
        AddAll(node->children, *command);

        // The legend tells only of changes, and a block with items under it may be mixed already.
        if (node->state == LegendState::Mixed)
            command->SetState(node->state);
        parent.AddChild(command);
    }
}

bool LayerStatePopup::TryOpen(int x, int y) {
    const std::optional<DWORD> closedAt = std::exchange(m_closedAt, std::nullopt);
    if (closedAt && GetTickCount() - *closedAt < kReopeningGuard)
        return false;
    return m_bar->Popup(x, y);
}

bool LayerStatePopup::IsOpen() const {
    return m_bar->IsTracking();
}

void LayerStatePopup::OnStateChanged(const LegendItemPtr& item, LegendState state) {
    if (const CommandPtr command = FindCommand(item))
        command->SetState(state);
}

void LayerStatePopup::OnItemAdded(const LegendItemPtr& item, LegendState state, const LegendItemPtr&) {
    if (item == m_root)
        return;
    if (!item->GetParent())
        throw Tesvil::exception("Legend item have no parent; new root element creation is not allowed");
    const CommandPtr parent = FindCommand(item->GetParent());
    if (!parent)
        return;

    if (!FindCommand(item))
        parent->AddChild(MakeCommand(item));
    OnStateChanged(item, state);
    parent->Recompute();
}

void LayerStatePopup::OnItemRemoved(const LegendItemPtr& item) {
    const CommandPtr command = FindCommand(item), parent = FindCommand(item->GetParent());
    if (!command || !parent)
        return;

    m_commands.erase(item->GetId());
    parent->RemoveChild(*command);
    if (const CXTPPopupBar* menu = parent->GetCommandBar();
        parent != m_rootCommand && menu && !menu->GetControls().GetCount())
        parent->SetCommandBar(nullptr);
}
