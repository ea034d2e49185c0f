#pragma once

#include <functional>
#include <memory>

class PackageSelection;
class PackageStatesTracker;
class ProxyLogin;
class UpdateRun;
class VeskMessageLoopImitation;
class VeskUpdateInstaller;

namespace ExtStat {
class StatCollectorFactory;
}

namespace UpdateUtil {
class UpdateUtilContext;
}

namespace VeskCommon {
class PostponedExec;
}

/// What the parts of the program's update share. For the UI thread, but for Post.
class VeskUpdateContext {
public:
    /// The engine must outlive the object. `isWatched` tells whether the user looks on at a run.
    VeskUpdateContext(UpdateUtil::UpdateUtilContext& engine, std::shared_ptr<VeskCommon::PostponedExec> postponedExec,
                      std::shared_ptr<ProxyLogin> proxyLogin, std::function<bool()> isWatched);
    ~VeskUpdateContext();

    UpdateUtil::UpdateUtilContext& GetEngine() const { return m_engine; }
    VeskUpdateInstaller& GetInstaller() const { return *m_installer; }
    PackageStatesTracker& GetStatesTracker() const { return *m_statesTracker; }
    PackageSelection& GetPackageSelection() const { return *m_packageSelection; }
    UpdateRun& GetRun() const { return *m_run; }
    ProxyLogin& GetProxyLogin() const { return *m_proxyLogin; }
    /// The application runs its idle turns.
    VeskMessageLoopImitation& GetMessageLoopImitation() const { return *m_messageLoop; }
    ExtStat::StatCollectorFactory& GetStatCollectorFactory() const { return *m_statCollectorFactory; }
    const std::shared_ptr<VeskCommon::PostponedExec>& GetPostponedExec() const { return m_postponedExec; }

    /// Runs the work on the UI thread later, unless the client has ended by then.
    void Post(std::function<void()> work) const;

    /// A run is under way, even if it waits.
    bool IsBusy() const;

private:
    UpdateUtil::UpdateUtilContext& m_engine;
    std::shared_ptr<VeskCommon::PostponedExec> m_postponedExec;
    std::shared_ptr<ProxyLogin> m_proxyLogin;
    std::unique_ptr<VeskMessageLoopImitation> m_messageLoop;
    std::unique_ptr<ExtStat::StatCollectorFactory> m_statCollectorFactory;
    std::unique_ptr<VeskUpdateInstaller> m_installer;
    std::unique_ptr<PackageStatesTracker> m_statesTracker;
    std::unique_ptr<PackageSelection> m_packageSelection;
    std::unique_ptr<UpdateRun> m_run;
};
