#include "update/installer/VeskUpdateInstaller.h"

#include "core/log/Log.h"
#include "platform/sync/Sync.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/threads/Thread.h"
#include "update/installer/InstallerChain.h"
#include "update/protocol/Stopping.h"

#include <atomic>

using UpdateServerLib::V3::PackageParsedName;
using UpdateUtil::StoppableLock;

namespace {
using ErrorLog = VeskLog::Log<VeskLog::lvl::ERROR>;
constexpr const wchar_t* kLogChannel = L"Installer";
} // namespace

class VeskUpdateInstaller::Impl {
public:
    explicit Impl(Owner owner)
        : m_owner(std::move(owner)), m_reporter(m_owner), m_workLock(CreateMutexW(nullptr, FALSE, nullptr)) {}

    void AddPackage(const std::string& fullName) {
        if (!fullName.empty() && std::ranges::find(m_packages, fullName) == m_packages.end())
            m_packages.push_back(fullName);
    }

    bool StartInstall() {
        if (IsRunning())
            return Refuse("Can't start install process: previous still active.");
        if (m_packages.empty())
            return Refuse("Can't start install process: empty package list.");

        m_thread.Stop();
        m_inWork = std::exchange(m_packages, {});
        m_isRunning = true;
        m_thread.Start();
        return true;
    }

    bool IsRunning() const { return m_isRunning; }

    void Stop() {
        m_thread.Stop();
        m_packages.clear();
        const StoppableLock manualInstallation(m_workLock.get(), nullptr);
    }

    bool ManualInstall(const PackageParsedName& package) {
        const StoppableLock work(m_workLock.get(), nullptr);
        std::string failure;
        if (TryManualInstall(package, failure))
            return true;

        ErrorLog(kLogChannel) << "Failed to manual install package: " << package.GetFullName();
        m_reporter.Fail(package.GetFullName(), failure);
        return false;
    }

    void FinishManualInstall() {
        m_reporter.Finish();
        m_packages.clear();
    }

    IUpdateInstallerSignaller& GetSignaller() { return m_reporter.GetSignaller(); }
    const std::string& GetLastFailure() const { return m_reporter.GetLastFailure(); }
    bool IsRestartRequired() const { return m_reporter.IsRestartRequired(); }
    void RequireRestart() { m_reporter.RequireRestart(); }

private:
    static bool Refuse(const char* reason) {
        ErrorLog(kLogChannel) << reason;
        return false;
    }

    bool TryManualInstall(const PackageParsedName& package, std::string& failure) try {
        return m_reporter.Install(package, [&] {
            const InstallationAttempt attempt = m_owner.manualInstaller(package);
            failure = attempt.failure;
            return attempt.hasRun && IsInstalledNow(*m_owner.engine.GetPackagesCatalog(), package);
        });
    } catch (const std::exception&) {
        return false;
    }

    void Run() try {
        const StoppableLock work(m_workLock.get(), m_thread.GetStopEvent());
        const auto failed = InstallerChain(m_owner, m_thread.GetStopEvent()).InstallAll(m_inWork, m_reporter);
        m_isRunning = false;
        if (failed)
            m_reporter.Fail(failed->fullName, failed->reason);
        else
            m_reporter.Finish();
    } catch (...) {
        Fail();
    }

    void Fail() {
        ErrorLog(kLogChannel) << "Failed to install: unexpected error.";
        m_isRunning = false;
        m_reporter.GetSignaller().InstallError();
    }

    const Owner m_owner;
    InstallReporter m_reporter;
    /// Held by whoever installs.
    const Tesvil::unique_handle m_workLock;
    std::vector<std::string> m_packages;
    std::vector<std::string> m_inWork;
    /// False as soon as the listeners are about to hear of the run's end.
    std::atomic<bool> m_isRunning = false;
    UpdateUtil::Thread m_thread{[this] { Run(); }, [this](const std::string&) { Fail(); }};
};

VeskUpdateInstaller::VeskUpdateInstaller(Owner owner) : m_impl(std::make_unique<Impl>(std::move(owner))) {}

VeskUpdateInstaller::~VeskUpdateInstaller() = default;

void VeskUpdateInstaller::AddPackage(const std::string& fullName) {
    m_impl->AddPackage(fullName);
}

bool VeskUpdateInstaller::StartInstall() {
    return m_impl->StartInstall();
}

bool VeskUpdateInstaller::IsRunning() {
    return m_impl->IsRunning();
}

void VeskUpdateInstaller::Stop() {
    m_impl->Stop();
}

bool VeskUpdateInstaller::ManualInstall(const PackageParsedName& package) {
    return m_impl->ManualInstall(package);
}

void VeskUpdateInstaller::FinishManualInstall() {
    m_impl->FinishManualInstall();
}

const std::string& VeskUpdateInstaller::GetLastFailure() const {
    return m_impl->GetLastFailure();
}

bool VeskUpdateInstaller::IsRestartRequired() const {
    return m_impl->IsRestartRequired();
}

void VeskUpdateInstaller::RequireRestart() {
    m_impl->RequireRestart();
}

IUpdateInstallerSignaller& VeskUpdateInstaller::GetSignaller() const {
    return m_impl->GetSignaller();
}
