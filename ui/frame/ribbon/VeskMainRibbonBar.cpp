#include "ui/frame/ribbon/VeskMainRibbonBar.h"

#include "api/util/commands/Commands.h"
#include "app/shell/ShellMenu.h"
#include "app/shell/UpdateCommand.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/OpenFrames.h"
#include "city/City.h"
#include "core/text/Conversion.h"
#include "core/text/Hotkeys.h"
#include "core/text/StringResource.h"
#include "feedback/FeedbackMainMenuCommand.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "print/PrintPreviewTab.h"
#include "stat/counting/UiElementsCounter.h"
#include "strings/FrameText.h"
#include "ui/dialogs/HelpMenu.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/help/CHelpSvc.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"
#include "ui/search/VeskRouteSearchRibbonGroup.h"

namespace {

// The icons of the menu's entries have the numbers of their captions.
constexpr UINT kExitIcon = FrameText::kExit;
constexpr UINT kSettingsIcon = FrameText::kSettingsMenu;
constexpr UINT kHelpIcon = FrameText::kHelpMenu;

} // namespace

VeskMainRibbonBar::VeskMainRibbonBar(BaseViewThreadContext& context, XTPExt::VeskCommandBars& commandBars)
    : VeskRibbonBar(context, commandBars), m_commandBars(commandBars),
      m_appMenu(context, GetApplicationButton().GetCommandBar()->GetControls()) {
    GetApplicationButton().SetCaption(LoadStringResource(FrameText::kAppMenu));
    GetApplicationButton().SetTag(L"Vesk.AppMenu");
}

void VeskMainRibbonBar::CreateRibbon() {
    VeskRibbonTab& searchTab = AddTab(LoadStringResource(FrameText::kSearchTab), kSearchTabTag, L"0010VeskSearch");
    CreateMainSearchRibbonGroup(searchTab).Setup();
    if (GetContext().GetCity().HasTransportNetwork() || GetContext().GetCity().HasRoadNetwork())
        CreateRouteSearchRibbonGroup(searchTab).Setup();
    CreatePrintPreviewTab(GetContext(), *this);
    m_otherTab = TabByTag(kPrintPreviewTabTag);
    ShowTabsOfMode();

    AddShellMenuEntries(GetContext());
    AddUpdateCommands(GetContext());
    Feedback::AddMainMenuCommand(GetContext());
    AddHelpMenuEntries(GetContext());
    GetAppMenu().Add({.placementCode = AppMenuPlace::kExit,
                      .tag = L"Vesk.AppMenu.Exit",
                      .caption = FrameText::kExit,
                      .icon = kExitIcon,
                      .run = [] { OpenFrames::Instance().RequestExit(); }});
}

void VeskMainRibbonBar::OnTabChanged() {
    // While all tabs are being removed, each in turn becomes the current one.
    if (const CXTPRibbonTab* tab = GetCurrentTab(); tab && !GetTaggedTabs().empty())
        GetContext().GetUiElementsCounter().Count(tab->GetTag());
}

void VeskMainRibbonBar::Close() {
    m_commandBars.ClosePopups();
    GetControls().RemoveAll();
    m_appMenu.RemoveAllItems();
    RemoveAllTabs();
    Destroy();
}

void VeskMainRibbonBar::SetPrintPreviewMode(bool preview) {
    if (std::exchange(m_printPreviewMode, preview) == preview)
        return;
    m_commandBars.ClosePopups();
    CXTPRibbonTab& tab = *std::exchange(m_otherTab, GetCurrentTab());
    tab.SetVisible(true);
    SelectTab(tab);
    ShowTabsOfMode();
}

void VeskMainRibbonBar::ShowTabsOfMode() {
    for (VeskRibbonTab* tab : GetTaggedTabs()) {
        const bool isOfMode = (tab->GetTag() == kPrintPreviewTabTag) == m_printPreviewMode;
        if (const bool shown = isOfMode && !tab->IsEmpty(); shown != tab->IsVisible())
            tab->SetVisible(shown);
        tab->HideEmptyGroups();
    }
}

bool VeskMainRibbonBar::IsOnHiddenTab(const CXTPControl& control) const {
    return std::ranges::any_of(GetTabs(), [&](const auto& tab) {
        return !tab->IsVisible() && std::ranges::any_of(tab->GetGroups(), [&](const auto& group) {
            return group->GetControls().IndexOf(control) >= 0;
        });
    });
}

AppMenu& VeskMainRibbonBar::GetSettingsMenu() {
    return m_appMenu.GetSubMenu(AppMenuPlace::kSettings, FrameText::kSettingsMenu, kSettingsIcon);
}

AppMenu& VeskMainRibbonBar::GetHelpMenu() {
    return m_appMenu.GetSubMenu(AppMenuPlace::kHelp, FrameText::kHelpMenu, kHelpIcon);
}

void VeskMainRibbonBar::AddPluginHelp(const std::wstring& name, const std::wstring& helpFile, IUnknown* icon) {
    const std::wstring caption = EscapeMnemonics(name);
    const auto open = [help = std::weak_ptr(GetContext().GetHelp()), path = WideToAnsi(helpFile)] {
        if (const auto viewer = help.lock())
            viewer->ShowHelp(nullptr, path);
    };
    const auto command = VeskUtil::MakeProxyVisibleCommand(open, {}, L"Vesk.PluginHelp." + name, caption, {}, icon);
    GetHelpMenu().GetSubMenu(AppMenuPlace::kPluginHelp, FrameText::kPluginHelp, 0).AddItem(command.Get());
}

std::wstring VeskMainRibbonBar::TagOf(const CXTPControl& control) const {
    return control.GetTag().empty() ? m_commandBars.GetActionTag(control.GetID()) : control.GetTag();
}

void VeskMainRibbonBar::RegisterQuickAccessControl(const CXTPControlPtr& control) {
    if (const std::wstring tag = TagOf(*control); !tag.empty())
        m_quickAccess.Register(tag, control);
}

bool VeskMainRibbonBar::CanAddToQuickAccess(const CXTPControl& control) const {
    VARIANT_BOOL allowed = VARIANT_TRUE;
    const auto options = m_commandBars.FindAction(control.GetID()).As<VeskCore::ICommandQuickAccessOptions>();
    if (options && FAILED(ApiCall([&] { return options->IsQuickAccessEnabled(&allowed); })))
        return false;
    return allowed && m_quickAccess.CanAdd(TagOf(control));
}

void VeskMainRibbonBar::OnControlContextMenu(CXTPControl& control, POINT screenPoint) {
    const std::wstring tag = TagOf(control);
    if (tag.empty())
        return;

    // The item's id is the number of its text.
    const bool onBar = GetControls().IndexOf(control) >= 0;
    const UINT item = onBar ? FrameText::kRemoveFromQuickAccess : FrameText::kAddToQuickAccess;
    CXTPPopupBar menu(&m_commandBars);
    menu.GetControls().AddButton(item, LoadStringResource(item)).SetEnabled(onBar || CanAddToQuickAccess(control));
    if (menu.TrackPopupMenu(screenPoint.x, screenPoint.y) != item || !Handle())
        return;

    m_commandBars.ClosePopups();
    if (onBar)
        m_quickAccess.Remove(tag);
    else
        m_quickAccess.Add(tag);
}

void VeskMainRibbonBar::OnIdleUpdate() {
    if (!Handle())
        return;
    ShowTabsOfMode(); // a plug-in may have added one
    m_quickAccess.Update();
    VeskRibbonBar::OnIdleUpdate();
}
