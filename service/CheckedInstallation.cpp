#include "service/CheckedInstallation.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "platform/files/Paths.h"
#include "platform/files/ShellFolders.h"
#include "service/CallerFile.h"
#include "strings/ServiceText.h"
#include "update/installer/InternalInstaller.h"
#include "update/packages/PublicKey.h"
#include "update/packages/SignFileInfo.h"

#include <unistd.h>

namespace fs = std::filesystem;
using UpdateServerLib::SignFileInfo;

namespace {

constexpr std::uint64_t kLargestSignFile = 64 * 1024;

[[noreturn]] void Refuse(UINT reason, const std::string& detail = {}) {
    throw Tesvil::exception(WideToAnsi(LoadStringResource(reason)) + detail);
}

/// A new folder for this process's user alone. What a service that was killed has left there goes.
class PrivateFolder {
public:
    PrivateFolder() {
        fs::remove_all(path);
        fs::create_directories(path.parent_path());
        fs::create_directory(path);
        fs::permissions(path, fs::perms::owner_all);
    }
    PrivateFolder(const PrivateFolder&) = delete;
    PrivateFolder& operator=(const PrivateFolder&) = delete;
    ~PrivateFolder() {
        std::error_code ignored;
        fs::remove_all(path, ignored);
    }

    const fs::path path =
        (geteuid() == 0 ? Platform::MachineDataFolder() : Platform::UserRuntimeFolder()) / "vesk/installing";
};

SignFileInfo LoadSignFile(const CallerFile& file, const fs::path& copy) try {
    fs::rename(file.CopyInto(copy.parent_path(), kLargestSignFile), copy);
    return SignFileInfo::Load(AnsiToWide(copy.native()), UpdateServerLib::PackagePublicKey());
} catch (const std::exception& error) {
    Refuse(ServiceText::kBadSignFile, error.what());
}

} // namespace

void InstallCheckedPackage(std::wstring_view package, std::wstring_view sign, std::wstring_view log) {
    const CallerFile packageFile(package, CallerFile::Access::Read);
    if (!packageFile.IsOpen())
        Refuse(ServiceText::kNoPackage);
    const CallerFile signFile(sign, CallerFile::Access::Read);
    if (!signFile.IsOpen())
        Refuse(ServiceText::kNoSignFile);

    const PrivateFolder folder;
    // Beside the package's copy, where the installer looks for it.
    const fs::path signCopy = folder.path / fs::path(Platform::NativePath(package)).stem().concat(".sign");
    const SignFileInfo content = LoadSignFile(signFile, signCopy);
    if (packageFile.Size() != content.GetContent().size)
        Refuse(ServiceText::kWrongPackage);
    const fs::path copy = packageFile.CopyInto(folder.path, content.GetContent().size);
    if (!content.VerifyDataFile(AnsiToWide(copy.native())))
        Refuse(ServiceText::kWrongPackage);

    const CallerFile logFile(log, CallerFile::Access::Write);
    logFile.CheckWritable();
    const fs::path installersLog = copy.native() + ".log";
    InternalInstaller::RunMsiexec(AnsiToWide(copy.native()), AnsiToWide(installersLog.native()), /*quiet*/ true);
    logFile.Append(installersLog);
}
