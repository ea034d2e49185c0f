#pragma once

#include "ui/frame/ribbon/VeskXTPControlContainer.h"

#include <functional>

/// Where the entries of the application menu stand, from the top. A line parts those that differ before the colon.
namespace AppMenuPlace {
constexpr const wchar_t* kOpenCity = L"0100open:0100";
constexpr const wchar_t* kRecentCities = L"0150recent:"; ///< followed by the city's number
constexpr const wchar_t* kPrint = L"1500Print:0500";
constexpr const wchar_t* kSettings = L"2000tools:0100";
constexpr const wchar_t* kPlugins = L"2000tools:0200";
constexpr const wchar_t* kUpdateCentre = L"2000tools:0300";
constexpr const wchar_t* kAddOrganisation = L"2000tools:0400";
constexpr const wchar_t* kHelp = L"3000help:0100";
constexpr const wchar_t* kExit = L"9000exit:0100";

// In the settings
constexpr const wchar_t* kGeneralSettings = L"0100settings:0100";
constexpr const wchar_t* kConnectionSettings = L"0100settings:0200";

// In the help menu
constexpr const wchar_t* kProgramHelp = L"0100help:0100";
constexpr const wchar_t* kPluginHelp = L"0100help:0200";
constexpr const wchar_t* kImprint = L"0200about:0100";
constexpr const wchar_t* kAbout = L"0200about:0200";
} // namespace AppMenuPlace

/// One of the program's own commands in a menu.
struct MenuEntry {
    std::wstring placementCode;
    std::wstring tag;
    UINT caption = 0;     ///< the number of a text
    UINT icon = 0;        ///< the number of a PNG resource, if any
    LONG accelerator = 0; ///< as ICommandAccelerator has it, if any
    UINT commandId = 0;   ///< the frame's WM_COMMAND for it, if it has a fixed one
    /// What it throws is told to the user.
    std::function<void()> run;
};

/// The application menu, or one of its sub-menus. AddItem takes command objects.
class AppMenu final : public VeskXTPControlContainer {
public:
    AppMenu(BaseViewThreadContext& context, CXTPControls& controls) : VeskXTPControlContainer(controls, &context) {}

    /// With its shortcut, which works wherever the focus is in the frame.
    void Add(MenuEntry entry);

    /// The sub-menu at that place, which is made at the first request: no menu is there before it gets an entry.
    AppMenu& GetSubMenu(const std::wstring& placementCode, UINT caption, UINT icon);
};
