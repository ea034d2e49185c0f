#pragma once

#include "platform/ribbon/CXTPCommandBar.h"
#include "platform/ribbon/CXTPControlPopup.h"
#include "platform/ribbon/CXTPRibbonTab.h"

/// A child window, placed by its owner: a row with the application button, the tabs and the quick access bar, and under
/// it the groups of the current tab. Alt or F10 enters it, Tab and the arrows move, Esc leaves.
///
/// GetControls holds the quick access bar: add clones to it. A derived class offers that in OnControlContextMenu, which
/// is called for commands in groups, in menus and, with the place QuickAccess, on that bar.
class CXTPRibbonBar : public CXTPCommandBar {
public:
    static constexpr int kHeight = 126;

    CXTPRibbonBar();
    ~CXTPRibbonBar() override;

    /// Makes the visible, still empty window, and becomes the ribbon of the command bars; false on failure.
    bool Create(CXTPCommandBars& commandBars, HWND parent, int id = 0);

    /// Give it a caption and a tag, and fill its GetCommandBar.
    CXTPControlPopup& GetApplicationButton() const;

    /// Before the tab at `index`; at the end for an index that is none. The first visible tab becomes the current one.
    void InsertTab(std::shared_ptr<CXTPRibbonTab> tab, int index = CXTPControls::kAtEnd);
    void RemoveTab(const CXTPRibbonTab& tab);
    const std::vector<std::shared_ptr<CXTPRibbonTab>>& GetTabs() const { return m_tabs; }

    /// Null without a visible tab.
    CXTPRibbonTab* GetCurrentTab() const { return m_currentTab; }

    /// A hidden tab, or one of another ribbon, is ignored.
    void SelectTab(CXTPRibbonTab& tab);

    /// The group that is drawn tinted to catch the eye; null for none.
    const CXTPRibbonGroup* GetHighlightedGroup() const { return m_highlightedGroup; }
    void SetHighlightedGroup(const CXTPRibbonGroup* group);

    /// In the groups of all tabs; null when there is none.
    CXTPControl* FindControl(UINT id) const;

    /// What Alt does: selects the application button.
    void EnterByKeyboard();

    void OnIdleUpdate() override;

protected:
    /// After another tab has become the current one.
    virtual void OnTabChanged() {}

    std::vector<CXTPControl*> Arrange(HDC dc, SIZE client) override;
    void DrawBackground(HDC dc, const RECT& client) override;
    bool IsTabStop(const CXTPControl& control) const override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    friend class CXTPRibbonTab;

    void KeepCurrentTabVisible();
    void SetCurrentTab(CXTPRibbonTab* tab);
    std::vector<CXTPRibbonGroup*> VisibleGroups() const;
    int ArrangeTabs(HDC dc, int right, std::vector<CXTPControl*>& shown);
    void ArrangeQuickAccess(HDC dc, int left, int right, std::vector<CXTPControl*>& shown);
    static std::vector<int> CollapseGroups(HDC dc, const std::vector<CXTPRibbonGroup*>& groups, int room);
    void ArrangeGroups(HDC dc, int width, std::vector<CXTPControl*>& shown);

    CXTPControls m_applicationButton{ControlPlace::ToolBar, this};
    CXTPControls m_overflowButton{ControlPlace::ToolBar, this};
    std::vector<std::shared_ptr<CXTPRibbonTab>> m_tabs;
    CXTPRibbonTab* m_currentTab = nullptr;
    const CXTPRibbonGroup* m_highlightedGroup = nullptr;
};
