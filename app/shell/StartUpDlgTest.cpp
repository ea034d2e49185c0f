#include "app/shell/StartUpDlg.h"

#include "api/host/RootObject.h"
#include "api/idl/BaseView.h"
#include "app/shell/VeskApp.h"
#include "app/shell/startup/StartUpWindow.h"
#include "app/shell/testing/SplashTest.h"
#include "app/view/CommonFrame.h"
#include "app/view/OpenFrames.h"
#include "app/view/StartUpProgress.h"
#include "core/system/PostponedExec.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/ProgressBar.h"
#include "ui/help/CHelpSvc.h"

#include <gmock/gmock.h>

namespace {

using namespace VeskCore;
using testing::ElementsAre;
using testing::UnorderedElementsAre;
using Window = StartUpDlg::Window;

constexpr SIZE kTile{265, 162};
constexpr SIZE kStandardSize{558, 430};
constexpr POINT kCityArea{200, 25};
constexpr POINT kBackground{5, 200};

struct StartUpDlgTest : SplashTest {
    static void FinishLoading(const StartUpDlg& dialog) { StartUpProgress(dialog.Handle()).Finish(L"Готово"); }

    std::vector<std::wstring> ListedCities() {
        std::vector<std::wstring> items(SendDlgItemMessageW(Dialog(), Window::kCityChooser, CB_GETCOUNT, 0, 0));
        for (std::size_t item = 0; item < items.size(); ++item)
            SendDlgItemMessageW(Dialog(), Window::kCityChooser, CB_GETLBTEXT, item,
                                reinterpret_cast<LPARAM>(&items[item]));
        return items;
    }

    void PickCity(int item) {
        Click(kCityArea);
        m_drive.TapKey(VK_HOME);
        for (int step = 0; step < item; ++step)
            m_drive.TapKey(VK_DOWN);
        m_drive.TapKey(VK_RETURN);
    }

    std::vector<COLORREF> TileColours() {
        return {ColourAt(9, 87), ColourAt(9, 258), ColourAt(283, 87), ColourAt(283, 258)};
    }

    bool IsNextEnabled() { return IsWindowEnabled(GetDlgItem(Dialog(), Window::kNextButton)); }
};

TEST_F(StartUpDlgTest, NothingClosesItWhileLoadingAndEverythingAfterwards) {
    const std::function<void()> ways[] = {
        [&] { m_drive.TapKey(VK_ESCAPE); }, [&] { m_drive.TapKey(VK_RETURN); }, [&] { m_drive.CloseWindow(Dialog()); },
        [&] { Click({500, 25}); },          [&] { Click({300, 60}); },          [&] { Click(kBackground); },
    };
    const auto city = MakeCity(L"А", {kTile});
    for (const auto& close : ways) {
        const StartUpDlg dialog = StartUpDlg::Start(*city, true);
        StartUpProgress(dialog.Handle()).SetStage(L"Стадия", 30, 45);
        close();
        EXPECT_EQ(SendDlgItemMessageW(Dialog(), Window::kProgressBar, PBM_GETPOS, 0, 0), 30);

        FinishLoading(dialog);
        m_drive.Advance(60'000);
        ASSERT_TRUE(Dialog());
        close();
        EXPECT_FALSE(Dialog()) << &close - ways;
    }
}

TEST_F(StartUpDlgTest, TheCountdownClosesItUnlessTheChooserWasTouched) {
    for (const std::uint32_t seconds : {0, 5}) {
        const auto city = MakeCity(std::to_wstring(seconds), {kTile}, seconds);
        for (const bool touched : {false, true}) {
            const StartUpDlg dialog = StartUpDlg::Start(*city, true);
            if (touched)
                PickCity(0);
            FinishLoading(dialog);
            if (seconds > 0) {
                m_drive.Advance(seconds * 1000 - 1);
                EXPECT_TRUE(Dialog());
                m_drive.Advance(1);
            }
            EXPECT_EQ(Dialog() != nullptr, touched);
            EXPECT_FALSE(dialog.GetChosenBase());
        }
    }
}

TEST_F(StartUpDlgTest, TilesFillTheSlotsInAnyOrder) {
    const auto tilesOf = [&](const std::wstring& name, const std::vector<SIZE>& pictures) {
        const auto city = MakeCity(name, pictures);
        const StartUpDlg dialog = StartUpDlg::Start(*city, true);
        EXPECT_EQ(DialogSize(), kStandardSize);
        EXPECT_THROW(VeskCommon::OpenSettingsKeyRead(name)->GetDword(L"LastStartScreenBannerId"), std::exception);
        return pictures.size() == 1 ? std::vector{ColourAt(10, 88), ColourAt(545, 418)} : TileColours();
    };
    const COLORREF bare = RGB(204, 226, 215);
    EXPECT_THAT(tilesOf(L"Один", {{536, 331}}), ElementsAre(ColourOf(1), ColourOf(1)));
    EXPECT_THAT(tilesOf(L"Два", {kTile, kTile}), ElementsAre(testing::Ne(bare), testing::Ne(bare), bare, bare));
    EXPECT_THAT(tilesOf(L"Три", {kTile, {0, 0}, kTile}), UnorderedElementsAre(ColourOf(1), ColourOf(3), bare, bare));
    EXPECT_THAT(tilesOf(L"Шесть", std::vector(6, kTile)),
                UnorderedElementsAre(ColourOf(1), ColourOf(2), ColourOf(3), ColourOf(4)));
}

TEST_F(StartUpDlgTest, SinglePicturesTakeTurnsAndSizeTheWindow) {
    const auto city = MakeCity(L"Большой", {{600, 400}, {500, 300}, {400, 200}});
    VeskCommon::OpenSettingsKeyWrite(L"Большой")->SetDword(L"LastStartScreenBannerId", 3);
    for (const auto& [row, size] : {std::pair(1, SIZE{614, 492}), std::pair(2, SIZE{514, 392})}) {
        const StartUpDlg dialog = StartUpDlg::Start(*city, true);
        EXPECT_EQ(DialogSize(), size);
        EXPECT_EQ(GetWindowCentre(Dialog()), GetWindowCentre());
        EXPECT_EQ(ColourAt(7, 85), ColourOf(row));
        EXPECT_EQ(ColourAt(0, 0), kDesktopColour);
        EXPECT_EQ(ColourAt(size.cx - 1, 200), RGB(54, 99, 91));
    }
}

TEST_F(StartUpDlgTest, TheListHoldsTheLatestEditionOfEachCityThatCanBeOpened) {
    const auto city = MakeCity(L"Б", {kTile});
    for (const auto& [file, header] : {std::pair("1", Header(L"А")),
                                       {"2", Header(L"А", VeskData::kMinVersionDate + 31)},
                                       {"3", Header(L"В", VeskData::kMinBaseDate)}})
        TryFindBase(*m_bases.Get(), WriteCity(file, header));

    const wchar_t* link = L"Другие города на vesk.test";
    {
        const StartUpDlg dialog = StartUpDlg::Start(*city, true);
        EXPECT_THAT(ListedCities(), ElementsAre(L"Б /декабрь 2011", L"А /январь 2012", link));
    }
    const StartUpDlg dialog = StartUpDlg::Start(*city, false);
    EXPECT_THAT(ListedCities(), ElementsAre(L"Б /декабрь 2011", link));
}

TEST_F(StartUpDlgTest, APickStopsTheLoadingAtAnyReportAndARestartBeginsAnew) {
    const auto first = MakeCity(L"А", {{600, 400}}, 0), second = MakeCity(L"Б", {}, 0);
    const auto pathOf = [](const auto& city) { return Ask(city->GetBaseReference(), &IBaseReference::get_FullPath); };
    const StartUpDlg dialog = StartUpDlg::Start(*first, true);

    PickCity(1);
    EXPECT_THROW(StartUpProgress(dialog.Handle()).SetStage(L"Стадия", 0, 10), InitializationAbortException);
    // The last report cannot be refused, so the pick must end the wait that follows it.
    FinishLoading(dialog);
    EXPECT_FALSE(IsNextEnabled());
    dialog.WaitPumpingMessages();
    EXPECT_EQ(dialog.GetChosenBase(), pathOf(second));

    dialog.Restart(*second);
    EXPECT_FALSE(dialog.GetChosenBase());
    EXPECT_EQ(DialogSize(), kStandardSize);
    EXPECT_THAT(GetWindowTextW(Dialog()), testing::StartsWith(L"Б (декабрь 2011) - "));
    FinishLoading(dialog);
    EXPECT_TRUE(IsNextEnabled());

    PickCity(0);
    dialog.WaitPumpingMessages();
    EXPECT_EQ(dialog.GetChosenBase(), pathOf(first));
}

TEST_F(StartUpDlgTest, WithoutPicturesThereIsNoneAndNothingWaits) {
    const auto city = MakeCity(L"А", {});
    const StartUpDlg dialog = StartUpDlg::Start(*city, true);
    EXPECT_FALSE(dialog.Handle());
    dialog.WaitPumpingMessages();
}

/// Through the root object, with real cities.
struct StartUpRootTest : StartUpDlgTest {
    ~StartUpRootTest() override { CloseFrames(); }

    /// The user acts when the first report has been made. Returns the name of the city that has opened.
    std::wstring Open(const std::wstring& path, std::function<void()> user) {
        VeskCommon::PostponedExec later;
        later.Post(std::move(user));
        ComPtr<IBaseViewThread> view;
        if (FAILED(
                root->GetBaseView(TryFindBase(*m_bases.Get(), path).Get(), VARIANT_TRUE, VARIANT_TRUE, view.Receive())))
            return {};

        std::wstring names;
        frames.ForEachBaseView([&](auto& open) { names += Ask(open.GetBaseReference(), &IBaseReference::get_Name); });
        return names;
    }

    /// Presses "Далее" once a second.
    void GoOnWhenLoaded() {
        timer = std::make_unique<CallbackWindow>([](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
            if (message == WM_TIMER)
                PostMessageW(FindWindowW(WC_DIALOG, nullptr), WM_COMMAND, Window::kNextButton, 0);
            return DefWindowProcW(window, message, wParam, lParam);
        });
        SetTimer(timer->Handle(), 1, 1000, nullptr);
    }

    void CloseFrames() {
        timer.reset();
        frames.ForEachBaseView([](BaseViewThreadContext& open) { open.ReleaseFrame(true); });
        app.RunUntilIdle();
    }

    VeskApp& app = VeskApp::Instance();
    OpenFrames& frames = OpenFrames::Instance();
    const ComPtr<IVesk> root = CreateInternalRoot();
    std::unique_ptr<CallbackWindow> timer;
};

TEST_F(StartUpRootTest, OnlyTheCityPickedWhileTheFirstLoadsOpens) {
    const auto mapless = MakeCity(L"Без карты", {kTile});
    const std::wstring path = Ask(mapless->GetBaseReference(), &IBaseReference::get_FullPath);
    TryFindBase(*m_bases.Get(), CopySampleTown("town.jqdat"));

    const auto user = [&] {
        PickCity(1);
        GoOnWhenLoaded();
    };
    for (int round = 0; round < 5; ++round) {
        EXPECT_EQ(Open(path, user), L"Ольховец");
        EXPECT_FALSE(Dialog());
        CloseFrames();
    }
}

TEST_F(StartUpRootTest, APictureClickedWhileLoadingOpensItsArticleOnTheUiThread) {
    const auto user = [&] {
        Click({100, 100});
        EXPECT_FALSE(IsNextEnabled());
    };
    ASSERT_EQ(Open(CopySampleTown("town.jqdat"), user), L"Ольховец");

    const HWND article = frames.GetMainFrame()->GetViewContext()->GetHelp()->GetWindow();
    EXPECT_TRUE(IsWindowVisible(article));
    EXPECT_EQ(GetWindowThreadProcessId(article, nullptr), GetCurrentThreadId());
}

} // namespace
