#pragma once

#include "api/idl/Plugins.h"
#include "api/util/Wrappers.h"

#include <memory>
#include <string>
#include <vector>

class BaseViewThreadContext;
class PluginDescription;
class PluginLoading;
class PluginManagerCOMObject;
class PluginShell;
class ProhibitedPlugins;

using PluginShells = std::vector<std::shared_ptr<PluginShell>>;

/// The plug-ins of one view (plugins/README.md). One that fails costs only itself: the failure is logged and becomes
/// its status. For the UI thread.
class PluginManagerImpl {
public:
    explicit PluginManagerImpl(BaseViewThreadContext& context);
    /// Terminates the plug-ins that still run.
    ~PluginManagerImpl();

    /// "Plugins" beside the program; empty when the program's path is unknown.
    static std::wstring GetPluginsFolder();

    /// Creates those below the folder that the user has not disabled, and initialises each after those that it
    /// requires. One that ended the program when it was last loaded is left out this once. Throws
    /// InitializationAbortException when the start-up dialog says stop.
    void LoadPlugins(const std::wstring& folder);
    /// For the frame's idle turns: asks the user, once, whether to disable the plug-in that was left out. Of several it
    /// says how to.
    void OnIdle();
    /// Empties the lists, then terminates the plug-ins in the order of their initialisation. First it waits in the loop
    /// until all have answered what the program asks them; an answer that is missing after 30 s may come later.
    void ReleasePlugins();

    /// In the order of their initialisation.
    const PluginShells& GetLoadedPlugins() const { return m_loaded; }
    /// Those, and then the others in the order in which they were set aside.
    PluginShells GetAllPlugins() const;

    /// The user's choice for the views that open from now on. Throws when it can't be stored.
    static bool IsPluginEnabled(const std::wstring& descriptorPath);
    static void SetPluginEnabled(const std::wstring& descriptorPath, bool enabled);
    /// By the same choice, for the first plug-in with exactly this name; false when there is none.
    bool IsNamedPluginDisabled(std::wstring_view name) const;

    /// The same object while the client holds it.
    ComPtr<VeskCore::IPluginManager> GetCOMObject(const ClientIdentityPtr& identity);

private:
    std::vector<std::shared_ptr<PluginDescription>> ReadPluginDescriptions(const std::wstring& folder) const;
    std::shared_ptr<PluginShell> CreateShell(const std::shared_ptr<PluginDescription>& description,
                                             ProhibitedPlugins& prohibited, PluginLoading& loading);
    /// Initialises the plug-in or finds it blocked; false when it has to wait for one that it requires.
    bool Settle(const std::shared_ptr<PluginShell>& shell, std::size_t total, PluginLoading& loading);
    void Start(const std::shared_ptr<PluginShell>& shell);

    MultiWrappedContentBase<PluginManagerImpl, PluginManagerCOMObject> m_wrappers{*this};
    BaseViewThreadContext& m_context;
    PluginShells m_loaded;
    PluginShells m_notLoaded;
    PluginShells m_leftOut;                   ///< Until the user has been asked.
    std::unique_ptr<PluginLoading> m_loading; ///< Until the frame has been drawn.
};

/// The first with exactly this tag, or null.
std::shared_ptr<PluginShell> FindPluginShellByTag(const PluginShells& shells, std::wstring_view tag);
