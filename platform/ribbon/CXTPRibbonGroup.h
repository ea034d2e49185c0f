#pragma once

#include "platform/ribbon/CXTPControls.h"

class CXTPRibbonBar;
class CXTPRibbonTab;

/// Controls over a caption, laid out by their GroupCell. When the ribbon lacks room, the group collapses into a button
/// whose popup holds clones of them.
class CXTPRibbonGroup {
public:
    CXTPRibbonGroup();
    virtual ~CXTPRibbonGroup();
    CXTPRibbonGroup(const CXTPRibbonGroup&) = delete;
    CXTPRibbonGroup& operator=(const CXTPRibbonGroup&) = delete;

    const std::wstring& GetCaption() const { return m_caption; }
    void SetCaption(std::wstring caption);

    const std::wstring& GetTag() const { return m_tag; }
    void SetTag(std::wstring tag);

    /// The collapsed group shows the icon of this id.
    UINT GetID() const;
    void SetID(UINT id);

    bool IsVisible() const { return m_visible; }
    void SetVisible(bool visible);

    CXTPControls& GetControls() { return m_controls; }
    const CXTPControls& GetControls() const { return m_controls; }

    /// The small button at the right of the caption, which shows its icon alone; null for none.
    CXTPControl* GetOptionsButton() const { return m_options.GetAt(0); }
    void SetOptionsButton(CXTPControlPtr button);

    /// Null until the group is on a tab, and that on a ribbon.
    CXTPRibbonTab* GetParentTab() const { return m_tab; }
    CXTPRibbonBar* GetRibbonBar() const;

    /// Both as of the ribbon's last layout. The rectangle is empty while the group is not shown.
    bool IsCollapsed() const { return m_collapsed; }
    const RECT& GetRect() const { return m_rect; }

    /// Selects the group's tab, opens the group if it is collapsed, and gives the focus to the control, or to its clone
    /// in the popup; with null, to the first control that can take it.
    void BringIntoView(const CXTPControl* control);

    /// Updates the state of the controls.
    virtual void OnIdleUpdate();

private:
    friend class CXTPRibbonBar;
    friend class CXTPRibbonTab;

    void SetBar(CXTPRibbonBar* bar);
    void DelayLayout() const;
    CXTPControl& CollapsedButton() const { return *m_collapsedButton.GetAt(0); }

    std::wstring m_caption;
    std::wstring m_tag;
    bool m_visible = true;
    bool m_collapsed = false;
    RECT m_rect{};
    CXTPRibbonTab* m_tab = nullptr;
    CXTPControls m_controls{ControlPlace::Group};
    CXTPControls m_options{ControlPlace::QuickAccess};
    CXTPControls m_collapsedButton{ControlPlace::Group};
};
