#include "update/protocol/answers/InfoPackagesFile.h"

#include "core/Exceptions.h"
#include "core/file/Compressed.h"
#include "core/file/FileWrite.h"
#include "core/fs/ScopedDeleteFiles.h"
#include "core/text/Conversion.h"
#include "update/packages/InfoFile.h"
#include "update/packages/files/FileHelpers.h"
#include "update/protocol/answers/AcceptName.h"
#include "update/protocol/answers/MostEntries.h"

namespace UpdateServerLib::V3 {
namespace {

constexpr char kWrongFormat[] = "Неправильный формат файла информационных пакетов";

std::vector<std::uint32_t> ReadSizes(Tesvil::memory_cursor& cursor) {
    const std::uint32_t count = read_compressed_integral(cursor);
    if (count > kMostEntries)
        throw Tesvil::exception(kWrongFormat);

    std::vector<std::uint32_t> sizes;
    for (std::uint32_t left = count; left > 0; --left)
        sizes.push_back(read_compressed_integral(cursor));
    return sizes;
}

void Store(const std::wstring& path, std::string_view bytes) {
    const std::wstring temporary = path + L".temp";
    SilentScopedDeleteFiles remains;
    remains.Add(temporary);

    Tesvil::file_write_win32(temporary, CREATE_ALWAYS).WriteAt(0, bytes);
    MoveFileExW(temporary.c_str(), path.c_str(), MOVEFILE_REPLACE_EXISTING);
}

/// False when it is no description that the publisher has signed.
bool TakeDescription(const std::string& signedText, const std::string& key, const std::wstring& folder,
                     std::vector<PackageInfo>& packages) try {
    const InfoFile file(signedText, key, /*lenient*/ false);
    const PackageInfo& package = file.GetPackage();
    if (!AcceptName(package.fullName))
        return false;

    packages.push_back(package);
    if (!folder.empty())
        Store(folder + AnsiToWide(package.fullName) + L".info", signedText);
    return true;
} catch (const Tesvil::disk_full_exception&) {
    throw;
} catch (const std::exception&) {
    return false; // which does not cost the others
}

/// As far as it tells one.
std::string NameIn(const std::string& description) try {
    PackageInfo package;
    ParsePackageInfoXml(description.substr(description.find('\n') + 1), package, /*lenient*/ true);
    return package.fullName;
} catch (const std::exception&) {
    return {};
}

} // namespace

std::vector<PackageInfo> ReadInfoPackagesFile(std::string_view answer, const std::string& key,
                                              const std::wstring& folder, std::set<std::string>* refused) {
    Tesvil::memory_cursor cursor(answer);
    std::vector<PackageInfo> packages;
    for (const std::uint32_t size : ReadSizes(cursor)) {
        if (size > cursor.remaining())
            throw Tesvil::exception(kWrongFormat);
        const std::string description(Tesvil::as_text(cursor.take(size)));
        if (!TakeDescription(description, key, folder, packages) && refused)
            refused->insert(NameIn(description));
    }
    return packages;
}

} // namespace UpdateServerLib::V3
