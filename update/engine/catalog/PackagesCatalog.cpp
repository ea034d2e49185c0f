#include "update/engine/catalog/PackagesCatalog.h"

#include "update/engine/StorePaths.h"
#include "update/engine/catalog/KnownServerPackages.h"
#include "update/engine/catalog/PackagesInfoStorageSignaller.h"
#include "update/engine/context/UpdateUtilContextInternal.h"
#include "update/engine/server/ServerConnection.h"
#include "update/engine/store/InfoFiles.h"
#include "update/settings/Schedule.h"
#include "update/settings/UpdateSettings.h"

namespace UpdateUtil {

PackagesCatalog::PackagesCatalog(UpdateUtilContextInternal& context)
    : m_context(context), m_signaller(std::make_unique<PackagesInfoStorageSignaller>(context)),
      m_installed(GetInstalledDir()), m_storeWatcher([this] { Refresh(); }),
      m_synchronisation(context,
                        {
                            .onWaiting = [this] { m_signaller->SetSynchronizeState(SynchronizeLocked); },
                            .onStarted = [this](bool hasLock) { OnSyncStarted(hasLock); },
                            .onPackages = [this](const KnownServerPackages& packages) { OnSyncPackages(packages); },
                            .onFailed = [this] { OnSyncFailed(); },
                        }),
      m_reminder([this] { OnReminder(); }), m_stopping(context.ConnectStopping([this] { CancelSynchronize(); })) {}

PackagesCatalog::~PackagesCatalog() = default;

void PackagesCatalog::Synchronize(bool force) {
    if (force)
        m_context.GetServerConnection()->ClearServerLists();
    m_synchronisation.Start(force);
}

void PackagesCatalog::CancelSynchronize() {
    m_synchronisation.StopCurrent();
    FinishSynchronisation(/*haveUpdatesChanged*/ false);
}

std::shared_ptr<const InfoFilesSnapshot> PackagesCatalog::GetSnapshot() const {
    const std::lock_guard lock(m_mutex);
    return m_snapshot;
}

void PackagesCatalog::Refresh() {
    FireChangeEvents(Rebuild());
}

bool PackagesCatalog::IsInstalled(const UpdateServerLib::V3::PackageParsedName& package) const {
    UpdateServerLib::V3::PackageParsedName installed;
    return GetSnapshot()->GetInstalledParsedName(package.name, installed) && package.version <= installed.version;
}

SynchronizeType PackagesCatalog::GetSynchronizeState() const {
    return m_signaller->GetSynchronizeState();
}

void PackagesCatalog::MarkPackagesReported() {
    GetSnapshot()->MarkPackagesReported();
}

bool PackagesCatalog::HasUnreportedPackages() const {
    return GetSnapshot()->HasUnreportedPackages();
}

IPackagesInfoStorageSignaller& PackagesCatalog::GetSignaller() {
    return *m_signaller;
}

void PackagesCatalog::OnSyncStarted(bool hasLock) {
    // It is under way already when this one replaces another. If the lock has gone to somebody else in between, nothing
    // else would ever end that state.
    if (hasLock && GetSynchronizeState() != SynchronizeWithServer)
        m_signaller->SetSynchronizeState(SynchronizeWithServer);
    else if (!hasLock && IsSynchronisationUnderWay())
        FinishSynchronisation(/*haveUpdatesChanged*/ false);
}

void PackagesCatalog::OnSyncPackages(const KnownServerPackages& packages) {
    {
        const std::lock_guard lock(m_rebuilding);
        m_unavailable = packages.GetUnavailable();
    }
    const bool haveUpdatesChanged = Rebuild();
    if (!GetSnapshot()->HasUpdates() && RegistryHelper::GetAutoInstall())
        RegistryHelper::SetLastUpdateTimeNow();
    const bool isInstallationDue = IsInstallationNewlyDue();
    FinishSynchronisation(haveUpdatesChanged || isInstallationDue);
}

/// True once a day, so that a failing installation is not tried with every synchronisation.
bool PackagesCatalog::IsInstallationNewlyDue() {
    if (!RegistryHelper::IsAutoInstallDue() || !IsPeriodElapsed(m_lastDueInstallation, UpdatePeriod::Daily))
        return false;
    m_lastDueInstallation = GetLocalNow();
    return true;
}

void PackagesCatalog::OnSyncFailed() {
    if (GetSynchronizeState() == SynchronizeWithServer)
        m_signaller->SetSynchronizeState(SynchronizeFail);
}

/// Who missed a notice need not wait for the next check, which may be a week off.
void PackagesCatalog::OnReminder() {
    if (!m_context.IsStarted())
        return;
    if (RegistryHelper::IsUpdateCheckDue())
        Synchronize(/*force*/ false);
    else if (RegistryHelper::GetMissedNoticeTime())
        TellOfNewPackages();
}

bool PackagesCatalog::Rebuild() {
    const std::lock_guard rebuilding(m_rebuilding);
    const std::shared_ptr<const InfoFileMap> infoFiles = CollectInfoFiles(m_context);
    m_installed.Rescan();
    const auto snapshot = std::make_shared<const InfoFilesSnapshot>(infoFiles, m_installed, m_unavailable);

    const std::lock_guard lock(m_mutex);
    return snapshot->Differs(*std::exchange(m_snapshot, snapshot));
}

void PackagesCatalog::FireChangeEvents(bool haveUpdatesChanged) {
    if (haveUpdatesChanged)
        m_signaller->FirePackagesListChanged();
    m_signaller->FireCatalogUpdated();
    TellOfNewPackages();
}

void PackagesCatalog::TellOfNewPackages() {
    if (HasUnreportedPackages() && RegistryHelper::IsNoticeDue(RegistryHelper::GetMissedNoticeTime()))
        m_signaller->FireNewPackagesAvailable();
}

bool PackagesCatalog::IsSynchronisationUnderWay() const {
    const SynchronizeType state = GetSynchronizeState();
    return state == SynchronizeWithServer || state == SynchronizeLocked;
}

/// The listeners of the changes find the state as it will be, and hear of it last.
void PackagesCatalog::FinishSynchronisation(bool haveUpdatesChanged) {
    const bool wasUnderWay = IsSynchronisationUnderWay();
    if (wasUnderWay)
        m_signaller->StoreSynchronizeState(SynchronizeOk);
    FireChangeEvents(haveUpdatesChanged);
    if (wasUnderWay)
        m_signaller->SetSynchronizeState(SynchronizeOk);
}

} // namespace UpdateUtil
