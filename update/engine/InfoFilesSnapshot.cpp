#include "update/engine/InfoFilesSnapshot.h"

#include "core/text/Conversion.h"
#include "update/engine/store/InstalledCity.h"
#include "update/settings/UpdateSettings.h"

namespace UpdateUtil {

using namespace UpdateServerLib::V3;

namespace {

/// As far as the names tell.
SharedPackages DescribeUnavailable(const std::vector<std::string>& fullNames, const ExistingRepository& repository) {
    const auto packages = std::make_shared<PackageMap>();
    for (const std::string& fullName : fullNames) {
        const PackageParsedName name(fullName);
        const ExistingRepository::SharedInfo mark = repository.Find(name.name);
        if (mark && name.version <= mark->GetParsedName().version)
            continue;
        (*packages)[name.name] = {.fullName = fullName,
                                  .title = mark ? mark->GetPackage().title : AnsiToWide(name.name),
                                  .issue = AnsiToWide(name.version.GetText()),
                                  .parsedName = name};
    }
    return packages;
}

} // namespace

InfoFilesSnapshot::InfoFilesSnapshot(std::shared_ptr<const InfoFileMap> infoFiles, const ExistingRepository& repository,
                                     const UnavailablePackages& unavailable)
    : m_isBuilt(true), m_infoFiles(std::move(infoFiles)),
      m_untrusted(DescribeUnavailable(unavailable.untrusted, repository)),
      m_undescribed(DescribeUnavailable(unavailable.undescribed, repository)) {
    PackageMap updates, notInstalled, installed, marked;
    for (const auto& [name, file] : *m_infoFiles) {
        const ExistingRepository::SharedInfo mark = repository.Find(name);
        const PackageVersion version = mark ? mark->GetParsedName().version : PackageVersion();
        if (!mark || (file.GetParsedName().version == version && IsLostCity(mark->GetPackage())))
            notInstalled[name] = file.GetPackage();
        else if (!version.GetText().empty() && file.GetParsedName().version > version)
            updates[name] = file.GetPackage();
    }
    for (const auto& [name, mark] : repository.GetPackages()) {
        marked[name] = mark->GetPackage();
        if (!notInstalled.contains(name))
            installed[name] = mark->GetPackage();
    }

    m_updates = std::make_shared<PackageMap>(std::move(updates));
    m_notInstalled = std::make_shared<PackageMap>(std::move(notInstalled));
    m_installed = std::make_shared<PackageMap>(std::move(installed));
    m_marked = std::make_shared<PackageMap>(std::move(marked));
}

bool InfoFilesSnapshot::GetInstalledParsedName(const std::string& name, PackageParsedName& parsedName) const {
    if (!HasInstalled(name))
        return false;
    parsedName = m_installed->at(name).parsedName;
    return true;
}

bool InfoFilesSnapshot::Differs(const InfoFilesSnapshot& other) const {
    return !std::ranges::equal(*m_updates, *other.m_updates, [](const auto& left, const auto& right) {
        return left.first == right.first && left.second.parsedName.version == right.second.parsedName.version;
    });
}

bool InfoFilesSnapshot::HasUnreportedPackages() const {
    return std::ranges::any_of(*m_updates, [](const auto& update) {
        return RegistryHelper::IsNewerThanStatusVersion(update.second.parsedName);
    });
}

void InfoFilesSnapshot::MarkPackagesReported() const {
    for (const auto& [name, package] : *m_updates)
        RegistryHelper::StoreStatusVersion(package.parsedName);
}

SharedPackages FilterPackagesByKeys(const SharedPackages& packages, const SharedPackages& keys) {
    if (!packages || packages->empty() || !keys || keys->empty())
        return packages;

    const auto filtered = std::make_shared<PackageMap>(*packages);
    std::erase_if(*filtered, [&](const auto& entry) { return !keys->contains(entry.first); });
    return filtered;
}

} // namespace UpdateUtil
