#pragma once

#include "platform/Types.h"
#include "update/http/Requests.h"
#include "update/packages/PackageParsedName.h"

// The files below a server's "/download/". Each call is one try on the caller's thread, and throws as the requests of
// update/http do. A download goes on at the end of the file that is there, and a failed one leaves what has come.

namespace UpdateServerLib {

namespace V3 {

enum class PackageFileType { Info, Sign, Msiz, Delta };

struct PackageDownloadInfo {
    PackageParsedName name;
    PackageFileType type = PackageFileType::Info;
};

} // namespace V3

/// Where a download goes.
struct DownloadTarget {
    /// For a file whose size nothing describes.
    static constexpr std::uint32_t kSmallFile = 16 << 20;

    std::wstring path;
    /// The download fails before the file grows beyond it. A file of that size is finished.
    std::uint32_t greatestSize = kSmallFile;
    AtlHttpClient::IDataRecvListener* listener = nullptr;
    /// There is another way to what the file is for, so that a server may fail to give it.
    bool isDispensable = false;
    /// After that it is not tried again, if it is dispensable.
    DWORD longestSilence = AtlHttpClient::UpdHttpRequest::kLongestSilence;
};

/// What an earlier download has left there.
std::uint32_t GetReceivedSize(const DownloadTarget& target);

/// The full name with the type's suffix. Throws Tesvil::exception for an unknown type.
std::wstring MakePackageFileName(const V3::PackageDownloadInfo& file);

/// From a server of plain files; throws AtlHttpClient::not_found_exception when it has no such file.
void DownloadPackageFile(const AtlHttpClient::up_server_descr& server, const V3::PackageDownloadInfo& file,
                         const DownloadTarget& target, HANDLE stopEvent);

/// 0 when the server does not tell.
std::uint32_t GetPackageFileSize(const AtlHttpClient::up_server_descr& server, const V3::PackageDownloadInfo& file,
                                 HANDLE stopEvent,
                                 DWORD longestSilence = AtlHttpClient::UpdHttpRequest::kLongestSilence);

/// From a server of the older protocol.
void DownloadFile(const AtlHttpClient::up_server_descr& server, const std::string& fileName,
                  const DownloadTarget& target, HANDLE stopEvent);

} // namespace UpdateServerLib
