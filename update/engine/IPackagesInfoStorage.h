#pragma once

#include "update/engine/Connection.h"
#include "update/engine/InfoFilesSnapshot.h"
#include "update/engine/SynchronizeType.h"

// Listeners connect on the owner's thread, and are called there, never inside the call that raises the event.

namespace UpdateUtil {

class ISynchronizeSignaller {
public:
    /// The end of a synchronisation comes after the other events that it raises.
    [[nodiscard]] virtual Connection ConnectSynchronizeStateChanged(std::function<void(SynchronizeType)> slot) = 0;

protected:
    ~ISynchronizeSignaller() = default;
};

/// Each new snapshot raises, in this order: the list's change, if the updates differ; the catalogue's update; and new
/// packages, if some are unreported. Listeners install by themselves on the list's change, so a synchronisation raises
/// it also for updates that are known already, when their automatic installation has become due.
class IPackagesInfoStorageSignaller : public ISynchronizeSignaller {
public:
    [[nodiscard]] virtual Connection ConnectNewPackagesAvailable(Slot slot) = 0;
    [[nodiscard]] virtual Connection ConnectPackagesListChanged(Slot slot) = 0;
    [[nodiscard]] virtual Connection ConnectCatalogUpdated(Slot slot) = 0;

protected:
    ~IPackagesInfoStorageSignaller() = default;
};

/// The catalogue: which packages exist, and which are installed. It follows the installed ones by itself, and asks the
/// server when the user's settings say that it is time. Any thread may use it.
class IPackagesInfoStorage {
public:
    /// Returns at once. While one runs, only a forced call counts: it replaces that one, and gives excluded servers a
    /// new chance. While somebody else holds the update lock, a forced one waits, and any other does nothing.
    virtual void Synchronize(bool force) = 0;
    /// Returns when none runs.
    virtual void CancelSynchronize() = 0;

    /// Never null; it is not built before the first Refresh, synchronisation or installation.
    virtual std::shared_ptr<const InfoFilesSnapshot> GetSnapshot() const = 0;
    /// Reads the store anew, on the caller's thread.
    virtual void Refresh() = 0;
    /// In that version or a higher one.
    virtual bool IsInstalled(const UpdateServerLib::V3::PackageParsedName& package) const = 0;

    virtual SynchronizeType GetSynchronizeState() const = 0;
    virtual void MarkPackagesReported() = 0;
    virtual bool HasUnreportedPackages() const = 0;
    virtual IPackagesInfoStorageSignaller& GetSignaller() = 0;

protected:
    ~IPackagesInfoStorage() = default;
};

} // namespace UpdateUtil
