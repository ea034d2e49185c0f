#include "app/shell/ShellMenu.h"

#include "api/host/plugins/dialog/CPluginsDialog.h"
#include "app/shell/RecentCities.h"
#include "app/shell/VeskApp.h"
#include "app/shell/cities/FileOpenBaseRibbonCmd.h"
#include "app/shell/options/VeskRuntimeOptionsDialog.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/connection/CConnectionOptionsDlg.h"
#include "strings/OptionsText.h"
#include "strings/PluginText.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"
#include "update/client/VeskUpdateClient.h"

namespace {

// Other programs send the frame these numbers (FROZEN.md).
constexpr UINT kGeneralSettingsCommand = 32808;
constexpr UINT kConnectionSettingsCommand = 32832;

// The frame can get a command while its view is still being opened.

void EditGeneralSettings(BaseViewThreadContext& context) {
    if (RuntimeOptions* options = context.GetRuntimeOptions())
        VeskRuntimeOptionsDialog(*options).DoModal();
}

void EditConnectionSettings(BaseViewThreadContext& context) {
    if (const VeskUtil::ConnectionOptions* options = context.GetConnectionOptions())
        if (CConnectionOptionsDlg(*options).DoModal() == IDOK && VeskApp::Instance().GetUpdates().HasUpdateClient())
            VeskApp::Instance().GetUpdates().GetUpdateClient()->RefreshPackagesCatalog();
}

void ManagePlugins(BaseViewThreadContext& context) {
    if (const PluginManagerImpl* manager = context.GetPluginManagerImpl())
        CPluginsDialog(manager->GetAllPlugins(), context.GetHelp()).DoModal();
}

} // namespace

void AddShellMenuEntries(BaseViewThreadContext& context) {
    VeskMainRibbonBar& ribbon = context.GetMainRibbonBar();
    ribbon.GetAppMenu().AddItem(VeskUtil::MakeCommand<FileOpenBaseRibbonCmd>().Get());
    ListRecentCities(ribbon.GetAppMenu(), context.GetBaseReference());

    ribbon.GetSettingsMenu().Add({.placementCode = AppMenuPlace::kGeneralSettings,
                                  .tag = L"Vesk.AppMenu.Options",
                                  .caption = OptionsText::kGeneral,
                                  .icon = OptionsText::kGeneral,
                                  .commandId = kGeneralSettingsCommand,
                                  .run = [&context] { EditGeneralSettings(context); }});
    ribbon.GetSettingsMenu().Add({.placementCode = AppMenuPlace::kConnectionSettings,
                                  .tag = L"Vesk.AppMenu.ConnectionOptions",
                                  .caption = OptionsText::kConnection,
                                  .icon = OptionsText::kConnection,
                                  .commandId = kConnectionSettingsCommand,
                                  .run = [&context] { EditConnectionSettings(context); }});
    ribbon.GetAppMenu().Add({.placementCode = AppMenuPlace::kPlugins,
                             .tag = L"Vesk.AppMenu.Plugins",
                             .caption = PluginText::kPlugins,
                             .icon = PluginText::kPlugins,
                             .run = [&context] { ManagePlugins(context); }});
}
