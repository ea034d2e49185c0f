#pragma once

#include "api/host/plugins/PluginDescription.h"
#include "api/idl/Plugins.h"
#include "platform/objects/ComPtr.h"

namespace Platform {
class Guest;
}

/// One plug-in of one view, with its status. Whatever the plug-in throws ends here, and each failure is logged.
class PluginShell {
public:
    /// Without an object, which Load makes, it stands for a plug-in that the user has disabled.
    explicit PluginShell(std::shared_ptr<const PluginDescription> description,
                         std::function<void(int change)> countThread = nullptr);
    PluginShell(const PluginShell&) = delete;
    PluginShell& operator=(const PluginShell&) = delete;
    ~PluginShell() { Terminate(); }

    /// Creates the plug-in's object and reads its XMLInfo into the description. A failure gives a shell without object.
    /// `countThread` goes to its Platform::Guest.
    static std::shared_ptr<PluginShell> Load(const std::shared_ptr<PluginDescription>& description,
                                             std::function<void(int change)> countThread);

    /// Any answer but S_OK drops the plug-in.
    bool Initialize(VeskCore::IVesk* root, VeskCore::IBaseViewThread* view);
    /// Lets go of the plug-in, which is told if it was initialised.
    void Terminate();

    // These four drop the plug-in.
    void MarkInitFailed() { Drop(Failure::Initialization); }
    /// What it requires has never become available.
    void MarkNotLoaded();
    /// The named plug-in, which it cannot do without, is disabled or has failed.
    void MarkBlocked(const std::wstring& name);
    /// This once, since the program had ended while it was loading.
    void MarkLeftOut();

    const PluginDescription& GetDescription() const { return *m_description; }
    /// Null when it is disabled, dropped or terminated.
    const ComPtr<VeskCore::IVeskPlugin>& GetPlugin() const { return m_plugin; }
    bool IsInitialized() const { return m_initialized; }
    /// Whether the program waits for an answer of the plug-in's.
    bool IsBeingCalled() const;
    /// Not when it was left out: it gets another chance.
    bool HasFailed() const { return m_failure != Failure::None && m_failure != Failure::LeftOut; }
    /// Why it is not initialised, for the user.
    std::wstring StatusText() const;

    bool HasOptions() const;
    /// The plug-in's own dialog, if it has one.
    void ShowOptions() const;

private:
    enum class Failure { None, Initialization, NeverSatisfied, Blocked, LeftOut };

    void Drop(Failure failure);

    std::shared_ptr<const PluginDescription> m_description;
    const std::shared_ptr<Platform::Guest> m_guest; ///< The plug-in's code runs only through it.
    ComPtr<VeskCore::IVeskPlugin> m_plugin;
    bool m_initialized = false;
    Failure m_failure = Failure::None;
    std::wstring m_blockerName;
};
