#include "installer/Dialogue.h"

#include "core/text/Conversion.h"
#include "installer/Installation.h"
#include "installer/Places.h"
#include "installer/Registration.h"
#include "installer/RunProgram.h"
#include "platform/files/FileObject.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/WindowIcons.h"
#include "update/engine/store/FilesForRoot.h"
#include "update/packages/InstallFailure.h"
#include "update/packages/PackageLists.h"

#include <algorithm>
#include <cerrno>
#include <sstream>
#include <sys/mman.h>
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

void ShowFailure(const std::wstring& reason, const std::filesystem::path& log) {
    std::wstring text = L"Установка не удалась.";
    if (!reason.empty())
        text += L'\n' + reason;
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
    return L"Нужны права администратора. Он может установить пакет такой командой:\n" + AnsiToWide(command.str());
}

/// Why the installer has failed that wrote its errors to that file.
std::string ReadFailure(int errors) {
    char bytes[1024];
    const ssize_t size = pread(errors, bytes, sizeof bytes, 0);
    const std::string text(bytes, std::max<ssize_t>(size, 0)), prefix = "vesk-installer: ";
    const std::size_t found = text.find(prefix), begin = found == text.npos ? 0 : found + prefix.size();
    return text.substr(begin, text.find('\n', begin) - begin);
}

/// The other process writes to the log that this one has opened, and opens none itself. Its failure is thrown.
void InstallAsAdministrator(const std::filesystem::path& package, const InstallerLog& log) {
    log.Write("asking for the rights of an administrator");
    const std::filesystem::path whole = std::filesystem::absolute(package);
    const UpdateUtil::FilesForRoot files(AnsiToWide(whole.native()), AnsiToWide(FindSignFile(whole).native()));
    const Platform::Descriptor errors(memfd_create("errors", MFD_CLOEXEC));
    const int exitCode = RunProgram({"pkexec", InstallerFile(), "/i", WideToAnsi(files.package), "/l*v", "-", "/qn"},
                                    log.GetDescriptor(), errors.Get());
    constexpr int kRefused = 126; // and it gives kNoProgram when it can't ask
    if (exitCode == kNoProgram)
        throw NoAdministrator();
    if (exitCode == kRefused)
        throw std::system_error(EACCES, std::generic_category(), "pkexec");
    if (exitCode != 0)
        throw Tesvil::exception(ReadFailure(errors.Get()));
}

/// An administrator's process would not see a machine folder that this one's environment names.
bool NeedsAdministrator() {
    return !MayInstall() && geteuid() != 0 && !getenv("VESK_MACHINE_FOLDER");
}

void Install(const std::filesystem::path& package, const InstallerLog& log) {
    if (NeedsAdministrator())
        InstallAsAdministrator(package, log);
    else
        InstallPackage(package, [&](const std::string& step) { log.Write(step); });
}

} // namespace

bool InstallWithDialogue(const CommandLine& line, const InstallerLog& log) {
    SetDefaultWindowIcon(LoadSharedIcon(nullptr, kProgramIcon));
    try {
        if (!UserAgrees(ReadMark(line.subject))) {
            log.Write("the user has declined");
            return false;
        }
        Install(line.subject, log);
        ShowSuccess();
        return true;
    } catch (const std::exception& error) {
        log.Write(std::string("failed: ") + error.what());
        const bool needsAdministrator = dynamic_cast<const NoAdministrator*>(&error);
        ShowFailure(needsAdministrator ? AdviceForAdministrator(line.subject) : ExplainInstallFailure(error.what()),
                    line.log);
        return false;
    }
}

} // namespace Installer
