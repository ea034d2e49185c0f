#include "api/host/plugins/DescriptorFiles.h"

#include "core/text/Conversion.h"
#include "platform/files/Paths.h"

#include <filesystem>
#include <set>
#include <strings.h>

namespace {

namespace fs = std::filesystem;

std::set<fs::path> EntriesOf(const fs::path& folder) {
    std::set<fs::path> entries;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error); !error && entry != fs::directory_iterator();
         entry.increment(error))
        entries.insert(entry->path());
    return entries;
}

void Walk(const fs::path& folder, std::set<fs::path>& entered, std::vector<std::wstring>& found) {
    std::error_code error;
    const fs::path real = fs::canonical(folder, error);
    if (error || !entered.insert(real).second)
        return;

    const std::set<fs::path> entries = EntriesOf(folder);
    for (const fs::path& entry : entries)
        if (strcasecmp(entry.extension().c_str(), ".jqxpi") == 0 && fs::is_regular_file(entry, error))
            found.push_back(AnsiToWide(entry.native()));
    for (const fs::path& entry : entries)
        if (fs::is_directory(entry, error))
            Walk(entry, entered, found);
}

} // namespace

std::vector<std::wstring> FindPluginDescriptorFiles(const std::wstring& folder) {
    std::set<fs::path> entered;
    std::vector<std::wstring> found;
    Walk(Platform::NativePath(folder), entered, found);
    return found;
}
