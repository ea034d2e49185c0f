#include "update/packages/PackageMark.h"

#include "core/file/FileRead.h"
#include "update/packages/InfoFile.h"
#include "update/packages/PublicKey.h"
#include "update/packages/files/TarHeader.h"

namespace UpdateServerLib {
namespace {

constexpr std::uint32_t kLargestMark = 1 << 20;
constexpr int kOctal = 8;

/// Of whatever the package begins with; only the signature tells whether that is a mark.
std::string ReadFirstEntry(const std::wstring& path) {
    const Tesvil::file_read_win32 package(path);
    TarHeader header{};
    package.read(0, &header, sizeof header);
    const std::string size(header.size, sizeof header.size);

    std::string entry(std::min<unsigned long>(std::strtoul(size.c_str(), nullptr, kOctal), kLargestMark), '\0');
    entry.resize(package.read(sizeof header, entry.data(), static_cast<std::uint32_t>(entry.size())));
    return entry;
}

} // namespace

bool HoldsPackage(const std::wstring& path, const std::string& fullName) try {
    return V3::InfoFile(ReadFirstEntry(path), PackagePublicKey(), /*lenient*/ true).GetPackage().fullName == fullName;
} catch (const std::exception&) {
    return false;
}

} // namespace UpdateServerLib
