#include "print/PrintPreviewTab.h"

#include "api/idl/Menus.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/text/StringResource.h"
#include "print/commands/PreviewCommands.h"
#include "strings/PrintText.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"

namespace {

VeskRibbonGroup& AddGroup(VeskRibbonTab& tab, UINT caption, const wchar_t* tag, const wchar_t* placementCode) {
    return tab.AddGroup<VeskRibbonGroup>(LoadStringResource(caption), tag, placementCode);
}

void AddLargeButton(VeskRibbonGroup& group, const ComPtr<IUnknown>& command) {
    group.AddItem(command.Get()).SetStyle(ButtonStyle::IconAndCaptionBelow);
}

} // namespace

void CreatePrintPreviewTab(BaseViewThreadContext& context, VeskMainRibbonBar& ribbon) {
    VeskPrintPreview& preview = context.GetPrintPreview();
    VeskActionContainer& actions = context.GetActionContainer();
    FrameModeSwitcher& modes = context.GetViewModeSwitch();
    VeskRibbonTab& tab =
        ribbon.AddTab(LoadStringResource(PrintText::kPreviewTab), kPrintPreviewTabTag, L"0020VeskPrintPreview");

    VeskRibbonGroup& print = AddGroup(tab, PrintText::kPrintGroup, L"Vesk.PrintPreview.Print", L"0010Print");
    AddLargeButton(print, MakePrintCommand(preview));
    AddLargeButton(print, MakePrintParamsCommand(preview));

    VeskRibbonGroup& page = AddGroup(tab, PrintText::kPageGroup, L"Vesk.PrintPreview.PageParams", L"0020PageParams");
    page.AddItem(MakeMarginsButton(actions, preview).Get());
    page.AddItem(MakeOrientationButton(actions).Get());
    page.AddItem(MakePageSizeButton(actions).Get());

    VeskRibbonGroup& view = AddGroup(tab, PrintText::kViewGroup, L"Vesk.PrintPreview.View", L"0030View");
    view.AddItem(MakePrevPageCommand(preview).Get()).SetStyle(ButtonStyle::Icon);
    view.AddItem(MakeNextPageCommand(preview).Get()).SetStyle(ButtonStyle::Icon);
    AddLargeButton(view, MakeCloseCommand(modes));

    // The document's elements add theirs. It is the first group to collapse, and the only one down to the least window.
    VeskRibbonGroup& areas = AddGroup(tab, PrintText::kAreasGroup, kPrintAreasGroupTag, L"0040Areas");
    areas.AddItem(MakeCommentCommand(preview).Get());

    const ComPtr<IUnknown> open = MakePrintMenuCommand(modes);
    ribbon.GetAppMenu().AddItem(open.Get());
    Tell(&context.GetAcceleratorTable(), &VeskCore::IControlSet::AddControl, open);
}
