#include "ui/dialogs/HelpMenu.h"

#include "api/util/commands/Commands.h"
#include "app/view/BaseViewThreadContext.h"
#include "platform/windows/Input.h"
#include "strings/HelpText.h"
#include "ui/dialogs/about/CAboutDlg.h"
#include "ui/dialogs/about/CMediaImprintDlg.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"
#include "ui/help/CHelpSvc.h"

namespace {

// Other programs send the frame these numbers (FROZEN.md).
constexpr UINT kImprintCommand = 32843;
constexpr UINT kAboutCommand = 32810;
constexpr UINT kStandardAboutCommand = 57664;

} // namespace

void AddHelpMenuEntries(BaseViewThreadContext& context) {
    AppMenu& menu = context.GetMainRibbonBar().GetHelpMenu();
    menu.Add({.placementCode = AppMenuPlace::kProgramHelp,
              .tag = L"Vesk.AppMenu.Help",
              .caption = HelpText::kProgramHelp,
              .icon = HelpText::kProgramHelp,
              .accelerator = VeskUtil::MakeAccelerator(VK_F1),
              .run = [&] { context.GetHelp()->ShowHelp(nullptr, CHelpSvc::GetProgramHelpPath()); }});

    menu.Add({.placementCode = AppMenuPlace::kImprint,
              .tag = L"Vesk.AppMenu.Imprint",
              .caption = HelpText::kImprintItem,
              .commandId = kImprintCommand,
              .run = [&] { CMediaImprintDlg(context.GetCity()).DoModal(); }});

    menu.Add({.placementCode = AppMenuPlace::kAbout,
              .tag = L"Vesk.AppMenu.About",
              .caption = HelpText::kAboutItem,
              .icon = HelpText::kAboutItem,
              .commandId = kAboutCommand,
              .run = [&] { CAboutDlg(context).DoModal(); }});
    context.GetCommandBars().SetCommandAlias(kStandardAboutCommand, kAboutCommand);
}
