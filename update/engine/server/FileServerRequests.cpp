#include "update/engine/server/FileServerRequests.h"

#include "update/protocol/SendStatistics.h"
#include "update/protocol/SimpleRequests.h"

namespace UpdateUtil {

using namespace UpdateServerLib;
using Server = AtlHttpClient::up_server_descr;

std::uint32_t FileServerRequests::GetFileSizeOnce(const File& file, HANDLE stopEvent, DWORD longestSilence) const try {
    return GetPackageFileSize(m_executor.GetCurrentServer(stopEvent), file, stopEvent, longestSilence);
} catch (const std::exception&) {
    return 0;
}

std::optional<std::uint32_t> FileServerRequests::GetFileSize(const File& file, HANDLE stopEvent,
                                                             DWORD longestSilence) const try {
    std::uint32_t size = 0;
    m_executor.ExecuteDispensable(
        [&](const Server& server) { size = GetPackageFileSize(server, file, stopEvent, longestSilence); }, stopEvent,
        longestSilence);
    return size;
} catch (const AtlHttpClient::not_found_exception&) {
    return 0;
} catch (const SilentServerException&) {
    throw;
} catch (...) {
    RethrowUnlessServersFault();
    return std::nullopt;
}

void FileServerRequests::DownloadFile(const File& file, const DownloadTarget& target, HANDLE stopEvent) const {
    m_executor.ExecuteForFile([&](const Server& server) { DownloadPackageFile(server, file, target, stopEvent); },
                              stopEvent, &target);
}

std::vector<std::string> FileServerRequests::RequestInfolist(HANDLE stopEvent) const {
    std::vector<std::string> names;
    m_executor.Execute([&](const Server& server) { names = GetInfoList(server, {}, stopEvent); }, stopEvent);
    return names;
}

bool FileServerRequests::UploadStatistics(HANDLE stopEvent) const {
    return SendStatistics(m_executor.GetCurrentServer(stopEvent), ProtocolVersion::PlainFiles, stopEvent);
}

} // namespace UpdateUtil
