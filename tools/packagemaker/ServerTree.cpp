#include "tools/packagemaker/ServerTree.h"

#include "core/Exceptions.h"
#include "core/fs/ScopedDeleteFiles.h"
#include "core/text/Conversion.h"
#include "tools/packagemaker/CityFiles.h"
#include "tools/packagemaker/InstallerPackage.h"
#include "update/packages/UnpackPackage.h"
#include "update/packages/text/XmlElement.h"
#include "update/packages/writer/PackageTexts.h"
#include "update/packages/writer/Streams.h"
#include "update/packages/writer/WriteDeltaFile.h"

#include <ranges>

namespace PackageMaker {
namespace {

namespace fs = std::filesystem;
using namespace UpdateServerLib;

constexpr char kDownloadFolder[] = "download", kFormat2Folder[] = "format2", kKeptFolder[] = "kept";
constexpr char kInstallerSuffix[] = ".msi";

fs::path Unfinished(const fs::path& path) {
    return path.string() + WideToAnsi(kUnfinishedSuffix);
}

void CheckNames(const V3::PackageInfo& package) {
    const V3::PackageParsedName& name = package.parsedName;
    if (name.isDelta || name.name.empty() || name.version.number.empty() || name.GetFullName() != package.fullName ||
        !V3::IsSafeInFileName(package.fullName))
        throw Tesvil::exception("no package can be named " + package.fullName);

    // One that does not parse would break every selection on the clients.
    for (const V3::PackageRequirement& requirement : package.requirements)
        V3::ParsePackageFullName(WideToAnsi(requirement.fullName));
    for (const std::wstring& feature : package.features)
        V3::ParsePackageFullName(WideToAnsi(feature));
}

bool HaveSameBytes(const fs::path& one, const fs::path& other) {
    const auto hash = [](const fs::path& file) { return HashFile(AnsiToWide(file.string())); };
    return hash(one) == hash(other);
}

} // namespace

ServerTree::ServerTree(const fs::path& root, const PackageSigner& signer) : m_root(root), m_signer(signer) {
    for (const char* folder : {kDownloadFolder, kFormat2Folder, kKeptFolder})
        fs::create_directories(root / folder);
}

void ServerTree::Publish(V3::PackageInfo package, const fs::path& folder, unsigned deltaCount) {
    CheckNames(package);
    const Name name = package.parsedName;
    const std::vector<Name> earlier = ListVersions()[name.GetQualifiedName()];
    const bool isPublished = !earlier.empty() && earlier.front().GetFullName() == package.fullName;
    if (!isPublished && !earlier.empty() && name.version <= earlier.front().version)
        throw Tesvil::exception(
            package.fullName + " is not above " + earlier.front().GetFullName() +
            ": versions are compared from the left. Of a date, raise the first number with each issue");
    CheckCityFiles(package, folder);
    if (package.fileName.empty())
        package.fileName = AnsiToWide(package.fullName + kInstallerSuffix);

    const fs::path installer = Unfinished(Kept(name));
    SilentScopedDeleteFiles guard;
    guard.AddNarrow(installer);
    WriteInstallerPackage(installer, m_signer.Sign(MakeDescription(package, DescriptionForm::Mark)), folder);

    if (isPublished) {
        if (!HaveSameBytes(installer, Kept(name)))
            throw Tesvil::exception("another " + package.fullName +
                                    " is published already: this one needs a higher version");
        return FinishTree();
    }
    WriteDownloads(package, installer);
    for (const Name& source : earlier | std::views::take(deltaCount))
        WriteDelta(name, installer, source);

    fs::rename(installer, Kept(name));
    FinishTree();
}

void ServerTree::FinishTree() const {
    WriteWholeFile(m_root / "ping", "ok\n");
    WriteInfolist();
}

auto ServerTree::ListVersions() const -> std::map<std::string, std::vector<Name>> {
    std::map<std::string, std::vector<Name>> packages;
    for (const fs::directory_entry& entry : fs::directory_iterator(m_root / kKeptFolder)) {
        const fs::path& file = entry.path();
        if (file.extension() != kInstallerSuffix)
            continue;
        const Name name(file.stem().string());
        packages[name.GetQualifiedName()].push_back(name);
    }

    for (auto& [name, versions] : packages)
        std::ranges::sort(versions, std::greater(), &Name::version);
    return packages;
}

void ServerTree::WriteDownloads(V3::PackageInfo& package, const fs::path& installer) const {
    const Name& name = package.parsedName;
    const fs::path packed = Download(name, ".msiz");
    fs::remove(packed);
    AppendGzipped(packed, {installer});
    package.dataSize = fs::file_size(packed);

    const auto writeSigned = [&](const fs::path& path, const std::string& text) {
        WriteWholeFile(path, m_signer.Sign(text));
    };
    writeSigned(Download(name, ".sign"), MakeSignFileText(HashFile(AnsiToWide(installer.string()))));
    writeSigned(Download(name, ".info"), MakeDescription(package, DescriptionForm::Format3));
    writeSigned(m_root / kFormat2Folder / (package.fullName + ".info"),
                MakeDescription(package, DescriptionForm::Format2));
}

void ServerTree::WriteDelta(const Name& name, const fs::path& installer, const Name& earlier) const {
    const Name deltaName = V3::MakeDeltaPackageName(name, earlier);
    const fs::path delta = Download(deltaName, ".delta");
    WriteDeltaFile(delta, deltaName, Kept(earlier), installer, m_signer);

    if (fs::file_size(delta) >= fs::file_size(Download(name, ".msiz")))
        fs::remove(delta);
}

void ServerTree::WriteInfolist() const {
    std::string xml = "<packages>\n";
    for (const auto& [name, versions] : ListVersions())
        xml += XmlElement("package", {}, {{"full_name", versions.front().GetFullNameW()}}) + '\n';
    xml += "</packages>\n";

    const fs::path infolist = m_root / "infolist";
    WriteWholeFile(Unfinished(infolist), xml);
    fs::rename(Unfinished(infolist), infolist);
}

fs::path ServerTree::Download(const Name& name, const char* suffix) const {
    return m_root / kDownloadFolder / (name.GetFullName() + suffix);
}

fs::path ServerTree::Kept(const Name& name) const {
    return m_root / kKeptFolder / (name.GetFullName() + kInstallerSuffix);
}

} // namespace PackageMaker
