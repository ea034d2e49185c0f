#pragma once

#include "update/engine/IPackageDownloader.h"

namespace UpdateUtil {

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

    /// Deletes foreign files, and those that have a more useful one beside them. Only for the holder of the update
    /// lock, and not while a download runs.
    virtual void DeleteUselessFiles() = 0;

    /// Leaves only what is here of these packages, whole or in part. For the same callers, and the download itself.
    virtual void DeleteAllBut(const std::vector<std::string>& fullNames) = 0;

protected:
    ~IPackageFilesStorage() = default;
};

} // namespace UpdateUtil
