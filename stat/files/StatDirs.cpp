#include "stat/files/StatDirs.h"

#include "core/text/Conversion.h"
#include "platform/system/ShellFolders.h"

#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr char kStatistics[] = "Velm/Stat/";
constexpr char kUpload[] = "Velm/VelmUpdate/StatUL";

/// For a folder that does not exist: whether it could be made.
bool MayWriteIn(fs::path folder) {
    for (std::error_code unknown; !fs::exists(folder, unknown) && folder.has_relative_path();)
        folder = folder.parent_path();
    return access(folder.c_str(), W_OK | X_OK) == 0;
}

const fs::path& DataFolder() {
    static const fs::path folder = [] {
        const fs::path machine = Platform::MachineDataFolder(), user = Platform::UserDataFolder();
        return user.empty() || (MayWriteIn(machine / kStatistics) && MayWriteIn(machine / kUpload)) ? machine : user;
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
