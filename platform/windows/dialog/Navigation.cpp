#include "platform/windows/dialog/Navigation.h"

#include "platform/windows/Desktop.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/Letters.h"

using namespace Platform;

namespace {

using Handles = std::vector<HWND>;

constexpr LRESULT kPushButtonCodes = DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON;

Handles ChildrenOf(HWND handle) {
    return AskWindow(handle, [](const Window& window) { return HandlesOf(window.children); });
}

bool HasStyle(HWND control, DWORD style) {
    return GetWindowLongPtrW(control, GWL_STYLE) & style;
}

bool IsUsable(HWND control) {
    return HasStyle(control, WS_VISIBLE) && IsWindowEnabled(control);
}

LRESULT DialogCode(HWND control) {
    return SendMessageW(control, WM_GETDLGCODE, 0, 0);
}

bool IsRadioButton(HWND control) {
    return DialogCode(control) & DLGC_RADIOBUTTON;
}

bool IsChecked(HWND button) {
    return SendMessageW(button, BM_GETCHECK, 0, 0) == BST_CHECKED;
}

/// In tab order, with the controls of child dialogs in the place of those.
Handles ControlsOf(HWND dialog) {
    Handles controls;
    for (const HWND child : ChildrenOf(dialog)) {
        if ((GetWindowLongPtrW(child, GWL_EXSTYLE) & WS_EX_CONTROLPARENT) && IsUsable(child))
            std::ranges::copy(ControlsOf(child), std::back_inserter(controls));
        else
            controls.push_back(child);
    }
    return controls;
}

/// Going round, from the one after that which is or holds `current`. That one comes last.
Handles After(Handles controls, HWND current, bool backwards) {
    if (backwards)
        std::ranges::reverse(controls);
    const auto holder =
        std::ranges::find_if(controls, [&](HWND control) { return control == current || IsChild(control, current); });
    if (holder != controls.end())
        std::ranges::rotate(controls, holder + 1);
    return controls;
}

template <class Accepts>
HWND FirstOf(const Handles& controls, Accepts accepts) {
    const auto found = std::ranges::find_if(controls, accepts);
    return found == controls.end() ? nullptr : *found;
}

/// A group of radio buttons is one stop: its checked button, or else its first.
bool IsTabStop(HWND control) {
    if (!IsUsable(control))
        return false;
    if (!IsRadioButton(control))
        return HasStyle(control, WS_TABSTOP);
    Handles group = RadioGroupOf(control);
    std::erase_if(group, std::not_fn(IsUsable));
    const HWND checked = FirstOf(group, IsChecked);
    return control == (checked ? checked : group.front());
}

void Enter(HWND control) {
    if (!control)
        return;
    if (DialogCode(control) & DLGC_HASSETSEL)
        SendMessageW(control, EM_SETSEL, 0, -1);
    SetFocus(control);
}

void Click(HWND button) {
    SetFocus(button);
    SendMessageW(button, BM_CLICK, 0, 0);
}

void PressArrow(HWND dialog, HWND focus, bool backwards) {
    if (!IsRadioButton(focus))
        Enter(GetNextDlgTabItem(dialog, focus, backwards));
    else if (const HWND next = FirstOf(After(RadioGroupOf(focus), focus, backwards), IsUsable); next && next != focus)
        Click(next);
}

/// Clicks the push button that has the focus, or else the default one.
void PressEnter(HWND dialog, HWND focus) {
    const auto isDefault = [](HWND control) {
        return HasStyle(control, WS_VISIBLE) && (DialogCode(control) & DLGC_DEFPUSHBUTTON);
    };
    HWND button = DialogCode(focus) & kPushButtonCodes ? focus : FirstOf(ControlsOf(dialog), isDefault);
    if (button)
        SendMessageW(button, BM_CLICK, 0, 0);
    else if (button = GetDlgItem(dialog, IDOK); !button || IsWindowEnabled(button))
        SendMessageW(dialog, WM_COMMAND, IDOK, 0);
}

bool PressMnemonic(HWND dialog, const MSG& message) {
    const HWND control = FirstOf(After(ControlsOf(dialog), message.hwnd, false), [&](HWND candidate) {
        const LRESULT code = DialogCode(candidate);
        const bool labelled = (code & DLGC_BUTTON) || ((code & DLGC_STATIC) && !HasStyle(candidate, SS_NOPREFIX));
        return labelled && IsUsable(candidate) &&
               NamesLetter(message.message, message.wParam, MnemonicOf(GetWindowTextW(candidate)));
    });
    if (control && (DialogCode(control) & DLGC_STATIC))
        Enter(GetNextDlgTabItem(dialog, control, FALSE));
    else if (control)
        Click(control);
    return control != nullptr;
}

bool PressKey(HWND dialog, HWND focus, WPARAM key, LRESULT wanted) {
    if (key == VK_TAB && !(wanted & DLGC_WANTTAB))
        Enter(GetNextDlgTabItem(dialog, focus, IsKeyHeld(VK_SHIFT)));
    else if (key >= VK_LEFT && key <= VK_DOWN && !(wanted & DLGC_WANTARROWS))
        PressArrow(dialog, focus, key == VK_LEFT || key == VK_UP);
    else if (key == VK_RETURN)
        PressEnter(dialog, focus);
    else if (key == VK_ESCAPE)
        SendMessageW(dialog, WM_COMMAND, IDCANCEL, 0);
    else
        return false;
    return true;
}

/// False leaves the message to its window.
bool Navigate(HWND dialog, const MSG& message) {
    if (message.message == WM_SYSKEYDOWN)
        return PressMnemonic(dialog, message);
    if (message.message != WM_KEYDOWN && message.message != WM_CHAR)
        return false;
    const LRESULT wanted =
        SendMessageW(message.hwnd, WM_GETDLGCODE, message.wParam, reinterpret_cast<LPARAM>(&message));
    if (wanted & DLGC_WANTALLKEYS)
        return false;
    if (message.message == WM_CHAR)
        return (wanted & DLGC_BUTTON) && PressMnemonic(dialog, message);
    return PressKey(dialog, message.hwnd, message.wParam, wanted);
}

} // namespace

std::vector<HWND> Platform::RadioGroupOf(HWND control) {
    const Handles siblings = ChildrenOf(GetParent(control));
    const bool marked = std::ranges::any_of(siblings, [](HWND sibling) { return HasStyle(sibling, WS_GROUP); });
    const auto beginsGroup = [&](HWND sibling) {
        return marked ? HasStyle(sibling, WS_GROUP) : !IsRadioButton(sibling) && GetClassNameW(sibling) != WC_STATIC;
    };

    Handles group;
    bool reached = false;
    for (const HWND sibling : siblings) {
        if (beginsGroup(sibling)) {
            if (reached)
                break;
            group.clear();
        }
        reached |= sibling == control;
        if (IsRadioButton(sibling))
            group.push_back(sibling);
    }
    return group;
}

BOOL IsDialogMessageW(HWND dialog, const MSG* message) {
    if (message->hwnd != dialog && !IsChild(dialog, message->hwnd))
        return FALSE;
    if (!Navigate(dialog, *message)) {
        TranslateMessage(message);
        DispatchMessageW(message);
    }
    return TRUE;
}

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous) {
    return FirstOf(After(ControlsOf(dialog), control, previous), IsTabStop);
}

HWND GetDlgItem(HWND dialog, int id) {
    return FirstOf(ChildrenOf(dialog), [&](HWND child) { return GetDlgCtrlID(child) == id; });
}
