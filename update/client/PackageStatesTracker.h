#pragma once

#include "update/client/RunEnd.h"
#include "update/engine/Connection.h"
#include "update/engine/IPackageDownloader.h"

#include <memory>
#include <set>
#include <vector>

class VeskUpdateContext;

/// The packages of the current update run and how far each has come. It follows the downloader and the installer. Names
/// are full names. For the UI thread.
class PackageStatesTracker {
public:
    // The bits of a state
    static constexpr int DownloadPhase = 0x400;
    static constexpr int InstallPhase = 0x800;
    static constexpr int Active = 0x4000;
    static constexpr int Error = 0x8000;

    enum StateType {
        Complete = 6,
        LeftOut = 7, ///< Only among the excluded packages.
        WaitingForDownload = DownloadPhase,
        Downloading = Active | DownloadPhase | 2,
        Unpacking = Active | DownloadPhase | 3,
        Downloaded = InstallPhase | 4,
        DownloadFailed = Error | DownloadPhase | 2,
        UnpackFailed = Error | DownloadPhase | 3,
        Installing = Active | InstallPhase | 5,
        InstallFailed = Error | InstallPhase | 4,
    };

    static bool IsActive(StateType state) { return state & Active; }
    static bool IsError(StateType state) { return state & Error; }
    static bool IsDownloadPhase(StateType state) { return state & DownloadPhase; }
    static bool IsInstallPhase(StateType state) { return state & InstallPhase; }

    struct PackageCurrentState {
        /// For a page: "Status...", "Percent", "PartSize", "Reason", or a field of the package; in UTF-8, not escaped.
        std::string GetPackageStatusValue(std::string_view key) const;

        UpdateServerLib::V3::PackageInfo package;
        StateType state = WaitingForDownload;
        std::uint32_t done = 0; ///< bytes
        bool isUpdate = false;
        /// Another program has installed it.
        bool isByOthers = false;
        /// Why it could not be installed, or was left out, in words for the user.
        std::wstring reason;
    };

    /// Holders of an emptied or shortened list keep what they have.
    using States = std::shared_ptr<const std::vector<PackageCurrentState>>;
    using RealSizes = std::shared_ptr<const UpdateUtil::IPackageDownloader::RealSizeMap>;

    explicit PackageStatesTracker(VeskUpdateContext& context);
    ~PackageStatesTracker();

    /// True when the package is in the list now. It goes on from what an earlier run has left.
    bool AddPackageToProcess(const std::string& fullName);
    void RefreshRealSizesOfProcessedPackages(const RealSizes& sizes);
    void ClearProcessedPackages();
    void ResetExcludedPackages();
    /// Takes the package out of the run, and deletes its files. Those that can't be installed without it go too, but
    /// their files stay.
    void ExcludePackage(const std::string& fullName);
    /// Takes out what has not come or could not be installed, and what needs that. False when nothing would be left to
    /// install; then all stay, for another attempt.
    bool LeaveOutFailedPackages();
    /// What others have installed meanwhile is complete.
    void ResetStatesForResume();
    /// What has become of each package. Unless somebody has stopped the run, all that is not installed is left out now.
    /// After a full disk no download stays.
    std::vector<RunEnd::Package> TakeEnd(bool isStopped);
    /// Reads what earlier runs have left in the store.
    void LoadStoredPackageStates(const RealSizes& sizes);

    States GetProcessedPackages() const;
    /// Those that are not complete.
    std::vector<std::string> GetUnfinishedPackages() const;
    States GetExcludedPackages() const;
    /// Of a package that the last run has not installed; empty for all others.
    std::wstring GetReason(const std::string& fullName) const;
    States GetStoredPackageStates() const;

    /// Since the object was made.
    bool WasPackageInstalled() const;

private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};

std::set<std::string> CollectPackageFullNames(const UpdateServerLib::V3::PackageMap& packages);

/// "57%" of the package's size; empty when that is unknown.
std::wstring FormatPackagePercent(std::uint32_t done, const PackageStatesTracker::PackageCurrentState& row);
