#include "ui/frame/ribbon/AppMenu.h"

#include "api/idl/Menus.h"
#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/view/BaseViewThreadContext.h"
#include "platform/ribbon/CXTPControlPopup.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "strings/FrameText.h"
#include "ui/frame/commands/CommandImageManager.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/frame/view/TellFailure.h"

namespace {

class SubMenuItem final : public VeskXTPControlContainer::Item {
public:
    SubMenuItem(BaseViewThreadContext& context, const std::wstring& placementCode)
        : Item(MakeControl<CXTPControlPopup>(), ControlPlacement::FromCode(placementCode)),
          menu(context, GetControl()->GetCommandBar()->GetControls()) {}

    AppMenu menu;
};

std::function<void()> TellingFailures(HWND frame, std::function<void()> run) {
    return [frame, run = std::move(run)] {
        try {
            run();
        } catch (const std::exception& error) {
            TellFailure(IsWindow(frame) ? frame : nullptr, FrameText::kCommandFailed, error);
        }
    };
}

} // namespace

void AppMenu::Add(MenuEntry entry) {
    BaseViewThreadContext& context = *GetContext();
    XTPExt::VeskCommandBars& bars = context.GetCommandBars();
    const ComPtr<IUnknown> icon = entry.icon ? GetDefaultRasterLoader().CreateRaster(entry.icon) : nullptr;
    const auto command =
        VeskUtil::MakeProxyVisibleCommand(TellingFailures(bars.GetSite(), std::move(entry.run)), entry.placementCode,
                                          entry.tag, entry.caption, {}, icon, entry.accelerator);
    CXTPControl& control = AddItem(command.Get());

    if (entry.accelerator)
        Tell(&context.GetAcceleratorTable(), &VeskCore::IControlSet::AddControl, command);
    if (entry.commandId) {
        bars.SetCommandAlias(entry.commandId, control.GetID());
        control.SetID(entry.commandId);
        CommandImageManager(context).SetIcon(entry.commandId, icon.Get());
    }
}

AppMenu& AppMenu::GetSubMenu(const std::wstring& placementCode, UINT caption, UINT icon) {
    const std::wstring code = ControlPlacement::FromCode(placementCode).ToCode();
    for (const auto& item : GetItems())
        if (auto* subMenu = dynamic_cast<SubMenuItem*>(item.get()); subMenu && item->GetPlacementCode() == code)
            return subMenu->menu;

    const auto item = std::make_shared<SubMenuItem>(*GetContext(), placementCode);
    item->GetControl()->SetCaption(LoadStringResource(caption));
    item->GetControl()->SetImage(CXTPImage::FromResource(nullptr, icon));
    AddItem(item);
    return item->menu;
}
