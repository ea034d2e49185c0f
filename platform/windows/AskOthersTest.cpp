#include "platform/windows/AskOthers.h"

#include "platform/windows/TestDrive.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "platform/windows/testing/NotingWindow.h"
#include "testing/Eventually.h"

#include <gmock/gmock.h>

#include <future>

namespace {

using namespace std::chrono_literals;
using Platform::AskOthers;
using Testing::Eventually;

constexpr UINT kAsk = WM_USER + 1, kAnswer = WM_USER + 2;

/// A window that asks somebody at each kAsk, and goes on at once.
class Asking : public testing::Test {
protected:
    Asking() {
        window.On(kAsk, [this] {
            given = AskOthers([answer = answer.get_future().share()] { return answer.get(); }, 1h);
            hadGoneOn = Platform::HasUserGoneOn();
            isOver = true;
        });
        thread.Run([this] { window.Show({0, 0, 100, 100}); });
    }
    ~Asking() override {
        thread.Run([this] { window.Destroy(); });
    }

    std::promise<std::string> answer;
    std::optional<std::string> given;
    bool hadGoneOn = false;
    std::atomic<bool> isOver = false;
    Testing::NotingWindow window;
    WindowThread thread;
};

TEST_F(Asking, TheWindowLivesUntilTheAnswerComes) {
    window.On(kAnswer, [this] { answer.set_value("ответ"); });
    PostMessageW(window.Handle(), kAsk, 0, 0);
    PostMessageW(window.Handle(), kAnswer, 0, 0);
    EXPECT_TRUE(Eventually([this] { return isOver.load(); }));
    EXPECT_EQ(given, "ответ");
}

TEST_F(Asking, WhoGoesOnWaitsNoLongerAndOnlyThenIsHeard) {
    const HWND handle = window.Handle();
    const std::pair<UINT, std::function<void()>> actions[] = {
        {WM_KEYDOWN, [=] { Platform::ReportInput({.message = WM_KEYDOWN, .window = handle, .code = 'A'}); }},
        {WM_LBUTTONDOWN,
         [=] {
             Platform::ReportInput({.message = WM_LBUTTONDOWN, .window = handle, .point{{5, 5}}});
         }},
        {WM_CLOSE, [=] { Platform::ReportCloseRequest(handle); }}};
    for (const auto& [message, act] : actions) {
        answer = {};
        isOver = hadGoneOn = false;
        std::atomic<int> heardAfterwards = -1;
        window.On(message, [&] { heardAfterwards = isOver; });
        PostMessageW(handle, kAsk, 0, 0);
        act();
        EXPECT_TRUE(Eventually([&] { return heardAfterwards != -1; })) << message;
        EXPECT_TRUE(heardAfterwards && hadGoneOn) << message;
        EXPECT_EQ(given, std::nullopt) << message;
        answer.set_value("слишком поздно");
    }
}

TEST(AskOthers, GivesUpInTimeAndPassesFailuresOn) {
    const auto silent = std::make_shared<std::promise<int>>();
    EXPECT_EQ(AskOthers([=] { return silent->get_future().get(); }, 1ms), std::nullopt);
    silent->set_value(0);
    EXPECT_THROW(AskOthers([]() -> int { throw std::runtime_error("refused"); }, 1h), std::runtime_error);
}

} // namespace
