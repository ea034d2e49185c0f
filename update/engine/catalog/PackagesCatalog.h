#pragma once

#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/catalog/AsyncServerSync.h"
#include "update/engine/catalog/BackgroundThreads.h"
#include "update/settings/LocalTime.h"

#include <mutex>

namespace UpdateUtil {

class PackagesInfoStorageSignaller;

class PackagesCatalog final : public IPackagesInfoStorage {
public:
    explicit PackagesCatalog(UpdateUtilContextInternal& context);
    ~PackagesCatalog();

    void Synchronize(bool force) override;
    void CancelSynchronize() override;
    std::shared_ptr<const InfoFilesSnapshot> GetSnapshot() const override;
    void Refresh() override;
    bool IsInstalled(const UpdateServerLib::V3::PackageParsedName& package) const override;
    SynchronizeType GetSynchronizeState() const override;
    void MarkPackagesReported() override;
    bool HasUnreportedPackages() const override;
    IPackagesInfoStorageSignaller& GetSignaller() override;

    /// From Synchronize until that has raised all its events and sent the statistics; it does neither when it finds the
    /// update lock taken.
    bool IsSynchronizing() const { return m_synchronisation.IsBusy(); }

private:
    void OnSyncStarted(bool hasLock);
    void OnSyncPackages(const KnownServerPackages& packages);
    void OnSyncFailed();
    bool IsInstallationNewlyDue();
    void OnReminder();

    /// True when the updates have changed.
    bool Rebuild();
    void FireChangeEvents(bool haveUpdatesChanged);
    void TellOfNewPackages();
    bool IsSynchronisationUnderWay() const;
    void FinishSynchronisation(bool haveUpdatesChanged);

    UpdateUtilContextInternal& m_context;
    const std::unique_ptr<PackagesInfoStorageSignaller> m_signaller;

    mutable std::mutex m_mutex; ///< Only for the next line, so that windows never wait for the disk.
    std::shared_ptr<const InfoFilesSnapshot> m_snapshot = std::make_shared<InfoFilesSnapshot>();
    std::mutex m_rebuilding; ///< For the next two.
    ExistingRepository m_installed;
    UnavailablePackages m_unavailable;              ///< As of the last synchronisation.
    std::optional<LocalTime> m_lastDueInstallation; ///< Only for the synchronisation's thread.

    // Their threads use all that is above them.
    Helpers::LazyDirectoryWatcherThread m_storeWatcher;
    AsyncServerSyncHolder m_synchronisation;
    AutoUpdateReminder m_reminder;
    Connection m_stopping;
};

} // namespace UpdateUtil
