#include "platform/files/ShellFolders.h"

#include "platform/files/Paths.h"
#include "platform/text/CodePages.h"

#include <cstdlib>
#include <fstream>
#include <iomanip>
#include <pwd.h>
#include <sstream>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;
using namespace Platform;

namespace {

/// Empty unless the variable holds an absolute path.
fs::path FolderInVariable(const char* name) {
    const char* value = std::getenv(name);
    return value && *value == '/' ? value : "";
}

fs::path HomeFolder() {
    if (fs::path home = FolderInVariable("HOME"); !home.empty())
        return home;
    passwd entry{};
    passwd* found = nullptr;
    char texts[4096];
    getpwuid_r(geteuid(), &entry, texts, sizeof texts, &found);
    return found ? found->pw_dir : "";
}

fs::path InHome(const fs::path& relative) {
    const fs::path home = HomeFolder();
    return home.empty() || relative.empty() ? home : home / relative;
}

/// Desktops name the folder in the user's language and note it as XDG_DESKTOP_DIR="$HOME/...".
fs::path DesktopFolder() {
    constexpr std::string_view kSetting = "XDG_DESKTOP_DIR=";
    constexpr std::string_view kHome = "$HOME";
    std::ifstream settings(UserDataFolder() / "user-dirs.dirs");
    for (std::string line; std::getline(settings, line);) {
        std::string value;
        if (!line.starts_with(kSetting) || !(std::istringstream(line.substr(kSetting.size())) >> std::quoted(value)))
            continue;
        if (value.starts_with(kHome))
            return InHome(fs::path(value.substr(kHome.size())).relative_path());
        if (value.starts_with('/'))
            return value;
    }
    return InHome("Desktop");
}

} // namespace

HRESULT SHGetFolderPathW(HWND, int folder, HANDLE, DWORD, wchar_t* buffer) {
    fs::path path;
    switch (folder) {
    case CSIDL_DESKTOPDIRECTORY: path = DesktopFolder(); break;
    case CSIDL_APPDATA: path = UserDataFolder(); break;
    case CSIDL_COMMON_APPDATA: path = MachineDataFolder(); break;
    default: return E_INVALIDARG;
    }
    return !path.empty() && CopyOut(FromUtf8(path.native()), buffer, MAX_PATH) < MAX_PATH ? S_OK : E_FAIL;
}

fs::path Platform::UserDataFolder() {
    const fs::path chosen = FolderInVariable("XDG_CONFIG_HOME");
    return chosen.empty() ? InHome(".config") : chosen;
}

fs::path Platform::UserSharedFilesFolder() {
    const fs::path chosen = FolderInVariable("XDG_DATA_HOME");
    return chosen.empty() ? InHome(".local/share") : chosen;
}

fs::path Platform::UserRuntimeFolder() {
    const fs::path chosen = FolderInVariable("XDG_RUNTIME_DIR");
    // A change of user may leave the variable as the one before had it.
    struct stat status {};
    return stat(chosen.c_str(), &status) == 0 && status.st_uid == geteuid() ? chosen : InHome(".cache");
}

fs::path Platform::MachineDataFolder() {
    const fs::path chosen = FolderInVariable("VESK_MACHINE_FOLDER");
    return chosen.empty() ? "/var/lib" : chosen;
}

fs::path Platform::SystemRoot() {
    const fs::path machine = MachineDataFolder();
    const bool isUsual = machine.filename() == "lib" && machine.parent_path().filename() == "var";
    return isUsual ? machine.parent_path().parent_path() : machine;
}
