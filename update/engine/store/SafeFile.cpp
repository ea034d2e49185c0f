#include "update/engine/store/SafeFile.h"

#include "core/fs/Operations.h"
#include "platform/files/FileContent.h"
#include "update/packages/files/FileHelpers.h"

namespace UpdateUtil {
namespace {

constexpr wchar_t kNewSuffix[] = L".new";
constexpr wchar_t kPreviousSuffix[] = L".current";

bool Move(const std::wstring& from, const std::wstring& to) {
    return MoveFileExW(from.c_str(), to.c_str(), MOVEFILE_REPLACE_EXISTING);
}

bool FinishReplacement(const std::wstring& path) {
    return !FileExists(path) && Move(path + kNewSuffix, path);
}

} // namespace

bool SafeWriteFile(const std::wstring& path, const std::string& content) {
    const std::wstring newPath = path + kNewSuffix;
    const std::wstring previousPath = path + kPreviousSuffix;
    if (FinishReplacement(path))
        DeleteFileW(previousPath.c_str());

    if (!Platform::ReplaceFileContent(newPath, content)) {
        const DWORD error = GetLastError();
        DeleteFileW(newPath.c_str());
        return Platform::Fail(error);
    }
    Move(path, previousPath);
    return Move(newPath, path);
}

bool SafeReadFile(const std::wstring& path, std::string& content) try {
    FinishReplacement(path);
    content = ReadWholeFile(path);
    return true;
} catch (const std::exception&) {
    return false;
}

} // namespace UpdateUtil
