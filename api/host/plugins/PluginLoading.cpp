#include "api/host/plugins/PluginLoading.h"

#include "api/host/plugins/PluginDescription.h"
#include "core/file/FileWrite.h"
#include "core/text/Conversion.h"
#include "platform/files/Files.h"
#include "platform/files/ShellFolders.h"
#include "platform/sync/Clock.h"

#include <atomic>
#include <map>
#include <mutex>
#include <set>
#include <sstream>

namespace {

/// A line is a mark and the descriptor's path.
constexpr char kIdle = ' ';
constexpr char kRunning = '!';

std::string PathOf(const PluginDescription& plugin) {
    return WideToAnsi(plugin.GetDescriptorPath());
}

std::wstring NotePath() {
    const std::filesystem::path folder = Platform::UserRuntimeFolder() / "vesk";
    std::error_code failure; // then there is no file either
    std::filesystem::create_directories(folder, failure);
    return AnsiToWide((folder / "loading-plugin").native());
}

} // namespace

/// The file. It is written, not mapped: where there is no room, to change a mapped page would end the program. It lies
/// where that is quick: a plug-in can be called thousands of times while it loads.
class LoadingNote {
public:
    LoadingNote() {
        try {
            m_file = std::make_unique<Tesvil::file_write_win32>(NotePath(), OPEN_ALWAYS);
            FindCulprits(m_file->ReadAll());
            std::filesystem::resize_file(WideToAnsi(m_file->Path()), 0);
        } catch (const std::exception&) {
            // Another process is loading, or the user's folder can't be written: the plug-ins work all the same.
        }
    }

    bool Accuses(const std::string& plugin) const { return m_culprits.contains(plugin); }

    void Count(const std::string& plugin, int change) noexcept {
        const std::lock_guard lock(m_mutex);
        if (!m_file)
            return;
        try {
            m_threads[plugin] += change;
            Write();
        } catch (const std::exception&) {
            Remove(); // what is there is no longer true
        }
    }

    void GiveUp(const std::string& plugin) {
        Count(plugin, 1);
        m_outlastsLoading = true;
    }

    void EndLoading() {
        const std::lock_guard lock(m_mutex);
        if (m_file && !m_outlastsLoading)
            Remove();
        m_file.reset();
    }

private:
    /// Those marked or, when none is, all listed.
    void FindCulprits(const std::string& left) {
        std::set<std::string> listed;
        std::istringstream lines(left);
        for (std::string line; std::getline(lines, line);)
            if (line.size() > 1)
                (line.front() == kIdle ? listed : m_culprits).insert(line.substr(1));
        if (m_culprits.empty())
            m_culprits = std::move(listed);
    }

    void Write() {
        std::string text;
        for (const auto& [plugin, threads] : m_threads)
            text += (threads ? kRunning : kIdle) + plugin + '\n';
        m_file->WriteAt(0, text);
    }

    void Remove() {
        DeleteFileW(m_file->Path().c_str());
        m_file.reset();
    }

    std::set<std::string> m_culprits; ///< Of the last loading.

    std::mutex m_mutex;
    std::unique_ptr<Tesvil::file_write_win32> m_file; ///< Null without one, and when loading has ended.
    std::map<std::string, int> m_threads;             ///< By the descriptors' paths.
    std::atomic<bool> m_outlastsLoading = false;
};

namespace {

struct AtWork {
    std::wstring name;
    std::string path;
    DWORD since;
    std::shared_ptr<LoadingNote> note;
};

std::mutex mutex;
std::optional<AtWork> atWork;

} // namespace

PluginLoading::PluginLoading() : m_note(std::make_shared<LoadingNote>()) {}

PluginLoading::~PluginLoading() {
    Leave();
    m_note->EndLoading();
}

bool PluginLoading::WasFatal(const PluginDescription& plugin) const {
    return m_note->Accuses(PathOf(plugin));
}

std::function<void(int change)> PluginLoading::CounterFor(const PluginDescription& plugin) {
    return [note = m_note, path = PathOf(plugin)](int change) { note->Count(path, change); };
}

void PluginLoading::Enter(const PluginDescription& plugin) {
    m_note->Count(PathOf(plugin), 0);
    const std::lock_guard lock(mutex);
    atWork = {plugin.GetName(), PathOf(plugin), GetTickCount(), m_note};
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
    if (atWork)
        atWork->note->GiveUp(atWork->path);
}
