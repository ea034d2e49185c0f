#pragma once

#include "update/packages/ExistingRepository.h"

namespace UpdateUtil {

/// By the package's name.
using InfoFileMap = std::map<std::string, UpdateServerLib::V3::InfoFile>;
using SharedPackages = std::shared_ptr<const UpdateServerLib::V3::PackageMap>;

/// What a server lists, but nobody can install: full names.
struct UnavailablePackages {
    std::vector<std::string> untrusted;   ///< The publisher has not signed the description.
    std::vector<std::string> undescribed; ///< The server has not given one.
};

/// What was on offer and what was installed at one moment. It never changes, so threads share it. No getter gives null.
class InfoFilesSnapshot {
public:
    /// Empty, and not built.
    InfoFilesSnapshot() = default;
    InfoFilesSnapshot(std::shared_ptr<const InfoFileMap> infoFiles, const ExistingRepository& repository,
                      const UnavailablePackages& unavailable);

    bool IsBuilt() const { return m_isBuilt; }

    const std::shared_ptr<const InfoFileMap>& GetInfoFiles() const { return m_infoFiles; }
    /// On offer in a higher version than is installed.
    const SharedPackages& GetUpdates() const { return m_updates; }
    /// Also a city whose installed issue is on offer, but is no longer what lies in the program folder.
    const SharedPackages& GetNotInstalled() const { return m_notInstalled; }
    const SharedPackages& GetInstalled() const { return m_installed; }
    /// Those, and the lost cities that GetNotInstalled offers again.
    const SharedPackages& GetMarked() const { return m_marked; }
    /// What the server lists above the installed version, but can't be installed: a name, a version, and the installed
    /// package's title. The publisher has not signed the former, and nothing describes the latter.
    const SharedPackages& GetUntrusted() const { return m_untrusted; }
    const SharedPackages& GetUndescribed() const { return m_undescribed; }

    bool HasUpdates() const { return !m_updates->empty(); }
    bool HasInstalled(const std::string& name) const { return m_installed->contains(name); }
    bool GetInstalledParsedName(const std::string& name, UpdateServerLib::V3::PackageParsedName& parsedName) const;

    /// Only the names and versions of the updates count.
    bool Differs(const InfoFilesSnapshot& other) const;

    /// Whether the user's settings lack a note that the user was told of an update; the second makes these notes.
    bool HasUnreportedPackages() const;
    void MarkPackagesReported() const;

private:
    bool m_isBuilt = false;
    std::shared_ptr<const InfoFileMap> m_infoFiles = std::make_shared<InfoFileMap>();
    SharedPackages m_updates = std::make_shared<UpdateServerLib::V3::PackageMap>();
    SharedPackages m_notInstalled = m_updates;
    SharedPackages m_installed = m_updates;
    SharedPackages m_marked = m_updates;
    SharedPackages m_untrusted = m_updates;
    SharedPackages m_undescribed = m_updates;
};

/// The packages whose names the other set has too; all of them when that one is null or empty.
SharedPackages FilterPackagesByKeys(const SharedPackages& packages, const SharedPackages& keys);

} // namespace UpdateUtil
