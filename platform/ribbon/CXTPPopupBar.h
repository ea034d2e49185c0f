#pragma once

#include "platform/ribbon/CXTPCommandBar.h"

/// A menu: the drop-down of a control, or one that pops up on its own. It has a window only while it is open, which
/// stays on the screen and scrolls when it is higher. A click elsewhere closes it, and then does what it would have
/// done.
class CXTPPopupBar : public CXTPCommandBar {
public:
    explicit CXTPPopupBar(CXTPCommandBars* commandBars = nullptr);
    ~CXTPPopupBar() override;

    /// A menu with recursive clones of the controls.
    virtual std::shared_ptr<CXTPPopupBar> Clone() const;

    /// Replaces the controls by the items of a menu, with their states and sub-menus. The menu stays the caller's.
    void LoadMenu(HMENU menu);

    /// Closes other popups, opens this one at a point of the screen, and returns at once. It keeps off `exclude`, if it
    /// can. False without command bars.
    bool Popup(int x, int y, const RECT* exclude = nullptr);

    /// Opens the menu over what is open already, and runs a loop until it closes. Returns the id of the chosen control,
    /// which is not executed, or 0.
    UINT TrackPopupMenu(int x, int y, const RECT* exclude = nullptr);

    /// For CXTPControl::OnSetPopup: under the control, or beside it in a menu. An empty drop-down stays closed.
    bool PopupFrom(CXTPControl& control);

    void Close() { SetTrackingMode(false); }

    /// 0 leaves it to the content.
    int GetWidth() const { return m_width; }
    void SetWidth(int width);

    /// For CXTPControl::Execute: true when the bar is in TrackPopupMenu, and has closed with this control as its
    /// result.
    bool TakeChoice(const CXTPControl& control);

    CXTPControl* GetParentControl() const override { return m_parentControl; }
    bool IsPopup() const override { return true; }
    bool SetTrackingMode(bool tracking) override;
    bool OnKeyDown(UINT key) override;
    void OnPointer(std::optional<POINT> point) override;

    /// The last step of closing.
    virtual void DestroyWindow();

protected:
    CXTPPopupBar(CXTPCommandBars* commandBars, ControlPlace place);

    /// Before each opening: the moment to fill the bar. An exception goes to CXTPCommandBars::OnCommandFailed.
    virtual void OnBeforePopup() {}

    /// The size of the window, were there room. An empty one keeps the bar from opening.
    virtual SIZE Measure(HDC dc);

    /// For Arrange: makes the window as large as Measure asks and the screen allows, and returns that size.
    SIZE FitWindow(HDC dc);

    std::vector<CXTPControl*> Arrange(HDC dc, SIZE client) override;
    void DrawBackground(HDC dc, const RECT& client) override;
    void DrawForeground(HDC dc, const RECT& client) override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    /// The popup begins behind the rectangle, or else ends before it: below and above, or right and left.
    struct Anchor {
        RECT rect{};
        bool beside = false;
    };

    bool Open(const Anchor& anchor, CXTPControl* parentControl);
    void Unfold();
    void FollowSelectionWithSubMenu();
    void ScrollTo(int offset);
    void ScrollToSelection();
    int ScrollSignAt(POINT point) const;
    bool IsMenu() const { return m_place == ControlPlace::Menu; }

    ControlPlace m_place;
    CXTPControl* m_parentControl = nullptr;
    Anchor m_anchor;
    int m_width = 0;
    int m_scrollOffset = 0;
    int m_scrollRange = 0;
    bool m_unfolding = false;
    bool m_beingDestroyed = false;
    std::shared_ptr<UINT> m_choice; ///< only in TrackPopupMenu
};
