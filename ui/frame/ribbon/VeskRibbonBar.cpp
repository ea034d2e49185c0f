#include "ui/frame/ribbon/VeskRibbonBar.h"

#include "core/Exceptions.h"
#include "platform/ribbon/CXTPCommandBars.h"

VeskRibbonBar::VeskRibbonBar(BaseViewThreadContext& context, CXTPCommandBars& commandBars)
    : WrapperContentBase(*this), m_context(context) {
    if (!Create(commandBars, commandBars.GetSite()))
        throw Tesvil::exception("can't create ribbon bar");
}

VeskRibbonTab& VeskRibbonBar::AddTab(const std::wstring& caption, const std::wstring& tag,
                                     const std::wstring& placementCode) {
    if (caption.empty() || tag.empty() || placementCode.empty())
        throw Tesvil::exception("invalid arguments");
    VeskRibbonTab* const left = TabByTag(tag);
    if (left && !left->GetClaim().HasEnded())
        throw Tesvil::exception("duplicate tab tag");

    const auto tab = left ? left->shared_from_this() : std::make_shared<VeskRibbonTab>(m_context, tag);
    const bool isCurrent = GetCurrentTab() == tab.get();
    std::erase(m_tabs, left);
    RemoveTab(*tab);
    tab->BeginClaim(caption, placementCode);
    Insert(tab);
    if (isCurrent)
        SelectTab(*tab);
    return *tab;
}

void VeskRibbonBar::Insert(const std::shared_ptr<VeskRibbonTab>& tab) {
    const auto next = std::ranges::lower_bound(m_tabs, tab->GetPlacementCode(), {}, &VeskRibbonTab::GetPlacementCode);
    const int index = next - m_tabs.begin();
    m_tabs.insert(next, tab.get());
    InsertTab(tab, index);
}

VeskRibbonTab* VeskRibbonBar::TabByTag(std::wstring_view tag) const {
    if (tag.empty())
        throw Tesvil::exception("invalid argument");
    const auto found = std::ranges::find(m_tabs, tag, &VeskRibbonTab::GetTag);
    return found == m_tabs.end() ? nullptr : *found;
}

void VeskRibbonBar::RemoveAllTabs() {
    for (const VeskRibbonTab* tab : std::exchange(m_tabs, {}))
        RemoveTab(*tab);
}
