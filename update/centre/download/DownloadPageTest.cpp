#include "app/shell/Switches.h"
#include "app/shell/VeskApp.h"
#include "core/text/Conversion.h"
#include "platform/drawing/raster/Letters.h"
#include "platform/windows/Messages.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/drive/ScreenReader.h"
#include "testing/Eventually.h"
#include "update/centre/VeskUpdateFrame.h"
#include "update/client/PackageStatesTracker.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/download/PackageDownloaderSignaller.h"
#include "update/engine/testing/TestStore.h"
#include "update/installer/VeskUpdateInstaller.h"

#include <gmock/gmock.h>

using namespace Testing;
using UpdateServerLib::V3::PackageInfo;

namespace {

constexpr int kRetryButton = 1080;
constexpr int kStopButton = 1141;
constexpr int kContinue = 1291;
constexpr int kInstallManually = 1288;
constexpr int kCancelPackage = 1290;

const std::string kWalks = "Walks-1.0";
const std::string kPhotos = "Photos-1.2";
constexpr wchar_t kNotOnServer[] = L"Не загружен: на сервере нет исправного файла.";

/// The download page of a run of two packages. The tests tell it what the downloader and the installer would.
class DownloadPage : public testing::Test {
protected:
    DownloadPage() {
        Platform::StartRecordingLetters();
        ApplySkin();
        ClearStore();
        UseServer(m_server.Url());
        m_client = std::make_unique<VeskUpdateClient>([](bool) {});

        UpdateUtil::UpdateUtilContext& engine = Context().GetEngine();
        engine.Start();
        engine.GetPackagesCatalog()->Synchronize(/*force*/ true);
        for (int i = 0; i < 1000 && engine.GetPackagesCatalog()->GetSnapshot()->GetNotInstalled()->empty(); ++i) {
            MsgWaitForMultipleObjects(0, nullptr, FALSE, 100, QS_ALLINPUT);
            Look();
        }
        for (const std::string& fullName : {kPhotos, kWalks})
            EXPECT_TRUE(Context().GetStatesTracker().AddPackageToProcess(fullName));

        const UpdateCentreActions actions{.installPackages = {},
                                          .stop = [this] { return ++m_stops > 0; },
                                          .resumeInstall =
                                              [this] {
                                                  Context().GetStatesTracker().ResetStatesForResume();
                                                  return ++m_retries > 0;
                                              }};
        m_frame = std::make_unique<VeskUpdateFrame>(Context(), actions, VeskUpdateFrame::Callbacks{});
        std::optional<POINT> position;
        EXPECT_TRUE(m_frame->CreateAndShow(position));
        m_frame->Open(/*showDownloads*/ true);
        m_drive.Advance(1000);
    }

    ~DownloadPage() override {
        m_frame.reset();
        m_client.reset();
    }

    VeskUpdateContext& Context() const { return *m_client->GetContext(); }

    UpdateUtil::PackageDownloaderSignaller& Downloader() const {
        return dynamic_cast<UpdateUtil::PackageDownloaderSignaller&>(
            Context().GetEngine().GetPackageDownloader()->GetSignaller());
    }

    UpdateInstallerSignaller& Installer() const {
        return dynamic_cast<UpdateInstallerSignaller&>(Context().GetInstaller().GetSignaller());
    }

    static UpdateUtil::IPackageDownloaderSignaller::SharedInfo MakeFile(const std::string& fullName,
                                                                        std::int32_t size) {
        PackageInfo file{.fullName = fullName, .dataSize = size};
        file.parsedName = UpdateServerLib::V3::PackageParsedName(fullName);
        return std::make_shared<PackageInfo>(file);
    }

    ShownWindow Look() {
        VeskApp::Instance().RunUntilIdle();
        const auto windows = Platform::ReadShownWindows([this] { m_drive.Settle(); });
        return windows.empty() ? ShownWindow() : windows.front();
    }

    /// Once the status line has caught up.
    bool Shows(const std::wstring& text) {
        Look();
        m_drive.Advance(1000);
        return std::ranges::any_of(Look().texts,
                                   [&](const ShownText& each) { return each.text.find(text) != std::wstring::npos; });
    }

    ShownPart Part(int id) {
        const ShownWindow window = Look();
        const auto part = std::ranges::find(window.parts, std::optional(id), &ShownPart::id);
        return part == window.parts.end() ? ShownPart() : *part;
    }

    void Click(int id) {
        m_drive.Click(Part(id).middle);
        Look();
    }

    UpdateServer m_server{UpdateServer::SampleTree(2), 2};
    TestDrive m_drive;
    std::unique_ptr<VeskUpdateClient> m_client;
    std::unique_ptr<VeskUpdateFrame> m_frame;
    int m_stops = 0;
    int m_retries = 0;
};

TEST_F(DownloadPage, TellsHowFarAFileHasCome) {
    Downloader().FirePackageDownloadStarted(kWalks);
    Downloader().FireDownloadProgress(MakeFile(kWalks, 3'145'728), 1'572'864);
    EXPECT_TRUE(Shows(L"Загружается (1.5 МБ из 3.0 МБ)") && Shows(L"50%"));
    Downloader().FireDownloadProgress(MakeFile(kWalks, 3'145'728), 2'097'152);
    EXPECT_TRUE(Shows(L"Загружается (2.0 МБ из 3.0 МБ)") && Shows(L"67%"));

    Downloader().FireDownloadProgress(MakeFile("Photos-1.2-from-1.1", 4000), 999);
    EXPECT_TRUE(Shows(L"Загружается (999 Б из 3.9 КБ)") && Shows(L"25%"));
    Downloader().FirePackageFileReceived(kPhotos);
    EXPECT_TRUE(Shows(L"Обработка") && !Shows(L"из 3.9 КБ"));
}

TEST_F(DownloadPage, ShowsTheFirstTextOfABurstAtOnceAndTheNewestSoon) {
    const auto shownAfter = [&](std::uint32_t bytes, DWORD pause) {
        Downloader().FireDownloadProgress(MakeFile(kWalks, 2000), bytes);
        Look();
        m_drive.Advance(pause);
        for (const ShownText& text : Look().texts) {
            if (text.text.starts_with(L"Загружается ("))
                return text.text.substr(13, text.text.find(L' ', 13) - 13);
        }
        return std::wstring();
    };
    EXPECT_EQ(shownAfter(100, 100), L"100");
    EXPECT_EQ(shownAfter(200, 300), L"100");
    EXPECT_EQ(shownAfter(300, 101), L"300");
}

TEST_F(DownloadPage, LeavesOutAPackageThatCannotBeProcessed) {
    Downloader().FirePackageDownloadFailed(kPhotos);
    EXPECT_TRUE(Shows(L"Ошибка обработки.") && Shows(L"без установки пакета.") && Shows(kNotOnServer));
    EXPECT_FALSE(Part(kStopButton).enabled);

    Click(kRetryButton);
    EXPECT_EQ(m_retries, 1);
    EXPECT_TRUE(Part(kStopButton).enabled && !Shows(L"Ошибка") && !Shows(L"Повторить попытку"));

    Downloader().FirePackageDownloaded(kPhotos);
    Downloader().FirePackageDownloadFailed(kWalks);
    Shows(L"");
    Click(kContinue);
    EXPECT_EQ(m_retries, 2);
    Installer().PackageInstallStarted(kPhotos);
    EXPECT_TRUE(Shows(L"Пропущен") && Shows(kNotOnServer));

    Downloader().FirePackageDownloadFailed(kPhotos);
    Shows(L"");
    Click(kContinue);
    EXPECT_TRUE(m_frame->IsMainPageVisible());
    EXPECT_EQ(m_stops, 1);
}

TEST_F(DownloadPage, TheListTellsWhyAPackageThatNeedsASkippedOneIsLeftOut) {
    Downloader().FirePackageDownloadFailed(kPhotos);
    Shows(L"");
    Click(kContinue);
    EXPECT_TRUE(m_frame->IsMainPageVisible()) << "nothing is left to do";
    EXPECT_TRUE(Shows(L"Не установлен: ему нужен пакет «Фотографии»."));
}

TEST_F(DownloadPage, OffersToInstallByHandWhatCannotBeInstalled) {
    Downloader().FireDownloadCompleted();
    Installer().PackageInstallStarted(kWalks);
    EXPECT_TRUE(Shows(L"Устанавливается") && !Part(kStopButton).enabled);
    m_drive.CloseWindow(m_frame->Handle());
    EXPECT_FALSE(m_frame->IsMainPageVisible());

    Installer().PackageInstallFailed(kWalks);
    EXPECT_TRUE(Shows(L"Ошибка установки.") && Shows(L"или") && Shows(L"отмените установку пакета."));

    // There is nothing to install, so it fails at once.
    Click(kInstallManually);
    EXPECT_TRUE(Eventually([this] { return Shows(L"Ошибка установки."); }));

    Click(kCancelPackage);
    EXPECT_EQ(m_retries, 1);
    Installer().PackageInstallFailed(kPhotos);
    Shows(L"");
    Click(kCancelPackage);
    EXPECT_TRUE(Shows(L"") && m_frame->IsMainPageVisible());
}

TEST_F(DownloadPage, GoesOnByItselfAfterALostConnection) {
    Downloader().FirePackageDownloadStarted(kPhotos);
    Downloader().FireDownloadStopped();
    EXPECT_TRUE(Shows(L"Нет связи с сервером. Попытка переподключиться...") && Shows(L"Ошибка загрузки"));
    EXPECT_FALSE(Shows(L"Повторить попытку"));

    Click(kStopButton);
    EXPECT_TRUE(m_frame->IsMainPageVisible());
    EXPECT_EQ(m_stops, 1);
}

} // namespace
