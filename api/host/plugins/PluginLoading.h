#pragma once

#include "platform/Types.h"

#include <optional>
#include <string>

class PluginDescription;

namespace Tesvil {
class file_write_win32;
}

/// While a view's plug-ins load, a file of the user's says which one is at work. It stays behind when the program ends
/// there, and the next loading leaves that plug-in out. Of several that load at once, only the first keeps the file.
class PluginLoading {
public:
    /// Begins with what the last loading has left behind.
    PluginLoading();
    PluginLoading(const PluginLoading&) = delete;
    PluginLoading& operator=(const PluginLoading&) = delete;
    ~PluginLoading();

    /// Whether the last loading ended at this plug-in together with the program, or the user has given it up there.
    bool WasFatal(const PluginDescription& plugin) const;

    /// The plug-in's code runs from now on.
    void Enter(const PluginDescription& plugin);

    // For any thread

    /// The name of the plug-in that has been at work for so long.
    static std::optional<std::wstring> FindSlow(DWORD milliseconds);
    /// The next loading leaves out the one that is at work now, however this one ends.
    static void GiveUp();

private:
    std::string m_fatal;
    std::unique_ptr<Tesvil::file_write_win32> m_file;
};
