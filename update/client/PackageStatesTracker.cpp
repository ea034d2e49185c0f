#include "update/client/PackageStatesTracker.h"

#include "platform/system/Errors.h"
#include "stat/counting/StatCollectorFactory.h"
#include "update/client/PackageRestartCheck.h"
#include "update/client/VeskUpdateContext.h"
#include "update/client/states/FailureReasons.h"
#include "update/client/states/StoredPackageStates.h"
#include "update/engine/IPackageFilesStorage.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/StorePaths.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/download/InstallationRoom.h"
#include "update/installer/VeskUpdateInstaller.h"
#include "update/packages/DownloadRecords.h"
#include "update/packages/InstallFailure.h"
#include "update/packages/PackageLists.h"
#include "update/packages/Requirements.h"

using namespace UpdateServerLib::V3;
using namespace UpdateUtil;

namespace {

using Row = PackageStatesTracker::PackageCurrentState;

/// The package among those left out without which this one can't be installed; null when there is none.
const Row* FindNeeded(const PackageInfo& package, const std::vector<Row>& rows, const std::vector<Row>& leftOut,
                      const PackageMap& installed) {
    for (const PackageRequirement& requirement : package.requirements) {
        const auto satisfies = [&](const Row& row) { return IsRequirementSatisfied(requirement, row.package); };
        const auto isInstalled = [&](const auto& entry) { return IsRequirementSatisfied(requirement, entry.second); };
        if (requirement.fwd || std::ranges::any_of(rows, satisfies) || std::ranges::any_of(installed, isInstalled))
            continue;
        if (const auto needed = std::ranges::find_if(leftOut, satisfies); needed != leftOut.end())
            return &*needed;
    }
    return nullptr;
}

} // namespace

class PackageStatesTracker::Impl {
public:
    using Rows = std::shared_ptr<std::vector<PackageCurrentState>>;
    using RowStep = std::function<void(PackageCurrentState&)>;

    explicit Impl(VeskUpdateContext& owner) : context(owner) {
        FollowDownloader();
        FollowInstaller();
    }

    static Rows MakeRows() { return std::make_shared<std::vector<PackageCurrentState>>(); }

    /// The first row of the package, if there is one.
    bool ApplyToPackage(const std::string& fullName, const RowStep& step) const {
        const PackageParsedName name(fullName);
        const auto row = std::ranges::find_if(
            *processed, [&](const PackageCurrentState& each) { return IsSamePackage(each.package.parsedName, name); });
        if (row == processed->end())
            return false;
        step(*row);
        return true;
    }

    void SetFirstStateMatching(StateType state, bool (*matches)(StateType)) const {
        const auto row = std::ranges::find_if(*processed, matches, &PackageCurrentState::state);
        if (row != processed->end())
            row->state = state;
    }

    /// Goes on from what the store has of the package.
    bool Add(const std::string& fullName) const {
        const PackageParsedName name(fullName);
        const auto fresh = MakePackageState(name, context.GetEngine());
        if (!fresh)
            return false;
        const auto known = std::ranges::find_if(
            *stored, [&](const PackageCurrentState& row) { return IsSamePackage(row.package.parsedName, name); });
        processed->push_back(known == stored->end() ? *fresh : *known);
        return true;
    }

    VeskUpdateContext& context;
    Rows processed = MakeRows();
    Rows excluded = MakeRows();
    Rows stored = MakeRows();
    bool wasPackageInstalled = false;

    void Exclude(const PackageParsedName& name) {
        const Rows kept = MakeRows();
        for (const PackageCurrentState& row : *processed)
            (IsSamePackage(row.package.parsedName, name) ? excluded : kept)->push_back(row);
        processed = kept;
        for (PackageCurrentState& row : *excluded)
            row.state = LeftOut;
    }

    /// Each that is left out may be needed by others.
    void ExcludeDependants() {
        const SharedPackages installed = context.GetEngine().GetPackagesCatalog()->GetSnapshot()->GetInstalled();
        const auto isDependant = [&](PackageCurrentState& row) {
            const PackageCurrentState* needed =
                row.state == Complete ? nullptr : FindNeeded(row.package, *processed, *excluded, *installed);
            if (needed)
                row.reason = ExplainNeed(needed->package);
            return needed != nullptr;
        };
        for (;;) {
            const auto row = std::ranges::find_if(*processed, isDependant);
            if (row == processed->end())
                return;
            Exclude(PackageParsedName(row->package.fullName));
        }
    }

    void ExcludeFailed() {
        const Rows rows = processed;
        for (const PackageCurrentState& row : *rows) {
            if (row.state == Complete || row.state == Downloaded)
                continue;
            Exclude(row.package.parsedName);
            if (std::wstring& reason = excluded->back().reason; reason.empty())
                reason = ExplainFailure(context, row.state);
        }
        ExcludeDependants();
    }

    /// What could not be installed for want of room, or lies on a full disk, only takes more of it.
    void ClearFullDisk() const {
        const auto lacksRoom = [text = Platform::ErrorText(ERROR_DISK_FULL)](const PackageCurrentState& row) {
            return row.reason == text;
        };
        if (std::ranges::none_of(*processed, lacksRoom) && std::ranges::none_of(*excluded, lacksRoom) &&
            !InstallationRoom::IsStoreFull())
            return;
        // Another program may be at work by now.
        if (const auto lock = TryAcquireUpdateLock(*context.GetEngine().GetGlobalLocker(), 0))
            context.GetEngine().GetPackageFilesStorage()->DeleteAllBut({});
    }

    /// An open city tells of its new data itself (CityFileWatch).
    void CompleteByOthers(PackageCurrentState& row) const {
        row.state = Complete;
        row.isByOthers = true;
        const auto snapshot = context.GetEngine().GetPackagesCatalog()->GetSnapshot();
        if (!HasCategory(row.package, PackageCategory::City) &&
            MakePackageRestartCheck(row.package.parsedName, *snapshot)->IsRestartNeeded())
            context.GetInstaller().RequireRestart();
    }

private:
    void FollowDownloader() {
        IPackageDownloaderSignaller& events = context.GetEngine().GetPackageDownloader()->GetSignaller();
        connections.push_back(events.ConnectPackageDownloadStarted(Set(Downloading)));
        connections.push_back(events.ConnectPackageFileReceived(Set(Unpacking)));
        connections.push_back(events.ConnectPackageDownloaded(Set(Downloaded)));
        connections.push_back(events.ConnectPackageBrokenOff([this](const std::string& fullName) {
            FailDownload(fullName, DownloadFailed, ExplainBrokenOff(context));
        }));
        connections.push_back(events.ConnectPackageDownloadFailed([this](const std::string& fullName) {
            FailDownload(fullName, UnpackFailed, ExplainFailure(context, UnpackFailed));
        }));
        connections.push_back(
            events.ConnectPackageLacksRoom([this](const std::string& fullName, const std::wstring& reason) {
                FailDownload(fullName, UnpackFailed, reason);
            }));
        connections.push_back(
            events.ConnectDownloadStopped([this] { SetFirstStateMatching(DownloadFailed, IsDownloadPhase); }));
        connections.push_back(
            events.ConnectDownloadProgress(std::bind_front(&Impl::ChangePackageDownloadStatus, this)));
        connections.push_back(events.ConnectFileDownloadStarted([this](const std::string& fullName) {
            ExtStat::AddDownloadBeginRecord(context.GetStatCollectorFactory(), fullName);
        }));
    }

    void FollowInstaller() {
        IUpdateInstallerSignaller& events = context.GetInstaller().GetSignaller();
        connections.push_back(events.ConnectPackageInstallStarted(Set(Installing)));
        connections.push_back(events.ConnectPackageInstalled(std::bind_front(&Impl::PackageInstallCompleted, this)));
        connections.push_back(events.ConnectPackageInstallFailed(std::bind_front(&Impl::PackageInstallFailed, this)));
        connections.push_back(
            events.ConnectInstallError([this] { SetFirstStateMatching(InstallFailed, IsInstallPhase); }));
    }

    std::function<void(const std::string&)> Set(StateType state) {
        return [this, state](const std::string& fullName) { ChangePackageStatus(fullName, state); };
    }

    void FailDownload(const std::string& fullName, StateType state, const std::wstring& reason) const {
        ApplyToPackage(fullName, [&](PackageCurrentState& row) {
            row.state = state;
            row.reason = reason;
        });
    }

    void ChangePackageStatus(const std::string& fullName, StateType state) const {
        ApplyToPackage(fullName, [state](PackageCurrentState& row) { row.state = state; });
    }

    void ChangePackageDownloadStatus(const IPackageDownloaderSignaller::SharedInfo& file, std::uint32_t bytes) const {
        ApplyToPackage(file->fullName, [&](PackageCurrentState& row) {
            row.state = Downloading;
            if (file->dataSize > 0)
                row.package.dataSize = file->dataSize;
            row.done = bytes;
        });
    }

    void PackageInstallCompleted(const std::string& fullName) {
        ApplyToPackage(fullName, WriteRecord);

        context.GetEngine().GetPackageFilesStorage()->PutAwayInstalled(PackageParsedName(fullName));
        ApplyToPackage(fullName, [](PackageCurrentState& row) {
            row.state = Complete;
            row.reason.clear();
        });
        wasPackageInstalled = true;
    }

    void PackageInstallFailed(const std::string& fullName) const {
        const std::wstring reason = ExplainInstallFailure(context.GetInstaller().GetLastFailure());
        ApplyToPackage(fullName, [&](PackageCurrentState& row) {
            row.state = InstallFailed;
            // Who only declines to install by hand changes nothing about it.
            if (!reason.empty())
                row.reason = reason;
        });
    }

    static void WriteRecord(const PackageCurrentState& row) try {
        WriteInstalledRecord(GetDownloadsLogPath(), row.isUpdate, row.package.fullName, row.package);
    } catch (const std::exception&) {
        // The journal is for information only.
    }

    std::vector<Connection> connections;
};

PackageStatesTracker::PackageStatesTracker(VeskUpdateContext& context) : m_impl(std::make_unique<Impl>(context)) {}

PackageStatesTracker::~PackageStatesTracker() = default;

bool PackageStatesTracker::AddPackageToProcess(const std::string& fullName) {
    if (fullName.empty())
        return false;
    if (m_impl->ApplyToPackage(fullName, [](PackageCurrentState&) {}))
        return true;
    try {
        return m_impl->Add(fullName);
    } catch (const std::exception&) {
        return false;
    }
}

void PackageStatesTracker::RefreshRealSizesOfProcessedPackages(const RealSizes& sizes) {
    if (!sizes)
        return;
    for (PackageCurrentState& row : *m_impl->processed) {
        const auto size = sizes->find(row.package.fullName);
        if (size != sizes->end() && IsDownloadPhase(row.state))
            row.package.dataSize = static_cast<std::int32_t>(size->second.size);
    }
}

void PackageStatesTracker::ClearProcessedPackages() {
    if (!m_impl->processed->empty())
        m_impl->processed = Impl::MakeRows();
}

void PackageStatesTracker::ResetExcludedPackages() {
    m_impl->excluded = Impl::MakeRows();
}

void PackageStatesTracker::ExcludePackage(const std::string& fullName) {
    const PackageParsedName name(fullName);
    const bool isKnown = m_impl->ApplyToPackage(fullName, [](PackageCurrentState& row) {
        if (row.reason.empty())
            row.reason = ExplainSkipping();
    });
    m_impl->Exclude(name);
    m_impl->ExcludeDependants();

    // Another program may be at work on the same package by now.
    const auto lock = TryAcquireUpdateLock(*m_impl->context.GetEngine().GetGlobalLocker(), 0);
    if (isKnown && lock)
        m_impl->context.GetEngine().GetPackageFilesStorage()->DeletePackage(name);
}

bool PackageStatesTracker::LeaveOutFailedPackages() {
    const Impl::Rows processed = m_impl->processed, excluded = m_impl->excluded;
    m_impl->excluded = std::make_shared<std::vector<PackageCurrentState>>(*excluded);
    m_impl->ExcludeFailed();
    if (!GetUnfinishedPackages().empty())
        return true;
    m_impl->processed = processed;
    m_impl->excluded = excluded;
    return false;
}

void PackageStatesTracker::ResetStatesForResume() {
    const IPackagesInfoStorage& catalogue = *m_impl->context.GetEngine().GetPackagesCatalog();
    for (PackageCurrentState& row : *m_impl->processed) {
        if (row.state == UnpackFailed)
            row.done = 0;
        if (row.state != Complete && catalogue.IsInstalled(row.package.parsedName))
            m_impl->CompleteByOthers(row);
        if (IsDownloadPhase(row.state))
            row.state = WaitingForDownload;
        else if (IsInstallPhase(row.state))
            row.state = Downloaded;
        row.reason.clear();
    }
    // A run begins, so the update lock is held.
    m_impl->context.GetEngine().GetPackageFilesStorage()->DeleteUselessFiles(catalogue);
    m_impl->SetFirstStateMatching(Downloading, IsDownloadPhase);
}

std::vector<RunEnd::Package> PackageStatesTracker::TakeEnd(bool isStopped) {
    if (!isStopped)
        m_impl->ExcludeFailed();
    m_impl->ClearFullDisk();
    using Package = RunEnd::Package;
    std::vector<Package> packages;
    for (const States& rows : {GetProcessedPackages(), GetExcludedPackages()})
        for (const PackageCurrentState& row : *rows)
            packages.push_back({row.package.fullName, row.package.title,
                                row.state != Complete ? Package::NotInstalled
                                : row.isByOthers      ? Package::InstalledByOthers
                                                      : Package::Installed,
                                row.reason});
    return packages;
}

void PackageStatesTracker::LoadStoredPackageStates(const RealSizes& sizes) {
    m_impl->stored =
        std::make_shared<std::vector<PackageCurrentState>>(ReadStoredPackageStates(m_impl->context.GetEngine(), sizes));
}

PackageStatesTracker::States PackageStatesTracker::GetProcessedPackages() const {
    return m_impl->processed;
}

std::vector<std::string> PackageStatesTracker::GetUnfinishedPackages() const {
    std::vector<std::string> fullNames;
    for (const PackageCurrentState& row : *m_impl->processed)
        if (row.state != Complete)
            fullNames.push_back(row.package.fullName);
    return fullNames;
}

PackageStatesTracker::States PackageStatesTracker::GetExcludedPackages() const {
    return m_impl->excluded;
}

std::wstring PackageStatesTracker::GetReason(const std::string& fullName) const {
    for (const States& rows : {GetProcessedPackages(), GetExcludedPackages()}) {
        for (const PackageCurrentState& row : *rows)
            if (row.package.fullName == fullName)
                return row.reason;
    }
    return {};
}

PackageStatesTracker::States PackageStatesTracker::GetStoredPackageStates() const {
    return m_impl->stored;
}

bool PackageStatesTracker::WasPackageInstalled() const {
    return m_impl->wasPackageInstalled;
}

std::set<std::string> CollectPackageFullNames(const UpdateServerLib::V3::PackageMap& packages) {
    std::set<std::string> fullNames;
    for (const auto& [name, package] : packages)
        fullNames.insert(package.fullName);
    return fullNames;
}
