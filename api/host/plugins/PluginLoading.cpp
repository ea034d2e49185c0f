#include "api/host/plugins/PluginLoading.h"

#include "api/host/plugins/PluginDescription.h"
#include "core/file/FileWrite.h"
#include "core/text/Conversion.h"
#include "platform/files/Files.h"
#include "platform/files/Mapping.h"
#include "platform/files/ShellFolders.h"
#include "platform/sync/Clock.h"

#include <atomic>
#include <mutex>

namespace {

struct AtWork {
    std::wstring name;
    DWORD since;
    std::shared_ptr<char> threads;
};

std::mutex mutex;
std::optional<AtWork> atWork;
bool givenUp = false;

/// A line is the number of threads, counted from here on, and the descriptor's path.
constexpr char kNoThreads = ' ';
/// Longer lists have no room. What isn't used holds line ends.
constexpr std::size_t kMostBytes = 1 << 16;

std::string PathOf(const PluginDescription& plugin) {
    return WideToAnsi(plugin.GetDescriptorPath());
}

std::wstring NotePath() {
    const std::filesystem::path folder = Platform::UserDataFolder() / "vesk";
    std::error_code failure; // then there is no file either
    std::filesystem::create_directories(folder, failure);
    return AnsiToWide((folder / "loading-plugin").native());
}

/// Leaves only those marked, if there are any.
std::string FindCulprits(const std::string& left) {
    std::string marked = "\n";
    for (std::size_t begin = 0, end; (end = left.find('\n', begin)) != left.npos; begin = end + 1)
        if (end != begin && left[begin] != kNoThreads)
            marked.append(left, begin, end + 1 - begin);
    return marked.size() > 1 ? marked : '\n' + left;
}

} // namespace

PluginLoading::PluginLoading() {
    // Not around the constructor: that would throw on.
    try {
        m_file = std::make_unique<Tesvil::file_write_win32>(NotePath(), OPEN_ALWAYS);
        m_left = FindCulprits(m_file->ReadAll());
        m_file->WriteAt(0, std::string(kMostBytes, '\n'));
        m_lines = Platform::MapForNotes(WideToAnsi(m_file->Path()), kMostBytes);
    } catch (const std::exception&) {
        // Another process is loading, the disk is full, or the user's folder can't be written: the plug-ins work all
        // the same.
    }
}

PluginLoading::~PluginLoading() {
    const std::lock_guard lock(mutex);
    atWork.reset();
    if (m_file && !std::exchange(givenUp, false))
        DeleteFileW(m_file->Path().c_str());
}

bool PluginLoading::WasFatal(const PluginDescription& plugin) const {
    const std::size_t found = m_left.find(PathOf(plugin) + '\n');
    return found != m_left.npos && found >= 2 && m_left[found - 2] == '\n';
}

std::shared_ptr<char> PluginLoading::ThreadsOf(const PluginDescription& plugin) {
    std::shared_ptr<char>& threads = m_threads[PathOf(plugin)];
    if (threads)
        return threads;

    const std::string line = kNoThreads + PathOf(plugin);
    if (!m_lines || m_size + line.size() >= kMostBytes)
        return threads = std::make_shared<char>(kNoThreads);
    char* const place = m_lines.get() + m_size;
    std::ranges::copy(line, place);
    m_size += line.size() + 1;
    return threads = {m_lines, place};
}

void PluginLoading::Enter(const PluginDescription& plugin) {
    const auto threads = ThreadsOf(plugin);
    const std::lock_guard lock(mutex);
    atWork = {plugin.GetName(), GetTickCount(), threads};
}

void PluginLoading::Leave() {
    const std::lock_guard lock(mutex);
    atWork.reset();
}

std::optional<std::wstring> PluginLoading::FindSlow(DWORD milliseconds) {
    const std::lock_guard lock(mutex);
    return atWork && GetTickCount() - atWork->since >= milliseconds ? std::optional(atWork->name) : std::nullopt;
}

void PluginLoading::GiveUp() {
    const std::lock_guard lock(mutex);
    givenUp = atWork.has_value();
    if (givenUp)
        std::atomic_ref(*atWork->threads).fetch_add(1);
}
