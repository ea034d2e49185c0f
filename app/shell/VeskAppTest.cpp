#include "app/shell/VeskApp.h"

#include "platform/objects/Guest.h"
#include "platform/windows/WindowObject.h"

#include <gtest/gtest.h>

namespace {

TEST(VeskApp, TakesNoteOfWhatItsWindowsThrowToPlugins) {
    CallbackWindow window([](HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
        return message == WM_USER ? throw std::logic_error("thrown to a plug-in")
                                  : DefWindowProcW(handle, message, wParam, lParam);
    });
    const auto plugin = std::make_shared<Platform::Guest>(nullptr);
    {
        const Platform::VisitScope visit({plugin.get()});
        SendMessageW(window.Handle(), WM_USER, 0, 0);
    }
    PostMessageW(window.Handle(), WM_NULL, 0, 0);
    VeskApp::Instance().RunUntilIdle();
    EXPECT_NO_THROW(Platform::ThrowKeptFailure());
}

} // namespace
