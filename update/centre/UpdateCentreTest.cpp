#include "app/shell/Switches.h"
#include "app/shell/VeskApp.h"
#include "app/view/OpenFrames.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Counts.h"
#include "platform/drawing/raster/Letters.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Messages.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/display/Display.h"
#include "platform/windows/drive/ScreenReader.h"
#include "testing/Eventually.h"
#include "update/centre/VeskUpdateFrame.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/testing/TestStore.h"
#include "update/installer/VeskUpdateInstaller.h"

#include <gmock/gmock.h>

using namespace Testing;
using testing::ElementsAre;

namespace {

constexpr int kInstallButton = 1;
constexpr int kCloseNotice = 2;
constexpr int kRefreshButton = 1009;
constexpr int kSettingsButton = 1011;
constexpr int kRetryLink = 1078;

/// The update centre of a user who has the first issue of a city, beside a server that offers the second.
class UpdateCentre : public testing::Test {
protected:
    UpdateCentre() {
        Platform::StartRecordingLetters();
        ApplySkin();
        ClearStore();
        UseServer(m_server.Url());
        m_client = std::make_unique<VeskUpdateClient>([](bool) {});
        InstallSample(kFirstIssue);
    }

    ~UpdateCentre() override {
        m_frame.reset();
        m_client.reset();
    }

    VeskUpdateContext& Context() const { return *m_client->GetContext(); }

    void Open() {
        Context().GetEngine().Start();
        Context().GetEngine().GetPackagesCatalog()->Synchronize(/*force*/ true);
        const auto start = [this](const auto& sizes) {
            m_sizes = *sizes;
            Context().GetEngine().GetPackageDownloader()->StartDownload({kSecondIssue});
            return true;
        };
        const auto stop = [this] {
            Context().GetEngine().GetPackageDownloader()->Stop();
            return ++m_stops > 0;
        };
        m_frame = std::make_unique<VeskUpdateFrame>(
            Context(), UpdateCentreActions{start, stop, {}},
            VeskUpdateFrame::Callbacks{
                [this] { m_events.push_back("closed"); },
                [this](POINT place) { m_events.push_back("left at " + std::to_string(place.x)); }});
        ASSERT_TRUE(m_frame->CreateAndShow(m_position));
        m_frame->Open(/*showDownloads*/ false);
    }

    std::vector<ShownWindow> Look() {
        VeskApp::Instance().RunUntilIdle();
        return Platform::ReadShownWindows([this] { m_drive.Settle(); });
    }

    bool Shows(const std::wstring& text) {
        const auto holdsText = [&](const ShownText& each) { return each.text.find(text) != std::wstring::npos; };
        return std::ranges::any_of(
            Look(), [&](const ShownWindow& window) { return std::ranges::any_of(window.texts, holdsText); });
    }

    void Await(const std::wstring& text) {
        for (int i = 0; i < 1200 && !Shows(text); ++i)
            MsgWaitForMultipleObjects(0, nullptr, FALSE, 100, QS_ALLINPUT);
        EXPECT_TRUE(Shows(text)) << testing::PrintToString(text);
    }

    template <class Test>
    ShownPart FindPart(Test test) {
        for (const ShownWindow& window : Look()) {
            if (const auto part = std::ranges::find_if(window.parts, test); part != window.parts.end())
                return *part;
        }
        return {};
    }

    ShownPart Part(int id) {
        return FindPart([id](const ShownPart& part) { return part.id == id; });
    }

    ShownPart Part(const std::wstring& anchor) {
        return FindPart([&](const ShownPart& part) { return part.anchor == anchor; });
    }

    template <class Target>
    void Click(const Target& target) {
        m_drive.Click(Part(target).middle);
        m_drive.Advance(GetDoubleClickTime() + 1);
        Look();
    }

    UpdateServer m_server{UpdateServer::SampleTree(2), 2};
    TestDrive m_drive;
    std::unique_ptr<VeskUpdateClient> m_client;
    std::unique_ptr<VeskUpdateFrame> m_frame;
    std::optional<POINT> m_position;
    UpdateUtil::IPackageDownloader::RealSizeMap m_sizes;
    int m_stops = 0;
    std::vector<std::string> m_events;
};

const std::wstring kCityBox = L"chk:Olkhovets-02.01.2012";
const std::wstring kWalksBox = L"chk:Walks-1.0";
const std::wstring kPhotosBox = L"chk:Photos-1.2";

TEST_F(UpdateCentre, OffersAnUpdateTickedAndInstallsWhatIsChosen) {
    Open();
    Await(L"Есть обновление");
    EXPECT_TRUE(Part(kCityBox).checked.value());
    EXPECT_FALSE(Part(kWalksBox).checked.value());

    // Read by the application's loop, and not by the drive's.
    PostMessageW(GetFocus(), WM_KEYDOWN, VK_RETURN, 0);
    Look();
    ASSERT_TRUE(m_sizes.contains(kSecondIssue));
    EXPECT_TRUE(m_sizes[kSecondIssue].isDelta);
    EXPECT_TRUE(Shows(L"Прекратить") && !m_frame->IsMainPageVisible());
    // The question for the sizes must not be in the way of the download.
    EXPECT_TRUE(Eventually([this] { return Look(), exists(TempFile(kSecondIssue + ".msi")); }));

    Context().GetInstaller().FinishManualInstall();
    Await(L"Для установки выбран 1 пакет общим объемом " + FileSizeText(m_sizes[kSecondIssue].size));
    EXPECT_TRUE(m_frame->IsMainPageVisible());
    EXPECT_EQ(m_stops, 1);
}

TEST_F(UpdateCentre, TicksAndLocksWhatAChosenPackageNeeds) {
    Open();
    Await(L"Прогулки");
    Click(kCityBox);
    EXPECT_FALSE(Part(kInstallButton).enabled || Shows(L"Для установки"));

    Click(kWalksBox);
    EXPECT_TRUE(Part(kWalksBox).enabled && Part(kPhotosBox).checked.value() && !Part(kPhotosBox).enabled);
    EXPECT_TRUE(Shows(L"Для установки выбрано 2 пакета"));
    Click(kPhotosBox);
    EXPECT_TRUE(Part(kPhotosBox).checked.value());

    Click(kWalksBox);
    EXPECT_TRUE(!Part(kWalksBox).checked.value() && Part(kPhotosBox).checked.value() && Part(kPhotosBox).enabled);

    // The catalogue is built anew, but without a change.
    Context().GetEngine().GetPackagesCatalog()->Refresh();
    EXPECT_FALSE(Part(kCityBox).checked.value());
}

TEST_F(UpdateCentre, OpensOneDescriptionAtATime) {
    Open();
    Await(L"Прогулки");
    const auto opened = [this] { return std::pair(Shows(L"Пешие маршруты"), Shows(L"Снимки")); };
    Click(L"pkgtitle:Walks-1.0");
    EXPECT_EQ(opened(), std::pair(true, false));
    Click(L"pkgcell:Photos-1.2");
    EXPECT_EQ(opened(), std::pair(false, true));
    Click(L"extinfo:Photos-1.2");
    EXPECT_EQ(opened(), std::pair(false, false));
    EXPECT_FALSE(Part(kWalksBox).checked.value() || Part(kPhotosBox).checked.value());
}

TEST_F(UpdateCentre, TellsOfAFailedConnectionAndTriesAgain) {
    m_server.Tell("* status 500");
    Open();
    Await(L"Связь с сервером не установлена!");
    EXPECT_TRUE(Shows(L"Невозможно подключиться к серверу") && !Part(kInstallButton).enabled);

    m_server.Tell("clear");
    Click(kRetryLink);
    Await(L"Есть обновление");
    EXPECT_FALSE(Shows(L"Повторить попытку"));

    m_server.Tell("* stall 0");
    Click(kRefreshButton);
    Await(L"Соединение с сервером Velm");
    EXPECT_FALSE(Shows(L"Для установки") || Part(kInstallButton).enabled);
    m_server.Tell("clear");
    Click(kRefreshButton);
    Await(L"Есть обновление");
}

TEST_F(UpdateCentre, ShowsWhatItsTwoPictureButtonsAreFor) {
    Open();
    constexpr std::pair<int, const wchar_t*> kButtons[] = {{kRefreshButton, L"Обновить список"},
                                                           {kSettingsButton, L"Настройки обновления и подключения"}};
    for (const auto& [button, text] : kButtons) {
        const ShownPart part = Part(button);
        m_drive.MoveMouse(part.middle);
        EXPECT_EQ(m_drive.ShownCursor(), LoadCursorW(nullptr, IDC_HAND));
        m_drive.Advance(1000);
        EXPECT_TRUE(Shows(text));
        m_drive.MoveMouse({part.rect.right, part.middle.y});
        EXPECT_EQ(m_drive.ShownCursor(), LoadCursorW(nullptr, IDC_ARROW));
    }
}

TEST_F(UpdateCentre, FitsTheScreenThatItOpensOn) {
    // With texts one and a half times as large on 1366x768, and a panel; the place is from a larger screen.
    const Platform::Monitor small{{0, 0, 910, 512}, {0, 0, 910, 490}};
    const auto monitors = Platform::TheDisplay().Monitors();
    Platform::TheDisplay().SetMonitors({small});
    m_position = POINT{900, 400};
    Open();
    Await(L"Есть обновление");
    const RECT area = small.workArea, frame = WindowRectOf(m_frame->Handle());
    EXPECT_EQ(MoveInto(area, frame), frame);
    EXPECT_GE(frame.top, GetSystemMetrics(SM_CYCAPTION));
    Click(kCloseNotice); // which covers the button
    EXPECT_LT(Part(kInstallButton).middle.y, frame.bottom - 12);
    Click(kInstallButton);
    EXPECT_TRUE(m_sizes.contains(kSecondIssue));
    Platform::TheDisplay().SetMonitors(monitors);
}

TEST_F(UpdateCentre, ClosesOnlyFromTheListAndRemembersItsPlace) {
    Open();
    m_frame->Open(/*showDownloads*/ true);
    EXPECT_TRUE(Shows(L"Прекратить"));
    m_drive.CloseWindow(m_frame->Handle());
    EXPECT_TRUE(m_frame->IsMainPageVisible());
    EXPECT_EQ(m_stops, 1);
    EXPECT_FALSE(OpenFrames::Instance().IsClosing());

    const std::string place = "left at " + std::to_string(m_position.value().x);
    m_drive.CloseWindow(m_frame->Handle());
    EXPECT_THAT(m_events, ElementsAre(place, place, "closed"));
    EXPECT_FALSE(m_frame->Handle() || OpenFrames::Instance().HasFrames());
}

} // namespace
