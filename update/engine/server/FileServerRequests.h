#pragma once

#include "update/protocol/Downloads.h"
#include "update/protocol/RequestExecutor.h"

namespace UpdateUtil {

/// The requests to a server of plain files, each run by the executor and failing as it does: those for a file as such.
class FileServerRequests {
public:
    using File = UpdateServerLib::V3::PackageDownloadInfo;

    explicit FileServerRequests(const RequestExecutor& executor) : m_executor(executor) {}

    /// For a file that need not exist: a single try, whose failure gives 0 and is not held against the server.
    std::uint32_t GetFileSizeOnce(const File& file, HANDLE stopEvent, DWORD longestSilence) const;
    /// 0 when the server lacks it, or does not tell; nothing when it fails, which is not held against it. Throws
    /// SilentServerException.
    std::optional<std::uint32_t> GetFileSize(const File& file, HANDLE stopEvent, DWORD longestSilence) const;

    /// Each try goes on where the one before has stopped.
    void DownloadFile(const File& file, const UpdateServerLib::DownloadTarget& target, HANDLE stopEvent) const;

    std::vector<std::string> RequestInfolist(HANDLE stopEvent) const;

    /// As SendStatistics.
    bool UploadStatistics(HANDLE stopEvent) const;

private:
    const RequestExecutor& m_executor;
};

} // namespace UpdateUtil
