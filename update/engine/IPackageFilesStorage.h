#pragma once

#include "update/engine/IPackageDownloader.h"

namespace UpdateUtil {

class IPackagesInfoStorage;

/// The store's temporary folder, through which downloads pass.
class IPackageFilesStorage {
public:
    enum class FileType { None, Msiz, Delta, Msi };

    struct FileData {
        UpdateServerLib::V3::PackageParsedName parsedName;
        std::wstring fileName; ///< Without the folder.
        FileType fileType = FileType::None;
        std::uint32_t size = 0;
        bool isPartial = false;
    };

    /// By the package's name.
    using FileMap = std::map<std::string, FileData>;

    /// The most useful file of each package. With sizes that are not null or empty, an unfinished delta counts only if
    /// its package will come as one, and an unfinished ".msiz" only if not. It changes nothing, so it may run beside a
    /// download.
    virtual std::shared_ptr<const FileMap>
    ScanTempFiles(const std::shared_ptr<const IPackageDownloader::RealSizeMap>& sizes) const = 0;

    /// Takes away what no run can use any more: foreign files, those that have a more useful one beside them, and those
    /// of installed packages. Only for the holder of the update lock, and not while a download runs.
    virtual void DeleteUselessFiles(const IPackagesInfoStorage& catalogue) = 0;

    /// Leaves only what is here of these packages, whole or in part. For the same callers, and the download itself.
    virtual void DeleteAllBut(const std::vector<std::string>& fullNames) = 0;

    /// Deletes the ".msi" file of a package that is not to be installed, and its sign file. For the same callers.
    virtual void DeletePackage(const UpdateServerLib::V3::PackageParsedName& package) = 0;

    /// Takes the ".msi" file of an installed package away: to where the user keeps packages, if that is wanted.
    virtual void PutAwayInstalled(const UpdateServerLib::V3::PackageParsedName& package) = 0;

protected:
    ~IPackageFilesStorage() = default;
};

} // namespace UpdateUtil
