#pragma once

#include "platform/Types.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

class PluginDescription;
class PluginShell;

namespace Tesvil {
class file_write_win32;
}

/// While a view's plug-ins load, a file of the user's says which one is at work, and then names them all until they
/// have shown what they added. It stays behind when the program ends there, and the next loading leaves out whom it
/// names. Of several that load at once, only the first keeps the file.
class PluginLoading {
public:
    /// Begins with what the last loading has left behind.
    PluginLoading();
    PluginLoading(const PluginLoading&) = delete;
    PluginLoading& operator=(const PluginLoading&) = delete;
    ~PluginLoading();

    /// Whether the last loading ended at this plug-in together with the program, or the user has given it up there. The
    /// program may also have ended when all were about to show.
    bool WasFatal(const PluginDescription& plugin) const;

    /// The plug-in's code runs from now on.
    void Enter(const PluginDescription& plugin);
    /// They have loaded. From now until this ends, the code of any may run.
    void EnterAll(const std::vector<std::shared_ptr<PluginShell>>& plugins);

    // For any thread

    /// The name of the plug-in that has been at work for so long.
    static std::optional<std::wstring> FindSlow(DWORD milliseconds);
    /// The next loading leaves out the one that is at work now, however this one ends.
    static void GiveUp();

private:
    void Note(const std::string& lines);

    std::string m_fatal; ///< Each path between line ends.
    std::unique_ptr<Tesvil::file_write_win32> m_file;
};
