#pragma once

#include "ui/frame/ribbon/AppMenu.h"
#include "ui/frame/ribbon/QuickAccessBar.h"
#include "ui/frame/ribbon/VeskRibbonBar.h"

namespace XTPExt {
class VeskCommandBars;
}

/// The ribbon of a city's frame, with the application menu and the quick access bar.
class VeskMainRibbonBar final : public VeskRibbonBar {
public:
    static constexpr const wchar_t* kSearchTabTag = L"Vesk.SearchTab";

    VeskMainRibbonBar(BaseViewThreadContext& context, XTPExt::VeskCommandBars& commandBars);

    /// Adds the program's own tabs, groups and menu entries, once the frame has all its parts.
    void CreateRibbon();
    /// Lets go of all tabs and commands, and destroys the window.
    void Close();

    /// Shows the tab of the print preview in place of all others, or these again. Commands of a hidden tab leave the
    /// quick access bar too.
    void SetPrintPreviewMode(bool preview);

    AppMenu& GetAppMenu() { return m_appMenu; }
    /// These two appear in the menu with the first request.
    AppMenu& GetSettingsMenu();
    AppMenu& GetHelpMenu();

    /// Adds an entry named after a plug-in that opens its help file. The icon is an IRaster, an IRasterBag or null.
    void AddPluginHelp(const std::wstring& name, const std::wstring& helpFile, IUnknown* icon);

    /// Lets the control be put on the quick access bar while it lives, if it or its command has a tag.
    void RegisterQuickAccessControl(const CXTPControlPtr& control);
    /// It, or another control of its tag, is registered and not on the bar yet, and its command does not refuse.
    bool CanAddToQuickAccess(const CXTPControl& control) const;

    /// The menu of a right click on a command, wherever that is shown: adds it to the bar, or takes it off. Returns
    /// when the menu has closed.
    void OnControlContextMenu(CXTPControl& control, POINT screenPoint) override;
    void OnIdleUpdate() override;

private:
    void OnTabChanged() override;
    std::wstring TagOf(const CXTPControl& control) const;
    void ShowTabsOfMode();
    bool IsOnHiddenTab(const CXTPControl& control) const;

    XTPExt::VeskCommandBars& m_commandBars;
    QuickAccessBar m_quickAccess{GetControls(), [this](const CXTPControl& control) { return IsOnHiddenTab(control); }};
    AppMenu m_appMenu;
    bool m_printPreviewMode = false;
    /// The current one of the other mode.
    CXTPRibbonTab* m_otherTab = nullptr;
};
