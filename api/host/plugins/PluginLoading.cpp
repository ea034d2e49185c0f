#include "api/host/plugins/PluginLoading.h"

#include "api/host/plugins/PluginDescription.h"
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

std::wstring NotePath() {
    const std::filesystem::path folder = Platform::UserDataFolder() / "vesk";
    std::error_code failure; // then there is no file either
    std::filesystem::create_directories(folder, failure);
    return AnsiToWide((folder / "loading-plugin").native());
}

} // namespace

PluginLoading::PluginLoading() try {
    m_file = std::make_unique<Tesvil::file_write_win32>(NotePath(), OPEN_ALWAYS);
    const std::string left = m_file->ReadAll();
    m_fatal = left.substr(0, left.find('\n'));
    m_file->WriteAt(0, "\n");
} catch (const std::exception&) {
    // Another process is loading, or the user's folder can't be written: the plug-ins work all the same.
}

PluginLoading::~PluginLoading() {
    const std::lock_guard lock(mutex);
    atWork.reset();
    if (m_file && !std::exchange(givenUp, false))
        DeleteFileW(m_file->Path().c_str());
}

bool PluginLoading::WasFatal(const PluginDescription& plugin) const {
    return WideToAnsi(plugin.GetDescriptorPath()) == m_fatal;
}

void PluginLoading::Enter(const PluginDescription& plugin) {
    const std::lock_guard lock(mutex);
    atWork = {plugin.GetName(), GetTickCount()};
    if (!m_file || givenUp)
        return;
    try {
        m_file->WriteAt(0, WideToAnsi(plugin.GetDescriptorPath()) + '\n');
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
