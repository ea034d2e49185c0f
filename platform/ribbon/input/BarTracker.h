#pragma once

#include "platform/ribbon/CXTPCommandBars.h"
#include "platform/ribbon/CXTPControl.h"
#include "platform/ribbon/input/WindowWatch.h"
#include "platform/windows/SecondClickGuard.h"

#include <optional>
#include <set>
#include <vector>

namespace Platform {

/// It is the ancestor, or one of its descendants.
bool IsInWindow(HWND window, HWND ancestor);

/// The bars that are tracking, from the outermost to the innermost, and the thread's input on its way to them.
class BarTracker {
public:
    explicit BarTracker(CXTPCommandBars& commandBars);

    // For CXTPCommandBar::SetTrackingMode.
    void Add(CXTPCommandBar& bar);
    void Remove(CXTPCommandBar& bar);

    bool IsTracking() const { return !m_bars.empty(); }
    bool IsInnermost(const CXTPCommandBar& bar) const { return IsTracking() && m_bars.back() == &bar; }

    /// The last input was a key: focus rings and the underlines of mnemonics are shown.
    bool IsUsingKeyboard() const { return m_usingKeyboard; }
    void SetUsingKeyboard(bool usingKeyboard);

    /// Ends the tracking of the bars that began after this one.
    void CloseAbove(const CXTPCommandBar& bar);
    void CloseAll();

    /// CloseAll, and back into the field from which Alt or F10 has led away.
    void Leave();

    /// A hosted window has taken the focus from this one.
    void NoteFocusOrigin(HWND window);
    void GiveFocusBack();

    /// The second half of a double click switches nothing back: a button that the first half has changed stays so, and
    /// a window that it has opened gets the keyboard back.
    void Click(CXTPControl& control, POINT point);

    void Trust(HWND window) { m_trusted.insert(window); }
    void Distrust(HWND window) { m_trusted.erase(window); }

private:
    /// What a click has met and left.
    struct LastClick {
        std::weak_ptr<CXTPControl> control;
        bool wasChecked = false;
        HWND activeAfter = nullptr;
    };

    bool HasSwitched(CXTPControl& control) const;
    bool OnInput(const MSG& message);
    void OnSiteMessage(UINT message, WPARAM wParam);
    void ClosePopups();

    void OnPointerMove(HWND window, POINT screenPoint);
    void OnButtonDown(HWND window);
    bool OnWheel(const MSG& message);

    bool OnKeyDown(const MSG& message);
    bool OnKeyUp(const MSG& message);
    bool OnCharacter(const MSG& message);
    bool OnKeyWhileTracking(const MSG& message);
    bool OnKeyLeftByBar(CXTPCommandBar& bar, const MSG& message);
    bool ToggleRibbon();

    CXTPRibbonBar* UsableRibbon() const;
    CXTPControl* FocusedControl() const;
    bool IsTypingInField() const;
    bool IsOnAnyBar(HWND window) const;

    CXTPCommandBars& m_commandBars;
    std::vector<CXTPCommandBar*> m_bars;
    std::set<HWND> m_trusted;
    HWND m_pointerWindow = nullptr;
    HWND m_focusOrigin = nullptr;
    HWND m_leftField = nullptr;
    bool m_usingKeyboard = false;
    bool m_altAlone = false;
    bool m_givingFocusBack = false;
    bool m_isSecondClick = false;
    LastClick m_lastClick;
    std::optional<SecondClickGuard> m_secondClickGuard;
    WindowWatch m_siteWatch;
    InputHook m_hook;
};

} // namespace Platform
