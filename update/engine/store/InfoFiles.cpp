#include "update/engine/store/InfoFiles.h"

#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "platform/files/Files.h"
#include "update/engine/StorePaths.h"
#include "update/packages/PackageLists.h"
#include "update/packages/files/FileHelpers.h"
#include "update/protocol/answers/AcceptName.h"

namespace UpdateUtil {

using namespace UpdateServerLib::V3;
using ErrorLog = VeskLog::Log<VeskLog::lvl::ERROR>;

namespace {

constexpr wchar_t kLogChannel[] = L"InfoFiles";

std::optional<InfoFile> ReadInfoFile(const std::wstring& path, std::uint32_t size, const std::string& key) try {
    InfoFile file(WideToAnsi(path), size, key, /*lenient*/ false);
    if (!UpdateServerLib::AcceptName(file.GetPackage().fullName))
        return std::nullopt;
    return file;
} catch (const std::exception&) {
    return std::nullopt;
}

void LogBadFile(const std::wstring& path) {
    ErrorLog(kLogChannel) << "Bad info file: " << path.substr(GetFileDirectory(path).size());
}

void KeepNewer(InfoFileMap& files, const InfoFile& file) {
    const auto [place, isNew] = files.try_emplace(file.GetParsedName().name, file);
    if (isNew)
        return;

    InfoFile& stored = place->second;
    ErrorLog(kLogChannel) << "Two info files: new (" << file.GetPackage().fullName << ") old ("
                          << stored.GetPackage().fullName << ")";
    if (file.GetParsedName().version > stored.GetParsedName().version)
        stored = file;
}

} // namespace

InfoFolder ReadInfoFolder(const IRequestContext& context) {
    const std::wstring folder = GetInfoDir();
    InfoFolder content;
    for (const WIN32_FIND_DATAW& entry : EnumFiles::EnumSubFiles(folder + L'*' + kInfoSuffix, EnumFiles::Kind::Files)) {
        const std::wstring path = folder + entry.cFileName;
        if (auto file = ReadInfoFile(path, entry.nFileSizeLow, context.GetPublicKeyText())) {
            content.files.push_back(std::move(*file));
        } else {
            LogBadFile(path);
            content.badFiles.push_back(path);
        }
    }
    return content;
}

bool DeleteInfoFileIfBad(const std::wstring& path, const IRequestContext& context) {
    if (ReadInfoFile(path, GetFileSizeOrZero(path), context.GetPublicKeyText()))
        return false;

    LogBadFile(path);
    DeleteFileW(path.c_str());
    return true;
}

std::shared_ptr<const InfoFileMap> CollectInfoFiles(const IRequestContext& context) {
    const auto files = std::make_shared<InfoFileMap>();
    for (const InfoFile& file : ReadInfoFolder(context).files)
        if (!HasCategory(file.GetPackage(), PackageCategory::Hidden))
            KeepNewer(*files, file);
    return files;
}

} // namespace UpdateUtil
