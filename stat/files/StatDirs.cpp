#include "stat/files/StatDirs.h"

#include "core/text/Conversion.h"
#include "platform/files/ShellFolders.h"
#include "stat/files/CommonAppDataDir.h"
#include "stat/files/formats/SharedFiles.h"

namespace UpdateUtil {
namespace {

constexpr const wchar_t* kStatisticsFolder = L"Velm/Stat/";
constexpr const wchar_t* kUploadFolder = L"Velm/VelmUpdate/StatUL";

std::wstring WithSeparator(const std::filesystem::path& folder) {
    return AnsiToWide((folder / "").native());
}

bool MayKeepDataIn(const std::wstring& folder) {
    return std::ranges::all_of(std::array{kStatisticsFolder, kUploadFolder, kUpdateRootFolder},
                               [&](const wchar_t* below) { return Stat::MayWriteIn(folder + below); });
}

} // namespace

const std::wstring& GetCommonAppDataDir() {
    static const std::wstring folder = [] {
        const std::wstring machine = WithSeparator(Platform::MachineDataFolder());
        const std::filesystem::path user = Platform::UserDataFolder();
        return user.empty() || MayKeepDataIn(machine) ? machine : WithSeparator(user);
    }();
    return folder;
}

std::wstring GetStatDir() {
    return GetCommonAppDataDir() + kStatisticsFolder;
}

std::wstring GetStatUploadDir() {
    return GetCommonAppDataDir() + kUploadFolder;
}

} // namespace UpdateUtil
