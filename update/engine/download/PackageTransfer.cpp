#include "update/engine/download/PackageTransfer.h"

#include "core/fs/Operations.h"
#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "platform/files/FileInformation.h"
#include "platform/sync/Clock.h"
#include "update/engine/StorePaths.h"
#include "update/engine/context/UpdateUtilContextInternal.h"
#include "update/engine/download/InstallationRoom.h"
#include "update/engine/download/PackageDownloaderSignaller.h"
#include "update/engine/server/ServerConnection.h"
#include "update/engine/store/PackageFilesStorage.h"
#include "update/engine/threads/StopCheckpoint.h"
#include "update/http/Requests.h"
#include "update/packages/DownloadRecords.h"
#include "update/packages/PackageMark.h"

namespace UpdateUtil {

using namespace UpdateServerLib;
using ErrorLog = VeskLog::Log<VeskLog::lvl::ERROR>;

namespace {

/// Counts the bytes that come, and has the progress reported now and then, and at the end.
class DownloadStatusListener final : public AtlHttpClient::IDataRecvListener {
public:
    DownloadStatusListener(std::uint32_t total, std::function<void()> report)
        : m_total(total), m_report(std::move(report)) {}

    bool OnData(std::uint32_t bytes) override {
        m_total += bytes;
        const DWORD now = GetTickCount();
        if (bytes == 0 || now - m_lastReport > kPauseBetweenReports) {
            m_lastReport = now;
            m_report();
        }
        return true;
    }

    std::uint32_t GetTotal() const { return m_total; }

private:
    static constexpr DWORD kPauseBetweenReports = 100;

    DWORD m_lastReport = 0;
    std::uint32_t m_total;
    const std::function<void()> m_report;
};

IPackageDownloaderSignaller::SharedInfo DescribeFile(V3::PackageInfo package, const prepare_packet_descr& description) {
    package.parsedName = V3::PackageParsedName(description.pkg);
    if (!description.src_ver.empty()) {
        package.parsedName.sourceVersion = V3::ParsePackageVersion(description.src_ver);
        package.parsedName.isDelta = true;
    }
    package.fullName = package.parsedName.GetFullName();
    package.dataSize = description.size;
    return std::make_shared<V3::PackageInfo>(std::move(package));
}

/// Nothing signs the size of a download; but even what does not compress grows only a little.
bool IsCredibleSize(std::int32_t describedSize, std::uint32_t signedSize) {
    constexpr std::int64_t kRoomForHeads = 64 * 1024;
    return describedSize > 0 && describedSize <= kRoomForHeads + signedSize + signedSize / 100;
}

} // namespace

bool HasMsi(const UpdateUtilContextInternal& context, const std::string& fullName, HANDLE stopEvent) try {
    const V3::PackageParsedName name(fullName);
    const std::wstring path = GetTempMsiPath(name);
    return FileExists(path) &&
           SignFileInfo::Load(GetSignFilePath(name), context.GetPublicKeyText())
               .VerifyDataFile(path, StopCheckpoint(stopEvent)) &&
           HoldsPackage(path, fullName);
} catch (const InterruptedException&) {
    throw;
} catch (const std::exception&) {
    return false;
}

PackageTransfer::PackageTransfer(UpdateUtilContextInternal& context, PackageDownloaderSignaller& signaller,
                                 const InstallationRoom& room, const prepare_packet_descr& description,
                                 V3::PackageInfo package, HANDLE stopEvent)
    : m_context(context), m_signaller(signaller), m_room(room), m_fullName(description.pkg),
      m_file(DescribeFile(std::move(package), description)), m_fileName(m_file->parsedName),
      m_fileSize(std::max(description.size, 0)), m_stopEvent(stopEvent) {}

PackageTransfer::Outcome PackageTransfer::Run() const try {
    return Transfer();
} catch (const AtlHttpClient::not_found_exception&) {
    return Outcome::Refused;
} catch (...) {
    RethrowUnlessServersFault();
    return Outcome::Broken;
}

PackageTransfer::Outcome PackageTransfer::Transfer() const {
    DeleteFileW(GetTempMsiPath(m_fileName).c_str());
    const std::uint32_t size = LearnSize();
    if (!IsCredibleSize(m_file->dataSize, size)) {
        ErrorLog(kDownloaderLogChannel) << "Package (" << m_fullName << ") has a false size: " << m_file->dataSize;
        return Outcome::Broken;
    }

    const std::uint32_t remains = SizeOfRemains();
    m_room.Demand({.name = V3::PackageParsedName(m_fullName),
                   .size = size,
                   .isHere = false,
                   .download = m_fileSize - std::min(remains, m_fileSize),
                   .received = remains});
    // They may come from another server, which has lied.
    const Outcome outcome = Complete();
    return outcome == Outcome::Refused && remains > 0 ? Complete() : outcome;
}

std::uint32_t PackageTransfer::LearnSize() const try {
    return DownloadSignFile();
} catch (const Tesvil::disk_full_exception&) {
    m_context.ForgetFullDisk();
    // Not even that file fits, so nobody knows the size yet.
    m_room.Demand({.name = V3::PackageParsedName(m_fullName),
                   .size = std::max(m_fileSize, InstallationRoom::SizeOfInstalled(m_fileName.name)),
                   .isHere = false});
    return DownloadSignFile();
}

std::uint32_t PackageTransfer::DownloadSignFile() const try {
    return m_context.GetServerConnection()
        ->DownloadSignFile(m_fileName, /*isDispensable*/ m_fileName.isDelta, m_stopEvent)
        .GetContent()
        .size;
} catch (...) {
    RethrowUnlessServersFault();
    ErrorLog(kDownloaderLogChannel) << "Downloading sign file: error.";
    throw;
}

std::uint32_t PackageTransfer::SizeOfRemains() const {
    return std::max(GetFileSizeOrZero(GetPartFilePath(m_fileName)),
                    GetFileSizeOrZero(GetTempPackageFilePath(m_fileName)));
}

PackageTransfer::Outcome PackageTransfer::Complete() const {
    if (HasWholeFile())
        ReportAllHere();
    else
        DownloadPackageFile();
    return StoreReceivedFile();
}

/// Also clears away what cannot become that file.
bool PackageTransfer::HasWholeFile() const {
    const std::wstring path = GetTempPackageFilePath(m_fileName);
    const std::wstring partPath = GetPartFilePath(m_fileName);

    const std::uint32_t partSize = GetFileSizeOrZero(partPath);
    if (partSize == m_fileSize)
        MoveFileExW(partPath.c_str(), path.c_str(), MOVEFILE_REPLACE_EXISTING);
    else if (partSize > m_fileSize || partSize == 0)
        DeleteFileW(partPath.c_str());

    if (GetFileSizeOrZero(path) == m_fileSize)
        return true;
    DeleteFileW(path.c_str());
    return false;
}

void PackageTransfer::DownloadPackageFile() const {
    const V3::PackageDownloadInfo file{m_fileName,
                                       m_fileName.isDelta ? V3::PackageFileType::Delta : V3::PackageFileType::Msiz};
    const std::wstring partPath = GetPartFilePath(m_fileName);
    const std::uint32_t bytesBegin = GetFileSizeOrZero(partPath);
    if (bytesBegin == 0)
        m_signaller.FireFileDownloadStarted(WideToAnsi(MakePackageFileName(file)));

    // The progress is not the traffic: a server that ignores ranges sends some bytes twice.
    DownloadStatusListener listener(bytesBegin,
                                    [&] { m_signaller.FireDownloadProgress(m_file, GetFileSizeOrZero(partPath)); });
    try {
        m_context.GetServerConnection()->DownloadFile(
            file, {partPath, m_fileSize, &listener, /*isDispensable*/ m_fileName.isDelta}, m_stopEvent);
    } catch (...) {
        LogTraffic(bytesBegin, listener.GetTotal());
        RethrowUnlessServersFault();
        // The whole package comes in place of a delta.
        if (m_fileName.isDelta)
            DeleteFileW(partPath.c_str());
        throw;
    }

    LogTraffic(bytesBegin, listener.GetTotal());
    MoveFileExW(partPath.c_str(), GetTempPackageFilePath(m_fileName).c_str(), MOVEFILE_REPLACE_EXISTING);
}

PackageTransfer::Outcome PackageTransfer::StoreReceivedFile() const {
    m_signaller.FirePackageFileReceived(m_fullName);
    const bool isStored = m_context.GetPackageFilesStorage()->ProcessDownloadedFile(m_fileName, m_stopEvent);
    return isStored ? Outcome::Stored : Outcome::Refused;
}

void PackageTransfer::ReportAllHere() const {
    m_signaller.FireDownloadProgress(m_file, m_fileSize);
}

void PackageTransfer::LogTraffic(std::uint32_t bytesBegin, std::uint32_t bytesEnd) const try {
    WriteDownloadRecord(GetDownloadsLogPath(), m_fullName, m_file->fullName, bytesBegin, bytesEnd);
} catch (const std::exception&) {
    ErrorLog(kDownloaderLogChannel) << "Can't save traffic counter's log.";
}

} // namespace UpdateUtil
