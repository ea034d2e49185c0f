#include "ui/frame/ribbon/VeskRibbonTab.h"

#include "core/Exceptions.h"
#include "ui/search/VeskSearchGroup.h"

VeskRibbonTab::VeskRibbonTab(BaseViewThreadContext& context, std::wstring tag)
    : WrapperContentBase(*this), m_context(context) {
    SetTag(std::move(tag));
}

void VeskRibbonTab::BeginClaim(std::wstring_view caption, std::wstring placementCode) {
    m_claim = {};
    m_placementCode = std::move(placementCode);
    SetCaption(caption);
}

void VeskRibbonTab::HideEmptyGroups() const {
    for (VeskRibbonGroup* group : m_groups)
        group->SetVisible(!group->IsEmpty());
}

VeskRibbonGroup* VeskRibbonTab::GroupByTag(std::wstring_view tag) const {
    if (tag.empty())
        throw Tesvil::exception("invalid argument");
    const auto found = std::ranges::find(m_groups, tag, &VeskRibbonGroup::GetTag);
    return found == m_groups.end() ? nullptr : *found;
}

VeskRibbonGroupExternal& VeskRibbonTab::CreateGroupSimple(const std::wstring& caption, const std::wstring& tag,
                                                          const std::wstring& placementCode) {
    return AddGroup<VeskRibbonGroupExternal>(caption, tag, placementCode);
}

VeskRibbonGroupInfoPositioningExternal& VeskRibbonTab::CreateGroupInfoPositioning(const std::wstring& caption,
                                                                                  const std::wstring& tag,
                                                                                  const std::wstring& placementCode) {
    return AddGroup<VeskRibbonGroupInfoPositioningExternal>(caption, tag, placementCode);
}

VeskSearchGroupExternal& VeskRibbonTab::CreateGroupSearch(const std::wstring& caption, const std::wstring& tag,
                                                          const std::wstring& placementCode) {
    return AddGroup<VeskSearchGroupExternal>(caption, tag, placementCode);
}

void VeskRibbonTab::ClaimGroup(std::wstring_view caption, std::wstring_view tag, std::wstring_view placementCode) {
    if (caption.empty() || tag.empty() || placementCode.empty())
        throw Tesvil::exception("invalid arguments");
    VeskRibbonGroup* const left = GroupByTag(tag);
    if (!left)
        return;
    // Others may have put their own commands into it.
    if (!left->GetClaim().HasEnded() || !left->IsEmpty())
        throw Tesvil::exception("duplicate group tag");
    std::erase(m_groups, left);
    RemoveGroup(*left);
}

void VeskRibbonTab::Insert(std::shared_ptr<VeskRibbonGroup> group) {
    const auto next =
        std::ranges::lower_bound(m_groups, group->GetPlacementCode(), {}, &VeskRibbonGroup::GetPlacementCode);
    const int index = next - m_groups.begin();
    m_groups.insert(next, group.get());
    InsertGroup(std::move(group), index);
}
