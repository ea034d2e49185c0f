#include "update/protocol/Downloads.h"

#include "core/text/Conversion.h"
#include "core/text/Replace.h"
#include "platform/files/Files.h"
#include "update/packages/files/FileHelpers.h"

namespace UpdateServerLib {

using namespace AtlHttpClient;

namespace {

constexpr const wchar_t* kDownloadPath = L"/download/";

const wchar_t* SuffixOf(V3::PackageFileType type) {
    switch (type) {
    case V3::PackageFileType::Info: return L".info";
    case V3::PackageFileType::Sign: return L".sign";
    case V3::PackageFileType::Msiz: return L".msiz";
    case V3::PackageFileType::Delta: return L".delta";
    }
    throw Tesvil::exception("MakePackageFileName() unknown package file type");
}

/// The HTTP engine escapes all else, but takes these two for parts of the address.
std::wstring PathOnServer(std::wstring fileName) {
    TextReplacer(fileName).Replace(L"%", L"%25").Replace(L"#", L"%23");
    return kDownloadPath + fileName;
}

/// The try before has failed after the last byte, and asking for the rest would be refused.
bool IsFull(const DownloadTarget& target) {
    return GetReceivedSize(target) == target.greatestSize;
}

} // namespace

std::uint32_t GetReceivedSize(const DownloadTarget& target) {
    return PathFileExistsW(target.path.c_str()) ? GetFileSizeOrThrowW(target.path) : 0;
}

std::wstring MakePackageFileName(const V3::PackageDownloadInfo& file) {
    return file.name.GetFullNameW() + SuffixOf(file.type);
}

void DownloadPackageFile(const up_server_descr& server, const V3::PackageDownloadInfo& file,
                         const DownloadTarget& target, HANDLE stopEvent) {
    if (IsFull(target))
        return;

    FileWriteListener writer(target.path, target.listener, target.greatestSize);
    ServerRequest::Get(server, PathOnServer(MakePackageFileName(file)), stopEvent, &writer, GetReceivedSize(target));
}

std::uint32_t GetPackageFileSize(const up_server_descr& server, const V3::PackageDownloadInfo& file, HANDLE stopEvent,
                                 DWORD longestSilence) {
    return ServerRequest::Head(server, PathOnServer(MakePackageFileName(file)), stopEvent, longestSilence)
        .GetContentLength()
        .value_or(0);
}

void DownloadFile(const up_server_descr& server, const std::string& fileName, const DownloadTarget& target,
                  HANDLE stopEvent) {
    if (IsFull(target))
        return;

    FileWriteListener writer(target.path, target.listener, target.greatestSize);
    UpdHttpRequest(server, stopEvent).Get(PathOnServer(AnsiToWide(fileName)), &writer, GetReceivedSize(target));
}

} // namespace UpdateServerLib
