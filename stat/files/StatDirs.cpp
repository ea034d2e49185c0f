#include "stat/files/StatDirs.h"

#include "core/text/Conversion.h"
#include "platform/system/ShellFolders.h"
#include "stat/files/formats/SharedFiles.h"

namespace fs = std::filesystem;

namespace {

constexpr char kStatistics[] = "Velm/Stat/";
constexpr char kUpload[] = "Velm/VelmUpdate/StatUL";

bool MayKeepStatistics(const fs::path& folder) {
    return Stat::MayWriteIn(AnsiToWide((folder / kStatistics).native())) &&
           Stat::MayWriteIn(AnsiToWide((folder / kUpload).native()));
}

const fs::path& DataFolder() {
    static const fs::path folder = [] {
        const fs::path machine = Platform::MachineDataFolder(), user = Platform::UserDataFolder();
        return user.empty() || MayKeepStatistics(machine) ? machine : user;
    }();
    return folder;
}

} // namespace

std::wstring UpdateUtil::GetStatDir() {
    return AnsiToWide((DataFolder() / kStatistics).native());
}

std::wstring UpdateUtil::GetStatUploadDir() {
    return AnsiToWide((DataFolder() / kUpload).native());
}
