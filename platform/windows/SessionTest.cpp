#include "platform/windows/Session.h"

#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/WindowObject.h"
#include "testing/FreshProcess.h"

#include <gtest/gtest.h>

namespace {

TEST(Session, ItsEndCancelsOpenAndLaterQuestions) {
    Testing::InFreshProcess([] {
        TestDrive drive;
        const CallbackWindow program([](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
            if (message == WM_ENDSESSION)
                PostQuitMessage(0);
            else if (message == WM_USER)
                EndSession();
            return DefWindowProcW(window, message, wParam, lParam);
        });

        PostMessageW(program.Handle(), WM_USER, 0, 0);
        EXPECT_EQ(MessageBoxW(nullptr, L"Сохранить?", L"", MB_YESNOCANCEL), IDCANCEL);
        EXPECT_EQ(MessageBoxW(nullptr, L"Сохранить?", L"", MB_YESNOCANCEL), IDCANCEL);
        EXPECT_EQ(MessageBoxW(nullptr, L"Удалить?", L"", MB_YESNO), IDNO);
        EXPECT_EQ(MessageBoxW(nullptr, L"Продолжить?", L"", MB_OKCANCEL), IDCANCEL);
    });
}

} // namespace
