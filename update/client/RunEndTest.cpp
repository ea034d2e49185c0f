#include "update/client/RunEnd.h"

#include "app/shell/Switches.h"
#include "app/shell/VeskApp.h"
#include "app/tray/TrayWindow.h"
#include "app/view/ProgramTray.h"
#include "core/text/Replace.h"
#include "platform/drawing/raster/Letters.h"
#include "platform/system/Errors.h"
#include "platform/windows/Messages.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/drive/ScreenReader.h"
#include "testing/Eventually.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"
#include "update/client/VeskUpdateClient.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/testing/TestStore.h"

#include <fstream>
#include <gmock/gmock.h>

using namespace Testing;
namespace fs = std::filesystem;

namespace {

const std::string kPhotos = "Photos-1.2", kWalks = "Walks-1.0";

/// Where the processes that are started afterwards find the installer.
void MakeRoomForInstaller() {
    constexpr char kLibraries[] = "LD_LIBRARY_PATH";
    if (const char* present = getenv(kLibraries); present && exists(fs::path(present) / "vesk-installer"))
        return;
    const fs::path installer = WriteScratchFile("programs/vesk-installer", "");
    permissions(installer, fs::perms::owner_all);
    for (const char* file : {"libvesk-platform.so", "publisher.conf"})
        copy_file(BuildPath("bin") / file, installer.parent_path() / file);
    setenv(kLibraries, installer.parent_path().c_str(), 1);
}

struct End {
    std::vector<std::string> serverRules;
    /// By package: why the installer fails. Nothing when it claims to have done its work.
    std::map<std::string, std::string> answers;
    std::wstring balloon;
};

/// The program of a user who wants all updates, and has older versions of a city and of two plug-ins. One of these
/// needs the newer version of the other.
class Program {
public:
    explicit Program(const End& end) : m_answers(WriteScratchFile("answers/none", "").parent_path()) {
        ClearStore();
        UseServer(m_server.Url());
        UpdateUtil::RegistryHelper::SetAutoInstall(true);
        UpdateUtil::RegistryHelper::SetLastUpdateTime(std::nullopt);
        fs::remove_all(InFolder(UpdateUtil::GetInstalledDir()));
        InstallSample(kFirstIssue);
        MarkOlder(kPhotos, "Photos-0.9");
        MarkOlder(kWalks, "Walks-0.9");
        MakeInstaller();
        Lie(end);

        ProgramTray::Instance().CreateTrayWindow();
        m_client.emplace([this](bool isWanted) { m_restartOffers.push_back(isWanted); });
        m_client->UpdateUnattended();
    }

    void Lie(const End& end) {
        m_server.Tell("clear");
        for (const std::string& rule : end.serverRules)
            m_server.Tell(rule);
        fs::remove_all(m_answers);
        fs::create_directories(m_answers);
        for (const auto& [package, answer] : end.answers)
            std::ofstream(m_answers / package) << answer;
    }

    /// Its text, in one line, once the run has ended.
    std::wstring AwaitBalloon() {
        std::wstring text;
        Await([&] { return !(text = FindBalloon()).empty(); });
        return text;
    }

    std::wstring FindBalloon() {
        for (const ShownWindow& window : Look())
            if (!window.texts.empty() && window.texts.front().text == L"Обновления Velm") {
                m_balloon = {window.rect.left + 40, window.rect.top + 20};
                std::wstring text;
                for (std::size_t i = 1; i < window.texts.size(); ++i)
                    text += (i > 1 ? L" " : L"") + window.texts[i].text;
                ReplaceAll(text, L"\n", L" ");
                return text;
            }
        return {};
    }

    void ClickBalloon() {
        m_drive.Click(m_balloon);
        Look();
    }

    /// Whether each was wanted by the user.
    const std::vector<bool>& GetRestartOffers() const { return m_restartOffers; }

    bool HasInstalled(const std::string& fullName) {
        Look();
        m_client->GetContext()->GetEngine().GetPackagesCatalog()->Refresh();
        return m_client->GetContext()->GetEngine().GetPackagesCatalog()->IsInstalled(
            UpdateServerLib::V3::PackageParsedName(fullName));
    }

    bool AwaitInstallation(const std::string& fullName) {
        return Await([&] { return HasInstalled(fullName); });
    }

private:
    std::vector<ShownWindow> Look() {
        VeskApp::Instance().RunUntilIdle();
        return Platform::ReadShownWindows([this] { m_drive.Settle(); });
    }

    /// Server and installer work in real time, and the program pauses between its attempts.
    bool Await(const std::function<bool()>& condition) {
        return Eventually([&] {
            m_drive.Advance(200);
            return condition();
        });
    }

    static void MarkOlder(const std::string& fullName, const std::string& older) {
        std::string mark = ReadBytes(SampleFile("download/" + fullName + ".info"));
        for (std::size_t at; (at = mark.find(fullName)) != mark.npos;)
            mark.replace(at, fullName.size(), older);
        std::ofstream(InFolder(UpdateUtil::GetInstalledDir(), older + ".mark")) << mark;
    }

    void MakeInstaller() const {
        std::ofstream(fs::path(getenv("LD_LIBRARY_PATH")) / "vesk-installer")
            << "#!/bin/sh\nname=$(basename \"$2\" .msi)\nanswer='" << m_answers.native()
            << "'/$name\nif test -s \"$answer\"; then echo \"failed: $(cat \"$answer\")\" >> \"$4\"; "
            << "elif ! test -e \"$answer\"; then cp '" << SampleFile("download").native() << "'/$name.info '"
            << InFolder(UpdateUtil::GetInstalledDir()).native() << "'/$name.mark; fi\n";
    }

    const fs::path m_answers;
    UpdateServer m_server{UpdateServer::SampleTree(2), 2};
    TestDrive m_drive;
    std::optional<VeskUpdateClient> m_client;
    std::vector<bool> m_restartOffers;
    POINT m_balloon{};
};

std::vector<End> MakeEnds() {
    const std::wstring all = L"Обновления установлены. ", some = L"Установлены не все обновления. ",
                       none = L"Не удалось установить обновления. ";
    const std::wstring walks = L" Прогулки. Не установлен: ему нужен пакет «Фотографии».";
    const std::wstring again = L" Чтобы попробовать ещё раз, щёлкните здесь.";
    const std::wstring fullDisk = Platform::ErrorText(ERROR_DISK_FULL);
    return {
        {{}, {}, all + L"Они заработают, когда вы перезапустите Velm: щёлкните здесь."},
        {{"*Photos-1.2.msiz status 404"},
         {},
         some + L"Фотографии. Не загружен: на сервере нет исправного файла." + walks + again},
        {{"*Photos-1.2.msiz cut 10"}, {}, some + L"Фотографии. Не загружен: сервер не отдал файл." + walks + again},
        {{"*.msiz hang-up", "*.delta hang-up"},
         {},
         none +
             L"Ольховец. Не загружен: нет связи с сервером. Фотографии. Не загружен: нет связи с сервером. "
             L"Прогулки. Не загружен: нет связи с сервером." +
             again},
        {{}, {{kPhotos, "Permission denied"}}, some + L"Фотографии. Нет прав на установку." + walks + again},
        {{}, {{kPhotos, ""}}, some + L"Фотографии. Пропущен после ошибки." + walks + again},
        {{},
         {{kWalks, "Permission denied"}},
         some + L"Прогулки. Нет прав на установку. Остальные заработают, когда вы перезапустите Velm: щёлкните здесь."},
        {{},
         {{kSecondIssue, "No space left on device"}, {kPhotos, "No space left on device"}},
         none + L"Ольховец. " + fullDisk + L" Фотографии. " + fullDisk + walks + again},
    };
}

TEST(EndOfAnUpdate, IsToldOnceWithItsReasonsAndAClickTriesAgain) {
    MakeRoomForInstaller();
    InFreshProcess([] {
        Platform::StartRecordingLetters();
        ApplySkin();
        for (const End& end : MakeEnds()) {
            Program program(end);
            EXPECT_EQ(program.AwaitBalloon(), end.balloon);
            program.Lie({});
            program.ClickBalloon();
            EXPECT_EQ(program.FindBalloon(), L"") << "a second one";
            const bool restarts = end.balloon.ends_with(L"перезапустите Velm: щёлкните здесь.");
            EXPECT_TRUE(!restarts || program.GetRestartOffers() == std::vector({false, true}));
            EXPECT_TRUE(restarts || (program.AwaitInstallation(kSecondIssue) && program.AwaitInstallation(kWalks)));
        }
    });
}

TEST(EndOfAnUpdate, TellsInAnyBalloonWhatAClickDoes) {
    RunEnd end;
    for (const char* name : {"a-1", "b-1", "c-1", "d-1"})
        end.packages.push_back({.fullName = name, .title = L"Сады и парки города", .reason = std::wstring(99, L'х')});
    const std::wstring text = end.GetText();
    EXPECT_LE(text.size(), TrayWindow::kLongestBalloonText);
    EXPECT_TRUE(text.ends_with(L"\nЧтобы попробовать ещё раз, щёлкните здесь.")) << text;
}

} // namespace
