#include "directory/pane/DirectoryListDropDown.h"

#include "core/text/Hotkeys.h"
#include "directory/pane/DirectoryPage.h"
#include "directory/pane/DirectoryPane.h"
#include "platform/ribbon/CXTPControlButton.h"
#include "platform/ribbon/CXTPControlPopup.h"
#include "platform/ribbon/CXTPPopupBar.h"

using namespace VeskCore;

namespace {

class DirectoryActivateAndEnableCmd final : public CXTPControlCheckBox {
public:
    DirectoryActivateAndEnableCmd(DirectoryPane& pane, DirectoryPage& page) : m_pane(pane), m_page(page) {
        SetCaption(EscapeMnemonics(page.GetCaption()));
        SetChecked(page.IsSwitchedOn());
    }

    const DirectoryPage& GetPage() const { return m_page; }

    void OnIdleUpdate() override { SetChecked(m_page.IsSwitchedOn()); }

    void OnExecute() override {
        if (m_page.IsSwitchedOn() && m_page.CanSwitchOff())
            m_pane.SwitchPage(m_page, false);
        else
            m_page.GetActivationCommand()->OnCommand();
    }

private:
    DirectoryPane& m_pane;
    DirectoryPage& m_page;
};

} // namespace

DirectoryListDropDown::DirectoryListDropDown(DirectoryPane& pane, CXTPControlPopup& button)
    : m_pane(pane), m_menu(button.GetCommandBar()) {
    if (!m_menu)
        throw std::runtime_error("плохой выпадающий комманд-бар для списка справочников");
}

void DirectoryListDropDown::AddPage(DirectoryPage& page, int position) {
    m_menu->GetControls().Add(MakeControl<DirectoryActivateAndEnableCmd>(m_pane, page), position);
}

void DirectoryListDropDown::RemovePage(const PanePage& page) {
    CXTPControls& entries = m_menu->GetControls();
    const auto found = std::ranges::find_if(entries, [&](const CXTPControlPtr& control) {
        const auto* entry = dynamic_cast<const DirectoryActivateAndEnableCmd*>(control.get());
        return entry && &entry->GetPage() == &page;
    });
    if (found != entries.end())
        entries.Remove(**found);
}
