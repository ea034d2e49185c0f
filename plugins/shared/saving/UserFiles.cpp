#include "plugins/shared/saving/UserFiles.h"

#include "platform/system/Errors.h"
#include "platform/system/FileInformation.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"

#include <cerrno>
#include <filesystem>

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

SaveResult SaveUserFile(const std::wstring& path, const LongContent& content) {
    if (content.IsIn(path)) // a full disk takes nothing from it
        return std::nullopt;
    const bool isSaved = MakeFolderOf(path) && content.Replace(path);
    return isSaved ? std::nullopt : Failure(path);
}

SaveResult SaveBesideDamaged(const std::wstring& path, const LongContent& content) {
    const std::wstring aside = FreeNameBeside(path);
    if (!MoveFileExW(path.c_str(), aside.c_str(), 0))
        return Failure(path);
    const SaveResult result = SaveUserFile(path, content);
    if (result)
        MoveFileExW(aside.c_str(), path.c_str(), 0);
    return result;
}
