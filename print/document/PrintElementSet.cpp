#include "print/document/PrintElementSet.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "print/PrintContext.h"
#include "print/PrintPreviewTab.h"
#include "print/VeskPrintPreview.h"
#include "print/document/VeskPrintDrawer.h"
#include "print/elements/PrintElements.h"
#include "print/layout/IPrintTaskLayout.h"
#include "print/preview/PrintElementHilighter.h"
#include "print/preview/VeskPrintPreviewView.h"
#include "print/printer/PrinterLog.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"

#include <algorithm>

namespace {

constexpr COLORREF kSwitchedOn = RGB(255, 0, 0);
constexpr COLORREF kFullPageMap = RGB(104, 128, 55);

auto& AsContainer(const PrintElementPtr& element) {
    return dynamic_cast<Private::IPrintElementContainerInt&>(*element);
}

/// -1 when the container lacks it.
int IndexIn(const Private::IPrintElementContainerInt& container, const PrintElementPtr& element) {
    for (int index = 0; index < container.GetElementCount(); ++index)
        if (container.GetElement(index) == element)
            return index;
    return -1;
}

/// One that is on every page.
bool IsFixed(const PrintElementPtr& element) {
    const auto* properties = dynamic_cast<const Private::IPrintElementPropertiesInt*>(element.get());
    return properties && properties->IsFixed();
}

} // namespace

void PrintElementSet::Rebuild() {
    m_pendingChanges.clear();
    DirectoryCollection& directories = m_context.GetDirectoryCollection();
    m_root = CreateMainPrintElement(*this);
    m_elements[Information] = CreatePrintElementInformation(m_context);
    m_elements[Map] = CreateMapPrintElement(m_context);
    m_elements[Comment] = CreateCommentPrintElement(m_context.GetPrintPreview());
    m_elements[CalloutSet] = CreateCalloutSetPrintElement(*this, m_elements[Map]);
    m_elements[Directory] = CreateDirectoryPrintElement(*this, directories);
    m_elements[CriteriaLine] = CreateCriteriaLinePrintElement(directories, AsContainer(m_elements[Directory]));
    m_elements[Advertisement] = CreatePrintElementPrintAds(m_context.GetCity());

    for (const PrintElementPtr& element : m_elements)
        if (element)
            AsContainer(m_root).AddElement(element, true);
}

PrintElementPtr PrintElementSet::GetRoot() {
    if (!m_root)
        Rebuild();
    return m_root;
}

bool PrintElementSet::IsIncluded(const PrintElementPtr& element) const {
    const int index = m_root ? IndexIn(AsContainer(m_root), element) : -1;
    return index != -1 && AsContainer(m_root).IsElementVisible(index);
}

void PrintElementSet::SetIncluded(const PrintElementPtr& element, bool included, bool quiet) {
    const int index = m_root ? IndexIn(AsContainer(m_root), element) : -1;
    if (index == -1)
        return;
    AsContainer(m_root).SetElementVisible(index, included);
    if (element == m_elements[Map])
        AsContainer(m_root).SetElementVisible(IndexIn(AsContainer(m_root), m_elements[CalloutSet]), included);
    m_context.GetPrintContext().GetDrawer().ResetLayout();
    m_pendingChanges.push_back({element, included, quiet});
    m_context.GetPrintPreview().GetView().MarkForRefresh();
}

void PrintElementSet::ApplyPendingChanges() {
    const std::vector<Change> changes = std::exchange(m_pendingChanges, {});
    const auto root = std::dynamic_pointer_cast<Private::IPrintElementLayoutManagerInt>(m_root);
    const auto layout = root ? root->GetTaskLayout() : nullptr;
    if (changes.empty() || !layout)
        return;

    VeskPrintPreviewView& view = m_context.GetPrintPreview().GetView();
    const auto shown = std::ranges::find(changes, true, &Change::included);
    if (shown != changes.end() && !IsFixed(shown->element))
        if (const int page = layout->GetFirstPage(shown->element.get()); page != -1 && page != view.GetCurrentPage())
            view.SetPage(page);

    if (RuntimeOptions* options = m_context.GetRuntimeOptions(); options && !options->GetAnimationEnabled()->Get())
        return;
    for (const Change& change : changes)
        PointOut(change, root, view.GetHighlighter());
    view.GetHighlighter().StartTimer();
}

void PrintElementSet::PointOut(const Change& change, const LayoutSource& root,
                               PrintElementHilighter& highlighter) const {
    const VeskHidden::IPrintElement* element = change.element.get();
    if (!change.included || change.quiet)
        return highlighter.Remove(element);

    highlighter.Highlight(root, element, kSwitchedOn);
    if (const auto* map = dynamic_cast<const Private::IPrintElementMapInt*>(element)) {
        if (map->IsFullPage())
            highlighter.HighlightRect(root, element, map->GetVisibleFrame(), kFullPageMap);
        else
            highlighter.RemoveRect(element, map->GetVisibleFrame());
    }
}

bool PrintElementSet::IsInPreview() const {
    return m_context.GetViewModeSwitch().GetMode() == VeskCore::BaseFrameViewModePrintPreview;
}

void PrintElementSet::LayOutAnew() const {
    m_context.GetPrintContext().GetDrawer().ResetLayout();
    m_context.GetPrintPreview().GetView().Refresh();
}

void PrintElementSet::RepaintPreview(const RECT& place) const {
    InvalidateRect(m_context.GetPrintPreview().GetView().Handle(), &place, FALSE);
}

VeskRibbonGroup* PrintElementSet::FindCommandGroup() const {
    VeskRibbonTab* tab = m_context.GetFrame() ? m_context.GetMainRibbonBar().TabByTag(kPrintPreviewTabTag) : nullptr;
    return tab ? tab->GroupByTag(kPrintAreasGroupTag) : nullptr;
}

void PrintElementSet::InstallPreviewCommands() {
    VeskRibbonGroup* group = FindCommandGroup();
    if (!group)
        return;
    const PrintElementPtr root = GetRoot(); // stays, whatever the plug-ins' elements do
    const auto& elements = AsContainer(root);
    for (int index = 0; index < elements.GetElementCount(); ++index) {
        const PrintElementPtr element = elements.GetElement(index);
        auto* owner = dynamic_cast<Private::IPrintPreviewCustomCommandOwner*>(element.get());
        for (int i = 0; owner && i < owner->GetCustomCommandCount(); ++i)
            if (ComPtr<IUnknown> command = owner->GetCustomCommand(i))
                InstallPreviewCommand(*group, std::move(command));
    }
}

/// Without one of a plug-in's that can't describe itself the preview opens all the same.
void PrintElementSet::InstallPreviewCommand(VeskRibbonGroup& group, ComPtr<IUnknown> command) try {
    group.AddItem(command.Get());
    m_previewCommands.push_back(std::move(command));
} catch (const std::exception& error) {
    LogPrinterError(std::string("Can't show a command: ") + error.what());
}

void PrintElementSet::RemovePreviewCommands() {
    if (VeskRibbonGroup* group = FindCommandGroup())
        for (const ComPtr<IUnknown>& command : m_previewCommands)
            group->RemoveItem(command.Get());
    m_previewCommands.clear();
}
