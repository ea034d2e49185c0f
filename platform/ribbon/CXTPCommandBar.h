#pragma once

#include "platform/ribbon/CXTPControls.h"

/// A window that lays out and draws controls, and gives them mouse and keyboard: a ribbon, a tool bar or a popup.
///
/// A bar is "tracking" while it has the keyboard: it is an open popup, or one of its controls is selected. Keys then go
/// to the innermost such bar, though the focus stays where it was until a control with a window is reached.
class CXTPCommandBar : public WindowObject {
public:
    ~CXTPCommandBar() override;

    /// Null before they are set, and after their end. A drop-down gets those of its control when it opens.
    CXTPCommandBars* GetCommandBars() const { return m_commandBars; }
    void SetCommandBars(CXTPCommandBars* commandBars);

    /// The window that gets the commands; null without command bars.
    HWND GetSite() const;

    /// That of the command bars, or else one in the system's colours.
    const CXTPPaintManager& GetPaintManager() const;

    CXTPControls& GetControls() { return m_controls; }
    const CXTPControls& GetControls() const { return m_controls; }

    /// The control whose drop-down this bar is, while it is open.
    virtual CXTPControl* GetParentControl() const { return nullptr; }
    virtual bool IsPopup() const { return false; }

    /// The outermost bar of the chain of open drop-downs that this one is in.
    CXTPCommandBar& GetRootBar();

    void Redraw() const;

    /// The bar is laid out and repainted before it is next seen or used.
    void DelayLayout();

    /// Carries out a delayed layout now.
    void UpdateLayout();

    /// In the order of the Tab key.
    const std::vector<CXTPControl*>& GetShownControls();
    CXTPControl* HitTest(POINT point);

    bool IsTracking() const { return m_tracking; }

    /// Switching off closes the bar's drop-downs and clears its selection, and closes a popup. False when the mode was
    /// already so, or the bar has no window or no command bars.
    virtual bool SetTrackingMode(bool tracking);

    CXTPControl* GetSelected() const { return m_selected; }
    CXTPControl* GetHot() const { return m_hot; }
    CXTPControl* GetPressed() const { return m_pressed; }
    CXTPControl* GetPoppedUp() const { return m_poppedUp; }

    /// Selecting a control starts tracking; one with a window takes the focus. Null only clears the selection.
    void SetSelected(CXTPControl* control);

    /// Opens the drop-down of one of the shown controls in place of another; false when it did not open.
    bool OpenPopup(CXTPControl& control);

    /// False when none was open.
    bool ClosePopup();

    /// Updates the state of all controls.
    virtual void OnIdleUpdate();

    /// A key that the focused control has left to the bar; true when it was used.
    virtual bool OnKeyDown(UINT key);

    /// Clicks the control whose mnemonic is the letter of a WM_CHAR, or on a key; false when there is none.
    virtual bool OnMnemonic(const MSG& message);

    /// The pointer is at a point of the client area, be it over a hosted window; or with none, elsewhere.
    virtual void OnPointer(std::optional<POINT> point);

    /// A right click on a control, or the menu key. A drop-down asks the bar that it hangs from; others do nothing.
    virtual void OnControlContextMenu(CXTPControl& control, POINT screenPoint);

protected:
    explicit CXTPCommandBar(ControlPlace place);

    /// Gives each control that is to be shown its rectangle, and returns them in the order of the Tab key.
    virtual std::vector<CXTPControl*> Arrange(HDC dc, SIZE client) = 0;

    /// All but the controls.
    virtual void DrawBackground(HDC dc, const RECT& client) = 0;

    /// Over the controls.
    virtual void DrawForeground(HDC, const RECT&) {}

    /// Whether Tab, Up and Down stop at a control that can be selected.
    virtual bool IsTabStop(const CXTPControl&) const { return true; }

    /// Selects the first or last control that the keyboard can reach, or with a step of 1 or -1 the next one.
    void SelectEnd(bool last);
    void SelectNext(int step);

    /// OpenPopup, with the first item selected.
    bool OpenPopupByKey(CXTPControl& control);

    /// For the destructor of a class that holds controls of its own: ends tracking and destroys the window.
    void Shut();

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    friend class CXTPControl;

    void ForgetControl(CXTPControl& control);
    void Paint();
    void SetHot(CXTPControl* control);
    void SetPressed(CXTPControl* control);
    void OnButtonDown(POINT point);
    void OnButtonUp(POINT point);
    void OnRightButtonUp(POINT point);
    void OnHostedCommand(HWND window, UINT code);
    void OnWindowClosing();
    void AppendParts(LPARAM parts) const;
    void AskForContextMenu(CXTPControl& control, POINT screenPoint);
    std::optional<ToolTip> ToolTipAt(POINT point);
    std::vector<CXTPControl*> TabStops();
    void SelectTowards(UINT arrowKey);
    void ClickByKey(CXTPControl& control);
    void EndTrackingIfUnused();

    CXTPCommandBars* m_commandBars = nullptr;
    std::vector<CXTPControl*> m_shown;
    CXTPControl* m_hot = nullptr;
    CXTPControl* m_pressed = nullptr;
    CXTPControl* m_selected = nullptr;
    CXTPControl* m_poppedUp = nullptr;
    bool m_tracking = false;
    bool m_needsLayout = true;
    CXTPControls m_controls;
};
