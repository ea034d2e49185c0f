#include "plugins/layers/forms/MessageHold.h"

#include <gtest/gtest.h>

using namespace LumoLayer;

namespace {

/// What a city has, with a control in its window that may close it.
struct City {
    CallbackWindow window{DefWindowProcW};
    CallbackWindow control{[this](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
                               if (message != WM_COMMAND)
                                   return DefWindowProcW(window, message, wParam, lParam);
                               onCommand();
                               return ++commands;
                           },
                           {.style = WS_CHILD, .parent = window.Handle()}};
    std::function<void()> onCommand;
    LRESULT commands = 0;
    MessageHold hold;
};

TEST(MessageHold, LetsHandlersOutlastTheirCity) {
    auto city = std::make_shared<City>();
    const std::weak_ptr<City> watched = city;
    city->hold.Attach(city->window.Handle(), city);
    city->onCommand = [&] {
        city = nullptr;
        EXPECT_FALSE(watched.expired());
    };
    const HWND control = city->control.Handle();
    EXPECT_EQ(SendMessageW(control, WM_COMMAND, 0, 0), 1);
    EXPECT_TRUE(watched.expired());
    EXPECT_FALSE(IsWindow(control));
}

} // namespace
