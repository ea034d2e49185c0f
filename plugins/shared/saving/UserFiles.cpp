#include "plugins/shared/saving/UserFiles.h"

#include "platform/system/Errors.h"
#include "platform/system/FileContent.h"
#include "platform/system/FileInformation.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <vector>

namespace {

SaveResult Failure(const std::wstring& path) {
    return SaveFailure{path, GetLastError()};
}

bool MakeFolderOf(const std::wstring& path) {
    std::error_code failure;
    std::filesystem::create_directories(std::filesystem::path(Platform::NativePath(path)).parent_path(), failure);
    errno = failure.value();
    return !failure || Platform::FailWithErrno();
}

std::wstring FreeNameBeside(const std::wstring& path) {
    std::wstring name = path + L".bad";
    for (int number = 2; PathFileExistsW(name.c_str()); ++number)
        name = path + L'.' + std::to_wstring(number) + L".bad";
    return name;
}

} // namespace

/// Reads block by block, as it may be much.
static bool Holds(const std::wstring& path, std::string_view bytes) {
    std::ifstream file(Platform::NativePath(path), std::ios::binary);
    std::vector<char> block(1 << 20);
    while (file) {
        file.read(block.data(), static_cast<std::streamsize>(block.size()));
        const std::string_view read(block.data(), file.gcount());
        if (!bytes.starts_with(read))
            return false;
        bytes.remove_prefix(read.size());
    }
    return file.eof() && bytes.empty();
}

SaveResult SaveUserFile(const std::wstring& path, std::string_view bytes) {
    if (Holds(path, bytes)) // a full disk takes nothing from it
        return std::nullopt;
    const bool isSaved = MakeFolderOf(path) && Platform::ReplaceFileContent(path, bytes);
    return isSaved ? std::nullopt : Failure(path);
}

SaveResult SaveBesideDamaged(const std::wstring& path, std::string_view bytes) {
    const std::wstring aside = FreeNameBeside(path);
    if (!MoveFileExW(path.c_str(), aside.c_str(), 0))
        return Failure(path);
    const SaveResult result = SaveUserFile(path, bytes);
    if (result)
        MoveFileExW(aside.c_str(), path.c_str(), 0);
    return result;
}
