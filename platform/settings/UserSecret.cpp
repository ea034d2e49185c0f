#include "platform/settings/UserSecret.h"

#include "platform/files/FileInformation.h"
#include "platform/files/ShellFolders.h"
#include "platform/sync/NamedLock.h"
#include "platform/text/CodePages.h"

#include <unistd.h>

#include <fstream>

namespace fs = std::filesystem;

namespace Platform {
namespace {

/// The file appears whole or not at all, and never replaces another.
void Publish(const fs::path& file, const std::string& content) {
    const NamedLock lock(L"Global\\VeskUserSecret"); // for disks that can't tell by themselves that it exists
    std::string draft = file.string() + ".XXXXXX";
    const int descriptor = mkstemp(draft.data()); // for the user alone
    if (descriptor < 0)
        return;

    const bool written = write(descriptor, content.data(), content.size()) == std::ssize(content);
    if (written && fsync(descriptor) == 0)
        MoveFileExW(FromUtf8(draft).c_str(), FromUtf8(file.native()).c_str(), 0);
    close(descriptor);
    unlink(draft.c_str());
}

} // namespace

std::optional<std::string> UserSecret(const std::string& name, const std::string& proposal) {
    if (UserDataFolder().empty())
        return std::nullopt;

    const fs::path file = UserDataFolder() / "vesk" / name;
    std::error_code ignored;
    if (!fs::exists(file, ignored)) {
        fs::create_directories(file.parent_path(), ignored);
        Publish(file, proposal);
    }

    std::ifstream stream(file, std::ios::binary);
    const std::string content(std::istreambuf_iterator<char>(stream), {});
    return content.empty() ? std::nullopt : std::optional(content);
}

} // namespace Platform
