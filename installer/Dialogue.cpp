#include "installer/Dialogue.h"

#include "core/text/Conversion.h"
#include "installer/Installation.h"
#include "installer/Places.h"
#include "installer/Registration.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/WindowIcons.h"
#include "update/packages/PackageLists.h"

#include <cerrno>
#include <spawn.h>
#include <sstream>
#include <sys/wait.h>
#include <unistd.h>

namespace Installer {

namespace {

constexpr wchar_t kCaption[] = L"Установка Velm";

bool UserAgrees(const UpdateServerLib::V3::PackageInfo& package) {
    std::wstring question = L"Установить «" + package.title + L"»";
    if (const std::wstring issue = GetIssueText(package); !issue.empty())
        question += L" (" + issue + L")";
    return MessageBoxW(nullptr, (question + L"?").c_str(), kCaption, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

void ShowSuccess() {
    MessageBoxW(nullptr, L"Установка завершена.", kCaption, MB_OK | MB_ICONINFORMATION);
}

void ShowFailure(const std::wstring& advice, const std::filesystem::path& log) {
    std::wstring text = L"Установка не удалась." + advice;
    if (!log.empty())
        text += L"\nПодробности записаны в файл " + AnsiToWide(log.string());
    MessageBoxW(nullptr, text.c_str(), kCaption, MB_OK | MB_ICONERROR);
}

/// Nobody can be asked for an administrator's password here.
class NoAdministrator : public std::system_error {
public:
    NoAdministrator() : std::system_error(EACCES, std::generic_category(), "pkexec") {}
};

std::wstring AdviceForAdministrator(const std::filesystem::path& package) {
    std::ostringstream command;
    command << "sudo " << InstallerFile() << " /qn /i " << std::filesystem::absolute(package);
    return L"\nНужны права администратора. Он может установить пакет такой командой:\n" + AnsiToWide(command.str());
}

/// The other process writes to the log that this one has opened, and opens none itself.
bool InstallAsAdministrator(const std::filesystem::path& package, const InstallerLog& log) {
    log.Write("asking for the rights of an administrator");
    std::string program = InstallerFile(), file = std::filesystem::absolute(package);
    char pkexec[] = "pkexec", install[] = "/i", writeLog[] = "/l*v", output[] = "-", quiet[] = "/qn";
    char* arguments[] = {pkexec, program.data(), install, file.data(), writeLog, output, quiet, nullptr};
    posix_spawn_file_actions_t streams;
    posix_spawn_file_actions_init(&streams);
    if (log.GetDescriptor() >= 0)
        posix_spawn_file_actions_adddup2(&streams, log.GetDescriptor(), STDOUT_FILENO);
    pid_t child = 0;
    const int error = posix_spawnp(&child, pkexec, &streams, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&streams);
    int status = 0;
    constexpr int kCannotAsk = 127;
    if (error != 0 || TEMP_FAILURE_RETRY(waitpid(child, &status, 0)) != child || WEXITSTATUS(status) == kCannotAsk)
        throw NoAdministrator();
    return status == 0;
}

/// An administrator's process would not see a machine folder that this one's environment names.
bool NeedsAdministrator() {
    return !MayInstall() && geteuid() != 0 && !getenv("VESK_MACHINE_FOLDER");
}

bool Install(const std::filesystem::path& package, const InstallerLog& log) {
    if (NeedsAdministrator())
        return InstallAsAdministrator(package, log);
    InstallPackage(package, [&](const std::string& step) { log.Write(step); });
    return true;
}

} // namespace

bool InstallWithDialogue(const CommandLine& line, const InstallerLog& log) {
    SetDefaultWindowIcon(LoadSharedIcon(nullptr, kProgramIcon));
    std::wstring advice;
    try {
        if (!UserAgrees(ReadMark(line.subject))) {
            log.Write("the user has declined");
            return false;
        }
        if (Install(line.subject, log)) {
            ShowSuccess();
            return true;
        }
    } catch (const std::exception& error) {
        log.Write(std::string("failed: ") + error.what());
        if (dynamic_cast<const NoAdministrator*>(&error))
            advice = AdviceForAdministrator(line.subject);
    }
    ShowFailure(advice, line.log);
    return false;
}

} // namespace Installer
