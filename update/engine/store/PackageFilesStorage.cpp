#include "update/engine/store/PackageFilesStorage.h"

#include "core/file/FileWrite.h"
#include "core/fs/Operations.h"
#include "core/fs/ScopedDeleteFiles.h"
#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/StorePaths.h"
#include "update/engine/store/MsiLookup.h"
#include "update/engine/threads/StopCheckpoint.h"
#include "update/packages/UnpackPackage.h"
#include "update/packages/files/FileHelpers.h"

namespace UpdateUtil {

using namespace UpdateServerLib;
using V3::PackageParsedName;
using ErrorLog = VeskLog::Log<VeskLog::lvl::ERROR>;
using FileData = IPackageFilesStorage::FileData;
using FileType = IPackageFilesStorage::FileType;

namespace {

constexpr wchar_t kLogChannel[] = L"FileStorage";

bool StripSuffix(std::wstring& name, std::wstring_view suffix) {
    if (!name.ends_with(suffix))
        return false;
    name.resize(name.size() - suffix.size());
    return true;
}

FileType StripType(std::wstring& name) {
    if (StripSuffix(name, kMsizSuffix))
        return FileType::Msiz;
    if (StripSuffix(name, kDeltaSuffix))
        return FileType::Delta;
    return StripSuffix(name, kMsiSuffix) ? FileType::Msi : FileType::None;
}

std::optional<FileData> Classify(const WIN32_FIND_DATAW& entry) try {
    std::wstring name = entry.cFileName;
    const bool isPartial = StripSuffix(name, kPartSuffix);
    const FileType type = StripType(name);
    if (type == FileType::None)
        return std::nullopt;
    return FileData{PackageParsedName(name), entry.cFileName, type, entry.nFileSizeLow, isPartial};
} catch (const std::exception&) {
    return std::nullopt;
}

/// The server now has the package in the other form.
bool IsAbandoned(const FileData& file, const IPackageDownloader::RealSizeMap* sizes) {
    if (!file.isPartial || !sizes || sizes->empty())
        return false;
    const auto size = sizes->find(WideToAnsi(MakePackageBaseName(file.parsedName)));
    const bool comesAsDelta = size != sizes->end() && size->second.isDelta;
    return file.fileType == (comesAsDelta ? FileType::Msiz : FileType::Delta);
}

bool Supersedes(const FileData& file, const FileData& kept) {
    if (file.parsedName.version != kept.parsedName.version)
        return file.parsedName.version > kept.parsedName.version;
    return file.fileType == FileType::Msi || (kept.isPartial && !file.isPartial);
}

/// Returns the name of the file that is of no use any more, if any.
std::optional<std::wstring> KeepBetter(IPackageFilesStorage::FileMap& files, const FileData& file) {
    const auto [place, isNew] = files.try_emplace(file.parsedName.name, file);
    if (isNew)
        return std::nullopt;

    FileData& kept = place->second;
    if (kept.isPartial && file.isPartial && kept.parsedName.version == file.parsedName.version) {
        // Only the server can tell which of the two will go on.
        files.erase(place);
        return std::nullopt;
    }
    return Supersedes(file, kept) ? std::exchange(kept, file).fileName : file.fileName;
}

struct TempFiles {
    IPackageFilesStorage::FileMap useful;
    // Names
    std::vector<std::wstring> superseded;
    std::vector<std::wstring> foreign;
};

TempFiles SortTempFiles(const IPackageDownloader::RealSizeMap* sizes) {
    TempFiles files;
    for (const WIN32_FIND_DATAW& entry : EnumFiles::EnumSubFiles(GetTempDir() + L'*', EnumFiles::Kind::Files)) {
        const std::optional<FileData> file = Classify(entry);
        if (!file) {
            files.foreign.push_back(entry.cFileName);
        } else if (file->size != 0 && !IsAbandoned(*file, sizes)) {
            if (const auto loser = KeepBetter(files.useful, *file))
                files.superseded.push_back(*loser);
        }
    }
    return files;
}

void DeleteForeignAndSuperseded() {
    const TempFiles files = SortTempFiles(nullptr);
    ScopedDeleteFiles useless;
    for (const std::wstring& name : files.foreign) {
        ErrorLog(kLogChannel) << "Icorrect file type: " << name;
        useless.Add(GetTempDir() + name);
    }
    for (const std::wstring& name : files.superseded)
        useless.Add(GetTempDir() + name);
}

} // namespace

std::shared_ptr<const IPackageFilesStorage::FileMap>
PackageFilesStorage::ScanTempFiles(const std::shared_ptr<const IPackageDownloader::RealSizeMap>& sizes) const {
    return std::make_shared<FileMap>(SortTempFiles(sizes.get()).useful);
}

void PackageFilesStorage::DeleteUselessFiles(const IPackagesInfoStorage& catalogue) {
    DeleteForeignAndSuperseded();
    ScopedDeleteFiles installed;
    for (const auto& [name, file] : SortTempFiles(nullptr).useful) {
        if (!catalogue.IsInstalled(file.parsedName))
            continue;
        // The program has died between its installation and this.
        if (file.fileType == FileType::Msi)
            PutAwayInstalled(file.parsedName);
        else
            installed.Add(GetTempDir() + file.fileName);
    }
}

void PackageFilesStorage::DeleteAllBut(const std::vector<std::string>& fullNames) {
    ScopedDeleteFiles others;
    for (const WIN32_FIND_DATAW& entry : EnumFiles::EnumSubFiles(GetTempDir() + L'*', EnumFiles::Kind::Files)) {
        const std::optional<FileData> file = Classify(entry);
        if (!file || std::ranges::count(fullNames, WideToAnsi(MakePackageBaseName(file->parsedName))) == 0)
            others.Add(GetTempDir() + entry.cFileName);
    }
}

void PackageFilesStorage::DeletePackage(const PackageParsedName& package) {
    ScopedDeleteFiles files;
    files.Add(GetTempMsiPath(package));
    files.Add(GetSignFilePath(package));
}

bool PackageFilesStorage::ProcessDownloadedFile(const PackageParsedName& package, HANDLE stopEvent) const {
    ScopedDeleteFiles download;
    try {
        download.Add(GetTempPackageFilePath(package));
        if (package.isDelta)
            ApplyDelta(package, stopEvent);
        else
            UnpackMsiz(package, stopEvent);
        return true;
    } catch (const InterruptedException&) {
        download.Dismiss();
        throw;
    } catch (const Tesvil::disk_full_exception&) {
        throw;
    } catch (const std::exception&) {
        ErrorLog(kLogChannel) << (package.isDelta ? "Can't apply delta: " : "Can't unpack: ") << package.GetFullNameW();
        return false;
    }
}

void PackageFilesStorage::ApplyDelta(const PackageParsedName& delta, HANDLE stopEvent) const {
    const std::string& key = m_context.GetPublicKeyText();
    const CDeltaFile deltaFile(GetTempPackageFilePath(delta), key);

    const PackageParsedName source(delta.name, delta.description, delta.sourceVersion);
    const std::wstring sourcePath = MsiLookup::FindMsiPath(source.GetFullName());
    deltaFile.CheckSourceFile(sourcePath, StopCheckpoint(stopEvent));
    RestorePackage(deltaFile, sourcePath, GetTempMsiPath(delta), WideToAnsi(MakePackageBaseName(delta)),
                   SignFileInfo::Load(GetSignFilePath(delta), key), StopCheckpoint(stopEvent));
}

void PackageFilesStorage::UnpackMsiz(const PackageParsedName& package, HANDLE stopEvent) const {
    const SignFileInfo sign = SignFileInfo::Load(GetSignFilePath(package), m_context.GetPublicKeyText());
    UnpackPackage(GetTempPackageFilePath(package), GetTempMsiPath(package), package.GetFullName(), sign,
                  StopCheckpoint(stopEvent));
}

} // namespace UpdateUtil
