#pragma once

#include "platform/Types.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

class PluginDescription;

/// While a view's plug-ins load and first show what they add, a file of the user's lists them, and marks those whose
/// code is running. It stays behind when the program ends there. The next loading leaves out those marked or, when none
/// is, all. Of several that load at once, only the first keeps the file.
class PluginLoading {
public:
    /// Begins with what the last loading has left behind.
    PluginLoading();
    PluginLoading(const PluginLoading&) = delete;
    PluginLoading& operator=(const PluginLoading&) = delete;
    ~PluginLoading();

    /// Whether the program has ended in this plug-in's code while the last ones loaded, or may have, or the user has
    /// given it up there.
    bool WasFatal(const PluginDescription& plugin) const;

    /// For its Platform::Guest, so that the file tells whose code is running.
    std::function<void(int change)> CounterFor(const PluginDescription& plugin);

    /// This one is loading from now on. The file lists it.
    void Enter(const PluginDescription& plugin);
    /// All have loaded.
    void Leave();

    // For any thread

    /// The name of the plug-in that has been loading for so long.
    static std::optional<std::wstring> FindSlow(DWORD milliseconds);
    /// The next loading leaves out the one that is loading now, however this one ends.
    static void GiveUp();

private:
    const std::shared_ptr<class LoadingNote> m_note; ///< The plug-ins' too, which outlive the loading.
};
