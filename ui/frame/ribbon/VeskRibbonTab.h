#pragma once

#include "platform/ribbon/CXTPRibbonTab.h"
#include "ui/frame/ribbon/VeskRibbonGroup.h"

class RibbonTabCOMObject;
class VeskSearchGroupExternal;

/// A tab of the program's ribbon. Its groups stand in the plain order of their codes, a new one before its equals.
class VeskRibbonTab final : public CXTPRibbonTab,
                            public WrapperContentBase<VeskRibbonTab, RibbonTabCOMObject>,
                            public std::enable_shared_from_this<VeskRibbonTab> {
public:
    VeskRibbonTab(BaseViewThreadContext& context, std::wstring tag);

    /// For its maker, and for each who gets it after him.
    void BeginClaim(std::wstring_view caption, std::wstring placementCode);

    const std::wstring& GetPlacementCode() const { return m_placementCode; }
    const RibbonClaim& GetClaim() const { return m_claim; }

    /// Whether its groups are.
    bool IsEmpty() const { return std::ranges::all_of(m_groups, &VeskRibbonGroup::IsEmpty); }
    void HideEmptyGroups() const;

    /// Null when there is none. Throws Tesvil::exception for an empty tag.
    VeskRibbonGroup* GroupByTag(std::wstring_view tag) const;

    /// Makes a group of that class, which the tab owns. Throws Tesvil::exception for an empty text or a tag that the
    /// tab has already, and then makes none. An empty group whose maker has ended goes.
    template <std::derived_from<VeskRibbonGroup> Group>
    Group& AddGroup(const std::wstring& caption, const std::wstring& tag, const std::wstring& placementCode) {
        ClaimGroup(caption, tag, placementCode);
        const auto group = std::make_shared<Group>();
        group->Init(m_context, caption, tag, placementCode);
        Insert(group);
        return *group;
    }

    // The same for the groups of plug-ins.
    VeskRibbonGroupExternal& CreateGroupSimple(const std::wstring& caption, const std::wstring& tag,
                                               const std::wstring& placementCode);
    VeskRibbonGroupInfoPositioningExternal&
    CreateGroupInfoPositioning(const std::wstring& caption, const std::wstring& tag, const std::wstring& placementCode);
    /// It has no buttons yet.
    VeskSearchGroupExternal& CreateGroupSearch(const std::wstring& caption, const std::wstring& tag,
                                               const std::wstring& placementCode);

private:
    void ClaimGroup(std::wstring_view caption, std::wstring_view tag, std::wstring_view placementCode);
    void Insert(std::shared_ptr<VeskRibbonGroup> group);

    BaseViewThreadContext& m_context;
    RibbonClaim m_claim;
    std::wstring m_placementCode;
    std::vector<VeskRibbonGroup*> m_groups; ///< in the order of GetGroups, which owns them
};
