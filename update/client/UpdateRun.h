#pragma once

#include "update/client/RunEnd.h"
#include "update/engine/Connection.h"

#include <functional>
#include <memory>

class VeskUpdateInstaller;

namespace UpdateUtil {
class IPackageDownloader;
class IUpdateGlobalLocker;
} // namespace UpdateUtil

/// The program's update run: it downloads packages and installs them, and alone holds the update lock for that. For the
/// UI thread.
class UpdateRun {
public:
    enum class State {
        Idle,        ///< The lock is free for others.
        Waiting,     ///< Another program is updating. The run begins by itself when that has ended.
        Downloading, ///< Programs can be started.
        Pausing,     ///< The connection has failed, and the lock is free. The run tries again by itself.
        Installing,  ///< Starts of the program wait.
        Asking,      ///< A package has failed, and who looks on is to say how that is dealt with. The lock is free.
    };

    /// Full names, in the order of their installation.
    using Packages = std::vector<std::string>;

    struct Owner {
        UpdateUtil::IUpdateGlobalLocker& locker;
        UpdateUtil::IPackageDownloader& downloader;
        VeskUpdateInstaller& installer;
        /// Runs work later on the UI thread, unless the object is destroyed before.
        std::function<void(std::function<void()>)> post;
        /// What is to be done; asked whenever the run has taken the lock. The flag says that others have held it
        /// meanwhile.
        std::function<Packages(bool afterOthers)> takeWork;
        /// What of it can be installed now; asked after the download, and when a package could not be installed.
        std::function<Packages()> takeInstallable;
        /// Whether the user looks on, for whom the run tries again when the connection has failed.
        std::function<bool()> isWatched;
        /// What has become of the run; asked once, when it has ended. The flag says that somebody has stopped it.
        std::function<RunEnd(bool isStopped)> takeEnd;
    };

    /// The owner's parts outlive the object.
    explicit UpdateRun(Owner owner);
    /// The engine must have been stopped.
    ~UpdateRun();

    State GetState() const;
    bool IsActive() const { return GetState() != State::Idle; }

    /// Begins, or goes on after a failure. False when it is at work, or when nobody can have the update lock.
    bool Start();
    /// Waits for the package that is being installed. What has been downloaded stays for the next run. The end is told
    /// later.
    void Stop();

    [[nodiscard]] UpdateUtil::Connection ConnectStateChanged(std::function<void(State)> slot);
    /// Told once for each run, however it has ended. It is idle then, and the listeners may start it again.
    [[nodiscard]] UpdateUtil::Connection ConnectEnded(std::function<void(const RunEnd&)> slot);

private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};
