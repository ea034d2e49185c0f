#include "update/engine/download/InstallationRoom.h"

#include "core/text/Conversion.h"
#include "core/text/Counts.h"
#include "core/text/FilledText.h"
#include "platform/files/Drives.h"
#include "platform/files/Paths.h"
#include "platform/programs/ProgramFile.h"
#include "strings/NotInstalledText.h"
#include "update/engine/StorePaths.h"
#include "update/engine/store/FilesForRoot.h"
#include "update/engine/store/MsiLookup.h"
#include "update/engine/store/PackageFilesStorage.h"
#include "update/settings/UpdateSettings.h"

#include <filesystem>
#include <list>
#include <sys/stat.h>

namespace UpdateUtil {

using UpdateServerLib::V3::PackageParsedName;

namespace {

/// For what is written beside the packages: lists, logs, marks, and the files' own overhead.
constexpr std::int64_t kSmallFiles = 1 << 20;

/// What will be taken of one disk while the packages come and are installed.
struct Disk {
    void Take(std::int64_t bytes) {
        taken += bytes;
        most = std::max(most, taken);
    }
    void GiveBack(std::int64_t bytes) { taken -= bytes; }

    std::wstring folder; ///< One that lies there.
    dev_t device = 0;
    std::uintmax_t free = 0;
    std::int64_t taken = 0;
    std::int64_t most = 0;
};

using Disks = std::list<Disk>;

dev_t DeviceOf(const std::filesystem::path& path) {
    struct stat status {};
    stat(path.c_str(), &status);
    return status.st_dev;
}

Disk& DiskOf(const std::wstring& folder, Disks& disks) {
    const std::filesystem::path path = Platform::NativePath(folder);
    const dev_t device = DeviceOf(path);
    std::error_code unknown; // counts as endless, as a disk without a size
    const std::filesystem::space_info space = std::filesystem::space(path, unknown);
    const std::uintmax_t free = space.capacity > 0 ? space.available : UINTMAX_MAX;
    // Volumes that share a disk differ in all but their free bytes.
    const auto isSame = [&](const Disk& disk) { return disk.device == device || disk.free == free; };
    const auto known = std::ranges::find_if(disks, isSame);
    return known != disks.end() ? *known : disks.emplace_back(Disk{folder, device, free});
}

/// Where it is mounted.
std::wstring NameOfDisk(const std::wstring& folder) {
    std::filesystem::path path = Platform::NativePath(folder);
    while (path != path.parent_path() && DeviceOf(path) == DeviceOf(path.parent_path()))
        path = path.parent_path();
    return AnsiToWide(path.native());
}

std::wstring ProgramFolder() {
    const std::wstring installed = RegistryHelper::GetProgramFolder();
    return installed.empty() ? AnsiToWide(Platform::GetProgramFile().parent_path().native()) : installed;
}

} // namespace

struct InstallationRoom::Lack {
    std::uint64_t needed;
    std::uint64_t free;
    std::wstring folder;
    bool isStoreFull; ///< Downloads are in the way.
};

void InstallationRoom::Begin(const std::vector<std::string>& fullNames) {
    m_run = fullNames;
    m_added.clear();
}

void InstallationRoom::Demand(const Package& package) const {
    std::optional<Lack> lack = FindLack(package);
    std::vector<std::string> kept = m_run;
    if (lack && lack->isStoreFull) {
        m_storage.DeleteAllBut(kept);
        lack = FindLack(package);
    }
    if (!lack)
        return;

    if (lack->isStoreFull) {
        std::erase(kept, package.name.GetFullName());
        m_storage.DeleteAllBut(kept);
    }
    throw NoRoomException(FillStringResource(NotInstalledText::kNoRoom, {{L"{NEEDED}", FileSizeText(lack->needed)},
                                                                         {L"{FREE}", FileSizeText(lack->free)},
                                                                         {L"{DISK}", NameOfDisk(lack->folder)}}));
}

void InstallationRoom::Add(const std::string& fullName) {
    m_added.push_back(fullName);
}

bool InstallationRoom::IsStoreFull() {
    Disks disks;
    return DiskOf(GetTempDir(), disks).free < kSmallFiles;
}

std::uint32_t InstallationRoom::SizeOfInstalled(const std::string& name) {
    PackageParsedName installed;
    return MsiLookup::FindNewestMsi(name, installed)
               ? GetFileSizeOrZero(MsiLookup::FindMsiPath(installed.GetFullName()))
               : 0;
}

void InstallationRoom::DeleteOthers() const {
    m_storage.DeleteAllBut(m_added);
}

/// All packages come before the first is installed. Each is copied to the kept ones and unpacked, and then its download
/// and the previous version go.
std::optional<InstallationRoom::Lack> InstallationRoom::FindLack(const Package& next) const {
    Disks disks;
    Disk& store = DiskOf(GetTempDir(), disks);
    Disk& kept = DiskOf(GetInstallDir(), disks);
    Disk& program = DiskOf(ProgramFolder(), disks);
    Disk& handedOver = DiskOf(kHandOverFolder, disks);
    const bool isHandedOver = Platform::IsClosedToRoot(GetTempDir());

    store.Take(std::int64_t{next.download} + (next.isHere ? 0 : next.size));
    store.GiveBack(std::int64_t{next.download} + next.received);
    const auto install = [&](const PackageParsedName& name, std::uint32_t size) {
        handedOver.Take(isHandedOver ? size : 0);
        kept.Take(2 * std::int64_t{size}); // The service works on a copy of its own.
        program.Take(size);
        kept.GiveBack(size);
        handedOver.GiveBack(isHandedOver ? size : 0);
        if (!RegistryHelper::GetStorePackages())
            store.GiveBack(size);
        const std::uint32_t previous = SizeOfInstalled(name.name);
        kept.GiveBack(previous);
        program.GiveBack(previous);
    };
    for (const std::string& fullName : m_added)
        install(PackageParsedName(fullName), GetFileSizeOrZero(GetTempMsiPath(PackageParsedName(fullName))));
    install(next.name, next.size);

    for (const Disk& disk : disks)
        if (const std::uint64_t needed = disk.most + kSmallFiles; disk.most > 0 && needed > disk.free)
            return Lack{needed, disk.free, disk.folder, &disk == &store || IsStoreFull()};
    return std::nullopt;
}

} // namespace UpdateUtil
