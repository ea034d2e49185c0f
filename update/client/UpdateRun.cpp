#include "update/client/UpdateRun.h"

#include "core/log/Log.h"
#include "update/client/Alarm.h"
#include "update/engine/IPackageDownloader.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/installer/VeskUpdateInstaller.h"

#include <boost/signals2/signal.hpp>

using UpdateUtil::Connection;

namespace {

using Info = VeskLog::Log<VeskLog::lvl::INFO>;
constexpr wchar_t kChannel[] = L"UpdateClient";

/// How soon it looks again whether others have finished.
constexpr UINT kLockInterval = 1'000;

/// Before a download is tried again: that has brought something since the last time, and that hasn't.
constexpr UINT kShortPause = 100;
constexpr UINT kPauseBetweenAttempts = 5'000;

} // namespace

class UpdateRun::Impl {
public:
    explicit Impl(Owner owner) : m_owner(std::move(owner)) { Listen(); }

    ~Impl() {
        m_connections.clear();
        m_stateChanged.disconnect_all_slots();
        StopWork();
        Enter(State::Idle);
    }

    bool Start() {
        if (m_state == State::Downloading || m_state == State::Installing)
            return false;
        Begin();
        if (m_state != State::Waiting || !UpdateUtil::FindLockTrouble())
            return true;
        StopWork(); // or it would wait for ever
        Enter(State::Idle);
        return false;
    }

    void Stop() {
        const bool isEnd = m_state != State::Idle;
        StopWork();
        Enter(State::Idle);
        if (isEnd) // after what the installer has already told
            m_owner.post([this] {
                if (m_state == State::Idle)
                    TellEnd(/*isStopped*/ true);
            });
    }

    State m_state = State::Idle;
    boost::signals2::signal<void(State)> m_stateChanged;
    boost::signals2::signal<void(const RunEnd&)> m_ended;

private:
    void Listen() {
        UpdateUtil::IPackageDownloaderSignaller& downloader = m_owner.downloader.GetSignaller();
        m_connections.push_back(downloader.ConnectDownloadProgress([this](auto&, auto) { m_hasProgress = true; }));
        m_connections.push_back(downloader.ConnectDownloadCompleted([this] {
            if (m_state == State::Downloading)
                InstallWhatCanBe();
        }));
        m_connections.push_back(downloader.ConnectDownloadStopped([this] { OnDownloadStopped(); }));
        m_connections.push_back(downloader.ConnectDownloadAborted([this] { OnConnectionFailed(); }));

        IUpdateInstallerSignaller& installer = m_owner.installer.GetSignaller();
        m_connections.push_back(installer.ConnectInstallFinished([this] { End(); }));
        m_connections.push_back(installer.ConnectPackageInstallFailed([this](auto&) { OnInstallationFailed(); }));
        m_connections.push_back(installer.ConnectInstallError([this] { OnInstallationFailed(); }));
    }

    /// The only place that releases the lock, and that holds up the starts of programs.
    void Enter(State state) {
        if (state == m_state)
            return;
        if (state == State::Installing)
            m_owner.locker.SetUpdateStarted(true);
        else if (m_state == State::Installing)
            m_owner.locker.SetUpdateFinished(true);
        if (state != State::Downloading && state != State::Installing)
            m_lock.reset();
        m_isEndTold &= state == State::Idle;
        m_state = state;
        m_stateChanged(state);
    }

    void Begin() {
        // They may still be asking for sizes, or not know that they have ended.
        StopWork();
        m_lock = TryAcquireUpdateLock(m_owner.locker, 0);
        if (!m_lock) {
            if (m_state != State::Waiting)
                Info(kChannel) << "Can't resume install: update routines were locked.";
            m_alarm.Set(kLockInterval);
            return Enter(State::Waiting);
        }
        const bool afterOthers = m_state == State::Waiting;
        Enter(State::Downloading);
        Info(kChannel) << "Installation resumed";
        try {
            Download(m_owner.takeWork(afterOthers));
        } catch (const std::exception& error) {
            VeskLog::Log<VeskLog::lvl::ERROR>(kChannel) << "Can't begin the update: " << error.what();
            Soon([this] { AskOrEnd(); });
        }
    }

    void Download(const Packages& packages) {
        if (packages.empty())
            return Soon([this] { End(); });
        m_hasProgress = false;
        m_owner.downloader.StartDownload(packages);
    }

    /// A package that has failed costs only itself, and those that need it.
    void InstallWhatCanBe() {
        StopWork();
        const Packages packages = m_owner.takeInstallable();
        if (packages.empty())
            return AskOrEnd();
        for (const std::string& fullName : packages)
            m_owner.installer.AddPackage(fullName);
        Enter(State::Installing);
        m_owner.installer.StartInstall();
    }

    void StopWork() {
        m_alarm.Stop();
        ++m_stopCount;
        // Also those that have done their work: the downloader counts as running until then.
        m_owner.downloader.Stop();
        m_owner.installer.Stop();
    }

    void End() {
        StopWork();
        Enter(State::Idle);
        TellEnd(/*isStopped*/ false);
    }

    /// The only place that tells it.
    void TellEnd(bool isStopped) {
        if (!std::exchange(m_isEndTold, true))
            m_ended(m_owner.takeEnd(isStopped));
    }

    /// Who looks on may try again, install by hand, or go on without the package.
    void AskOrEnd() {
        if (!m_owner.isWatched())
            return End();
        StopWork();
        Enter(State::Asking);
    }

    /// Unless something else happens before: the listeners expect no end inside of what they call themselves.
    void Soon(std::function<void()> step) {
        m_owner.post([step = std::move(step), this, stopCount = m_stopCount] {
            if (stopCount == m_stopCount)
                step();
        });
    }

    void OnInstallationFailed() {
        if (m_state == State::Installing)
            m_owner.isWatched() ? AskOrEnd() : InstallWhatCanBe();
    }

    /// The connection has failed only if the downloader also says so. When it has been stopped, that is on its way.
    void OnDownloadStopped() {
        if (m_state != State::Downloading)
            return;
        m_owner.downloader.Stop();
        Soon([this] { InstallWhatCanBe(); });
    }

    void OnConnectionFailed() {
        if (m_state != State::Downloading)
            return;
        if (!m_owner.isWatched())
            return InstallWhatCanBe();
        StopWork();
        m_alarm.Set(m_hasProgress ? kShortPause : kPauseBetweenAttempts);
        Enter(State::Pausing);
    }

    const Owner m_owner;
    std::vector<Connection> m_connections;
    std::shared_ptr<UpdateUtil::UpdateScopedLock> m_lock;
    bool m_hasProgress = false;
    unsigned m_stopCount = 0;
    bool m_isEndTold = false;
    Alarm m_alarm{[this] { Begin(); }};
};

UpdateRun::UpdateRun(Owner owner) : m_impl(std::make_unique<Impl>(std::move(owner))) {}

UpdateRun::~UpdateRun() = default;

UpdateRun::State UpdateRun::GetState() const {
    return m_impl->m_state;
}

bool UpdateRun::Start() {
    return m_impl->Start();
}

void UpdateRun::Stop() {
    m_impl->Stop();
}

Connection UpdateRun::ConnectStateChanged(std::function<void(State)> slot) {
    return m_impl->m_stateChanged.connect(std::move(slot));
}

Connection UpdateRun::ConnectEnded(std::function<void(const RunEnd&)> slot) {
    return m_impl->m_ended.connect(std::move(slot));
}
