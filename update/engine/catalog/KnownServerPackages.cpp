#include "update/engine/catalog/KnownServerPackages.h"

#include "core/Exceptions.h"
#include "core/file/FileWrite.h"
#include "core/fs/ScopedDeleteFiles.h"
#include "core/log/Log.h"
#include "update/engine/context/UpdateUtilContextInternal.h"
#include "update/engine/server/ServerConnection.h"
#include "update/engine/store/InfoFiles.h"
#include "update/engine/store/SafeFile.h"
#include "update/settings/UpdateRoot.h"

namespace UpdateUtil {

using namespace UpdateServerLib::V3;
using UpdateServerLib::ProtocolVersion;

namespace {

/// By the package's name.
using Versions = std::map<std::string, PackageVersion>;

Versions HighestVersions(const InfoFolder& folder) {
    Versions highest;
    for (const InfoFile& file : folder.files) {
        PackageVersion& version = highest[file.GetParsedName().name];
        version = std::max(version, file.GetParsedName().version);
    }
    return highest;
}

/// Returns the highest versions that stay. Hidden packages count too, or they would be fetched every time.
Versions RemoveObsolete(const InfoFolder& folder, const std::vector<std::string>& fullNames, ProtocolVersion protocol) {
    ScopedDeleteFiles obsolete;
    for (const std::wstring& path : folder.badFiles)
        obsolete.Add(path);

    const std::set<std::string> listed(fullNames.begin(), fullNames.end());
    Versions kept;
    for (const InfoFile& file : folder.files) {
        const PackageParsedName& package = file.GetParsedName();
        if (file.GetFormat() != static_cast<int>(protocol) || !listed.contains(file.GetPackage().fullName))
            obsolete.AddNarrow(file.GetPath());
        else
            kept[package.name] = std::max(kept[package.name], package.version);
    }
    return kept;
}

/// False for a malformed name, which does not cost the others.
bool IsNeeded(const std::string& fullName, const Versions& known) try {
    const PackageParsedName package(fullName);
    return !known.contains(package.name) || package.version > known.at(package.name);
} catch (const Tesvil::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"KnownServerPackages") << error.what();
    return false;
}

std::vector<std::string> WithoutKnown(std::vector<std::string> fullNames, const Versions& known) {
    std::erase_if(fullNames, [&](const std::string& fullName) { return !IsNeeded(fullName, known); });
    return fullNames;
}

} // namespace

KnownServerPackages::KnownServerPackages(UpdateUtilContextInternal& context, HANDLE stopEvent) {
    ServerConnection& server = *context.GetServerConnection();
    const std::vector<std::string> fullNames = server.GetServerPackageNames(stopEvent);
    const Versions known = RemoveObsolete(ReadInfoFolder(context), fullNames, server.GetProtocolKind());
    const std::vector<std::string> needed = WithoutKnown(fullNames, known);
    // The list's age tells when the next check is due, and what has failed to come should not wait for that.
    const auto update =
        needed.empty() ? ServerConnection::InfoFilesUpdate() : server.UpdateInfoFiles(needed, stopEvent);
    if (update.haveAllCome)
        SaveInfolist(fullNames);
    for (const std::string& fullName : WithoutKnown(needed, HighestVersions(ReadInfoFolder(context))))
        (update.refused.contains(fullName) ? m_unavailable.untrusted : m_unavailable.undescribed).push_back(fullName);
    m_infoFiles = CollectInfoFiles(context);
}

void KnownServerPackages::SaveInfolist(const std::vector<std::string>& fullNames) {
    std::string text;
    for (const std::string& fullName : fullNames)
        text.append("<rv_il full_name=\"").append(fullName).append("\" />\n");
    if (!SafeWriteFile(GetInfolistPath(), text))
        Tesvil::throw_write_failure("Can't save infolist.");
}

} // namespace UpdateUtil
