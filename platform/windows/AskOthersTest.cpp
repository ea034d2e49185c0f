#include "platform/windows/AskOthers.h"

#include "platform/windows/LastInput.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "platform/windows/testing/NotingWindow.h"
#include "platform/windows/tree/Window.h"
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
    const auto report = [=](UINT message) {
        if (message == WM_CLOSE)
            PostMessageW(handle, WM_CLOSE, 0, 0); // as the program itself does
        else
            Platform::ReportInput({.message = message, .window = handle, .code = 'A', .point{{5, 5}}});
    };
    // By then the thread sleeps, and only the action itself can wake it.
    constexpr auto kLater = 400ms;
    constexpr std::pair<UINT, std::chrono::milliseconds> kActions[] = {
        {WM_KEYDOWN, 0ms}, {WM_KEYDOWN, kLater}, {WM_LBUTTONDOWN, kLater}, {WM_MOUSEWHEEL, kLater}, {WM_CLOSE, kLater}};
    for (const auto& [message, delay] : kActions) {
        answer = {};
        isOver = hadGoneOn = false;
        std::atomic<int> heardAfterwards = -1;
        window.On(message, [&] { heardAfterwards = isOver; });
        PostMessageW(handle, kAsk, 0, 0);
        std::this_thread::sleep_for(delay);
        report(message);
        EXPECT_TRUE(Eventually([&] { return heardAfterwards != -1; })) << message;
        EXPECT_TRUE(heardAfterwards && hadGoneOn) << message;
        EXPECT_EQ(given, std::nullopt) << message;
        answer.set_value("слишком поздно");
    }
}

TEST_F(Asking, WhatIsPostedBehindInputWaitsOnlyForWhatTheUserHasDone) {
    PostMessageW(window.Handle(), kAsk, 0, 0);
    PostBehindInput(window.Handle(), WM_APP);
    EXPECT_TRUE(Eventually([this] { return window.Got({WM_APP, 0, 0}); }));
    EXPECT_FALSE(isOver);
    answer.set_value("ответ");
    EXPECT_TRUE(Eventually([this] { return isOver.load(); }));
}

TEST_F(Asking, WhoOnlySwitchesTheLayoutOrTheProgramStillWaits) {
    PostMessageW(window.Handle(), kAsk, 0, 0);
    for (const int key : {VK_SHIFT, VK_MENU, Platform::kForeignKey})
        Platform::ReportInput({.message = WM_KEYDOWN, .window = window.Handle(), .code = key});
    std::this_thread::sleep_for(400ms);
    answer.set_value("ответ");
    EXPECT_TRUE(Eventually([this] { return isOver.load(); }));
    EXPECT_EQ(given, "ответ");
}

TEST_F(Asking, AKeyThatIsHeldMeanwhileCountsOnce) {
    const HWND handle = window.Handle();
    PostMessageW(handle, kAsk, 0, 0);
    EXPECT_TRUE(Eventually([=] {
        const Platform::Lock lock = Platform::LockScheduler();
        return Platform::LookUp(handle)->queue->waitsForOthers != 0;
    }));
    for (const int key : {'A', 'A', 'A', 'B'})
        Platform::ReportInput({.message = WM_KEYDOWN, .window = handle, .code = key});
    std::string keys;
    EXPECT_TRUE(Eventually([&] {
        for (const Testing::Note& press : window.Take(WM_KEYDOWN))
            keys += static_cast<char>(press.wParam);
        return keys.ends_with('B');
    }));
    EXPECT_EQ(keys, "AB");
    answer.set_value("слишком поздно");
}

TEST(AskOthers, ThePatienceIsForEachAnswer) {
    const auto answerAfter = [](std::vector<std::chrono::milliseconds> pauses) {
        return [=](std::atomic<int>& answers) {
            for (const auto pause : pauses) {
                std::this_thread::sleep_for(pause);
                ++answers;
            }
        };
    };
    EXPECT_TRUE(Platform::AwaitAnswers(answerAfter({400ms, 400ms, 400ms}), 1s));
    EXPECT_FALSE(Platform::AwaitAnswers(answerAfter({100ms, 2s}), 500ms));
}

TEST(AskOthers, GivesUpInTimeAndPassesFailuresOn) {
    const auto silent = std::make_shared<std::promise<int>>();
    EXPECT_EQ(AskOthers([=] { return silent->get_future().get(); }, 1ms), std::nullopt);
    silent->set_value(0);
    EXPECT_THROW(AskOthers([]() -> int { throw std::runtime_error("refused"); }, 1h), std::runtime_error);
}

} // namespace
