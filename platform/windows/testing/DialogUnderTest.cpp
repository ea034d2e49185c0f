#include "platform/windows/testing/DialogUnderTest.h"

#include <ranges>

namespace Testing {

DialogUnderTest::~DialogUnderTest() {
    thread.Run([&] { procedure = nullptr; });
    EndDialog(dialog, 0);
    drive.Settle();
}

void DialogUnderTest::Open(std::vector<DialogItem> items, SIZE size) {
    const auto note = [this](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> INT_PTR {
        dialog = window;
        if (message == WM_COMMAND)
            events.emplace_back(LOWORD(wParam), HIWORD(wParam));
        else if (message == WM_NOTIFY)
            events.emplace_back(static_cast<int>(wParam), reinterpret_cast<const NMHDR*>(lParam)->code);
        const INT_PTR answer = procedure ? procedure(window, message, wParam, lParam) : 0;
        return answer || message != WM_INITDIALOG ? answer : TRUE;
    };
    const DialogTemplate layout{.width = size.cx, .height = size.cy, .items = std::move(items), .inPixels = true};
    thread.Start([=] { DialogBoxIndirectW(layout, nullptr, note); });
    ASSERT_TRUE(IsWindowVisible(dialog));
    events.clear();
}

int DialogUnderTest::FocusedId() {
    int id = 0;
    thread.Run([&] {
        const HWND focus = GetFocus();
        id = GetDlgCtrlID(focus) ? GetDlgCtrlID(focus) : GetDlgCtrlID(GetParent(focus));
    });
    return id;
}

LRESULT DialogUnderTest::Send(int id, UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT answer = SendDlgItemMessageW(dialog, id, message, wParam, lParam);
    drive.Settle();
    return answer;
}

LRESULT DialogUnderTest::Send(int id, UINT message, WPARAM wParam, const void* lParam) {
    return Send(id, message, wParam, reinterpret_cast<LPARAM>(lParam));
}

POINT DialogUnderTest::In(HWND window, int x, int y) {
    POINT point{x, y};
    ClientToScreen(window, &point);
    return point;
}

void DialogUnderTest::Click(POINT point, MouseButton button) {
    drive.Advance(GetDoubleClickTime());
    drive.Click(point, button);
}

void DialogUnderTest::Drag(POINT from, POINT to) {
    drive.Advance(GetDoubleClickTime());
    drive.MoveMouse(from);
    drive.PressButton();
    drive.MoveMouse(to);
    drive.ReleaseButton();
}

void DialogUnderTest::Chord(std::initializer_list<int> keys) {
    for (const int key : keys)
        drive.PressKey(key);
    for (const int key : keys | std::views::reverse)
        drive.ReleaseKey(key);
}

DialogUnderTest::Events DialogUnderTest::Take(std::initializer_list<UINT> codes) {
    Events taken = std::exchange(events, {});
    std::erase_if(taken, [&](const Event& event) { return std::ranges::count(codes, event.second) == 0; });
    return taken;
}

HWND DialogUnderTest::Popup() const {
    HWND uppermost = nullptr;
    EnumWindows([&](HWND window) { return !IsWindowVisible(uppermost = window); });
    return uppermost == dialog ? nullptr : uppermost;
}

void DialogUnderTest::SavePicture(const std::string& name, HWND window) const {
    if (const char* folder = std::getenv("VESK_PICTURES"))
        CaptureWindow(window ? window : dialog).SavePng(std::string(folder) + "/controls-" + name + ".png");
}

} // namespace Testing
