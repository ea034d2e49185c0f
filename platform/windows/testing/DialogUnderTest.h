#pragma once

#include "platform/windows/Controls.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/TestDrive.h"

#include <gtest/gtest.h>

namespace Testing {

/// A fixture with a modal dialog on a thread of its own, laid out in pixels, and a user to work it.
class DialogUnderTest : public testing::Test {
protected:
    /// A control's id, and the event of its WM_COMMAND or the code of its WM_NOTIFY.
    using Event = std::pair<int, UINT>;
    using Events = std::vector<Event>;

    static constexpr DWORD kField = WS_BORDER | WS_TABSTOP;

    ~DialogUnderTest() override;

    void Open(std::vector<DialogItem> items, SIZE size = {400, 300});

    HWND Item(int id) const { return GetDlgItem(dialog, id); }
    std::wstring Text(int id) const { return GetDlgItemTextW(dialog, id); }
    int FocusedId();

    /// Settles afterwards.
    LRESULT Send(int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
    LRESULT Send(int id, UINT message, WPARAM wParam, const void* lParam);

    /// On the screen: so far from the top left corner of a window's client area.
    static POINT In(HWND window, int x, int y);

    /// Never the second half of a double click.
    void Click(POINT point, MouseButton button = MouseButton::Left);
    void Drag(POINT from, POINT to);

    /// Taps the last key while the others are held.
    void Chord(std::initializer_list<int> keys);

    /// The events with one of these codes since the last call.
    Events Take(std::initializer_list<UINT> codes);

    /// The uppermost visible window, unless that is the dialog.
    HWND Popup() const;

    /// Of the dialog or another window with what lies over it, if VESK_PICTURES names a folder.
    void SavePicture(const std::string& name, HWND window = nullptr) const;

    TestDrive drive;
    HWND dialog = nullptr;
    DialogProcedure procedure; ///< May be set, to answer the dialog's messages.
    Events events;
    WindowThread thread;
};

} // namespace Testing
