#pragma once

#include "update/engine/IPackageDownloader.h"
#include "update/protocol/ListRequests.h"

namespace UpdateUtil {

class InstallationRoom;
class PackageDownloaderSignaller;
class UpdateUtilContextInternal;

constexpr wchar_t kDownloaderLogChannel[] = L"Downloader";

/// Whether the package's ".msi" file is here, and is the signed one.
bool HasMsi(const UpdateUtilContextInternal& context, const std::string& fullName, HANDLE stopEvent);

/// Brings one package that the server has ready as far as its checked ".msi" file, using whatever an earlier run has
/// left: a finished download, or a part of one. What does not fit is thrown away, and comes anew.
class PackageTransfer {
public:
    enum class Outcome {
        Stored,
        Broken,  ///< The connection has failed, or the server. What has come stays.
        Refused, ///< The server lacks a file, or what has come was not the signed one.
    };

    /// The names in the description are safe in a file's name.
    PackageTransfer(UpdateUtilContextInternal& context, PackageDownloaderSignaller& signaller,
                    const InstallationRoom& room, const UpdateServerLib::prepare_packet_descr& description,
                    UpdateServerLib::V3::PackageInfo package, HANDLE stopEvent);

    /// Throws on what is no fault of the server, as RethrowUnlessServersFault; so when there is no room for the
    /// package.
    Outcome Run() const;

private:
    Outcome Transfer() const;
    /// Of the ".msi" file, as the sign file tells it.
    std::uint32_t LearnSize() const;
    std::uint32_t DownloadSignFile() const;
    std::uint32_t SizeOfRemains() const;
    Outcome Complete() const;
    bool HasWholeFile() const;
    void DownloadPackageFile() const;
    Outcome StoreReceivedFile() const;

    void ReportAllHere() const;
    void LogTraffic(std::uint32_t bytesBegin, std::uint32_t bytesEnd) const;

    UpdateUtilContextInternal& m_context;
    PackageDownloaderSignaller& m_signaller;
    const InstallationRoom& m_room;
    const std::string m_fullName;
    /// The package, with the name and the size of the file that comes for it.
    const IPackageDownloaderSignaller::SharedInfo m_file;
    const UpdateServerLib::V3::PackageParsedName& m_fileName;
    const std::uint32_t m_fileSize;
    const HANDLE m_stopEvent;
};

} // namespace UpdateUtil
