#include "app/view/StartUpProgress.h"

#include "platform/windows/WindowObject.h"
#include "testing/ErrorOf.h"

#include <gmock/gmock.h>

namespace {

struct StartUpProgressTest : testing::Test {
    LRESULT OnMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message != kStartUpProgressMessage)
            return DefWindowProcW(window, message, wParam, lParam);
        const auto& report = *reinterpret_cast<const StartUpReport*>(wParam);
        shown.push_back(std::to_wstring(report.percent) + L" " + report.text + (report.final ? L"." : L""));
        return goOn;
    }

    std::vector<std::wstring> shown;
    bool goOn = true;
    CallbackWindow dialog{std::bind_front(&StartUpProgressTest::OnMessage, this)};
    StartUpProgress progress{dialog.Handle()};
};

TEST_F(StartUpProgressTest, StepsShareTheirStage) {
    progress.ReportStepText(L"early", 40);
    progress.SetStage(L"a", 30, 45);
    progress.ReportStepText(L"", 50);
    progress.SetStage(L"b", 45, 67);
    progress.ReportStepText(L"far", 250);
    progress.SetStage(L"c", -1, 150);
    EXPECT_THAT(shown, testing::ElementsAre(L"40 : early", L"30 a", L"38 a", L"45 b", L"67 b: far", L"100 c"));
}

TEST_F(StartUpProgressTest, OnlyADialogCanStopTheStart) {
    goOn = false;
    EXPECT_EQ(Testing::ErrorOf([&] { progress.ReportStage(156, 45, 67); }),
              "Инициализация прервана пользователем на стадии Подготовка системы поиска");
    progress.ReportStepText(L"x", 0, true);
    progress.Finish(L"done");
    EXPECT_EQ(shown.back(), L"100 done.");

    goOn = true;
    dialog.Destroy();
    EXPECT_THROW(progress.ReportStepText(L"x", 0), InitializationAbortException);
    EXPECT_NO_THROW(StartUpProgress(nullptr).ReportStage(156, 45, 67));
}

} // namespace
