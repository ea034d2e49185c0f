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

    /// The most useful file of each package; the others, and foreign files, are deleted. With sizes that are not null
    /// or empty, an unfinished delta counts only if its package will come as one, and an unfinished ".msiz" only if
    /// not. Not for use while a download runs.
    virtual std::shared_ptr<const FileMap>
    ScanTempFiles(const std::shared_ptr<const IPackageDownloader::RealSizeMap>& sizes) = 0;

protected:
    ~IPackageFilesStorage() = default;
};

} // namespace UpdateUtil
