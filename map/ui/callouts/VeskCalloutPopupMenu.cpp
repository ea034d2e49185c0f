#include "map/ui/callouts/VeskCalloutPopupMenu.h"

#include "api/util/PlacementCodes.h"
#include "api/util/commands/Commands.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/text/Hotkeys.h"
#include "map/view/callouts/CalloutTabControl.h"
#include "map/view/callouts/JQCallout.h"

using namespace VeskCore;
using jqMap::JQCallout;

namespace {

class VeskCalloutPopupMenuAction final : public VeskUtil::VisibleStateCommandBase {
public:
    /// Items are numbered from 1.
    VeskCalloutPopupMenuAction(JQCallout& callout, int tabId, int number)
        : m_callout(callout), m_lifetime(callout.GetLifetime()), m_tabId(tabId),
          m_checked(tabId == callout.GetActiveTab()) {
        const auto tab = callout.GetTab(tabId);
        const auto icon = tab->GetImage() ? VeskUtil::CreateRasterObject(tab->GetImage()) : nullptr;
        Init(VeskUtil::NumberedPlacementCode(number), std::to_wstring(number), EscapeMnemonics(tab->GetTitle()), {},
             icon);
    }

private:
    bool IsChecked() const override { return m_checked; }

    void Execute() override {
        if (m_lifetime.expired() || !m_callout.ActivateTab(m_tabId))
            throw Tesvil::exception("the tab is gone");
    }

    JQCallout& m_callout;
    std::weak_ptr<void> m_lifetime;
    int m_tabId;
    bool m_checked;
};

} // namespace

ComPtr<IPopupMenu> BuildCalloutTabMenu(BaseViewThreadContext& context, JQCallout& callout) {
    const ComPtr<IPopupMenu> menu = VeskCOMPopupMenu::Create(context.GetActionContainer());
    int number = 0;
    for (const auto& [id, tab] : callout.GetTabControl().GetTabs())
        Tell(menu, &IControlSet::AddControl, VeskUtil::MakeCommand<VeskCalloutPopupMenuAction>(callout, id, ++number));
    return menu;
}

void VeskCalloutPopupMenu::Show(int x, int y, const RECT& excluded) {
    const auto position = VeskUtil::MakeDevPoint(x, y);
    const auto keptClear = VeskUtil::MakeDevRect(excluded);
    const auto lifetime = m_callout.GetLifetime();

    m_callout.SetMenuOpen(true);
    const HRESULT result = m_items->Show(position.Get(), nullptr, keptClear.Get());
    if (!lifetime.expired())
        m_callout.SetMenuOpen(false);
    ThrowIfFailed(result, IPopupMenu::kIid);
}
