#include "platform/files/WholeSystem.h"

#include "platform/files/Paths.h"
#include "platform/files/ShellFolders.h"
#include "platform/text/CodePages.h"

#include <algorithm>

namespace Platform {

namespace fs = std::filesystem;

fs::path FolderOfSystem() {
    const fs::path root = SystemRoot();
    // For any other machine's folder, the root is that folder itself.
    return root != "/" && root != MachineDataFolder() ? root : "";
}

fs::path PathInSystem(const fs::path& file) {
    const fs::path root = FolderOfSystem();
    return !root.empty() && IsBelow(root, file) ? "/" / file.lexically_relative(root) : file;
}

std::wstring PathOfSystemFile(const std::wstring& path) {
    const fs::path root = FolderOfSystem();
    if (root.empty() || path.empty())
        return path;
    const fs::path file = NativePath(path);
    // Older installations name the whole way.
    return FromUtf8((IsBelow(root, file) ? file : root / file.relative_path()).native());
}

bool IsBelow(const fs::path& folder, const fs::path& path) {
    return std::ranges::mismatch(folder, path).in1 == folder.end();
}

} // namespace Platform
