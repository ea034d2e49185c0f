#pragma once

#include "platform/ribbon/CXTPRibbonGroup.h"

/// A page of the ribbon, with its groups from left to right.
class CXTPRibbonTab {
public:
    CXTPRibbonTab();
    virtual ~CXTPRibbonTab();
    CXTPRibbonTab(const CXTPRibbonTab&) = delete;
    CXTPRibbonTab& operator=(const CXTPRibbonTab&) = delete;

    const std::wstring& GetCaption() const { return Header().GetCaption(); }
    void SetCaption(std::wstring_view caption) { Header().SetCaption(caption); }

    const std::wstring& GetTag() const { return Header().GetTag(); }
    void SetTag(std::wstring tag) { Header().SetTag(std::move(tag)); }

    /// Hiding the current tab selects the first visible one.
    bool IsVisible() const { return Header().IsVisible(); }
    void SetVisible(bool visible);

    /// Before the group at `index`; at the end for an index that is none.
    void InsertGroup(std::shared_ptr<CXTPRibbonGroup> group, int index = CXTPControls::kAtEnd);
    void RemoveGroup(const CXTPRibbonGroup& group);
    const std::vector<std::shared_ptr<CXTPRibbonGroup>>& GetGroups() const { return m_groups; }

    /// Null until the tab is on a ribbon.
    CXTPRibbonBar* GetRibbonBar() const { return m_bar; }

private:
    friend class CXTPRibbonBar;

    void SetBar(CXTPRibbonBar* bar);
    CXTPControl& Header() const { return *m_header.GetAt(0); }

    CXTPRibbonBar* m_bar = nullptr;
    CXTPControls m_header{ControlPlace::ToolBar};
    std::vector<std::shared_ptr<CXTPRibbonGroup>> m_groups;
};
