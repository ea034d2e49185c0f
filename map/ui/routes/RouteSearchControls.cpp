// The route search's ways to its menu and its dialog.

#include "api/util/commands/VeskCOMPopupMenu.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "map/ui/RouteSearchState.h"
#include "platform/windows/Input.h"
#include "ui/search/RouteExtendedSettingsDialog.h"
#include "ui/search/TransportTypeSelectCmd.h"

using namespace VeskCore;

ComPtr<IPopupMenu> RouteSearchState::MakeTransportTypeMenu(VeskSearchGroup* group) {
    const ComPtr<IPopupMenu> menu = VeskCOMPopupMenu::Create(m_context.GetActionContainer());
    int index = 0;
    for (const std::wstring& caption : GetTransportTypeCaptions())
        Tell(menu.As<IControlSet>(), &IControlSet::AddControl,
             VeskUtil::MakeCommand<TransportTypeSelectCmd>(*this, group, index++, caption));
    return menu;
}

void RouteSearchState::ShowSettingsDialog() {
    if (!m_dialog)
        m_dialog = std::make_shared<RouteExtendedSettingsDialog>(m_context, *this);
    m_dialog->Attach();
}

void RouteSearchState::CloseSettingsDialog() {
    if (m_dialog && IsWindowVisible(m_dialog->Handle()))
        m_dialog->Close();
}

void RouteSearchState::EnableSettingsDialog(bool enable) {
    if (m_dialog && m_dialog->Handle())
        EnableWindow(m_dialog->Handle(), enable);
}
