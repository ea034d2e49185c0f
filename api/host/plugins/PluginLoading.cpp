#include "api/host/plugins/PluginLoading.h"

#include "api/host/plugins/PluginDescription.h"
#include "api/host/plugins/PluginShell.h"
#include "core/file/FileWrite.h"
#include "core/text/Conversion.h"
#include "platform/sync/Clock.h"
#include "platform/system/Files.h"
#include "platform/system/ShellFolders.h"

#include <mutex>

namespace {

struct AtWork {
    std::wstring name;
    DWORD since;
};

std::mutex mutex;
std::optional<AtWork> atWork;
bool givenUp = false;

/// What the file says ends with an empty line. Older paths may follow.
constexpr std::string_view kEnd = "\n\n";

std::string LineOf(const PluginDescription& plugin) {
    return WideToAnsi(plugin.GetDescriptorPath()) + '\n';
}

std::wstring NotePath() {
    const std::filesystem::path folder = Platform::UserDataFolder() / "vesk";
    std::error_code failure; // then there is no file either
    std::filesystem::create_directories(folder, failure);
    return AnsiToWide((folder / "loading-plugin").native());
}

} // namespace

PluginLoading::PluginLoading() {
    // Not around the constructor: that would throw on.
    try {
        m_file = std::make_unique<Tesvil::file_write_win32>(NotePath(), OPEN_ALWAYS);
        const std::string left = m_file->ReadAll();
        m_fatal = '\n' + left.substr(0, left.find(kEnd) + 1);
        m_file->WriteAt(0, kEnd);
    } catch (const std::exception&) {
        // Another process is loading, or the user's folder can't be written: the plug-ins work all the same.
    }
}

PluginLoading::~PluginLoading() {
    const std::lock_guard lock(mutex);
    atWork.reset();
    if (m_file && !std::exchange(givenUp, false))
        DeleteFileW(m_file->Path().c_str());
}

bool PluginLoading::WasFatal(const PluginDescription& plugin) const {
    return m_fatal.find('\n' + LineOf(plugin)) != m_fatal.npos;
}

void PluginLoading::Enter(const PluginDescription& plugin) {
    const std::lock_guard lock(mutex);
    atWork = {plugin.GetName(), GetTickCount()};
    Note(LineOf(plugin));
}

void PluginLoading::EnterAll(const std::vector<std::shared_ptr<PluginShell>>& plugins) {
    const std::lock_guard lock(mutex);
    atWork.reset();
    std::string lines;
    for (const auto& plugin : plugins)
        lines += LineOf(plugin->GetDescription());
    Note(lines);
}

void PluginLoading::Note(const std::string& lines) {
    if (!m_file || givenUp)
        return;
    try {
        m_file->WriteAt(0, lines + '\n');
    } catch (const std::exception&) {
        // The disk is full; that is no reason not to load it.
    }
}

std::optional<std::wstring> PluginLoading::FindSlow(DWORD milliseconds) {
    const std::lock_guard lock(mutex);
    return atWork && GetTickCount() - atWork->since >= milliseconds ? std::optional(atWork->name) : std::nullopt;
}

void PluginLoading::GiveUp() {
    const std::lock_guard lock(mutex);
    givenUp = atWork.has_value();
}
