#include "update/engine/store/SafeFile.h"

#include "core/file/UniqueHandle.h"
#include "core/fs/Operations.h"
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

bool PutOnDisk(const std::wstring& path, const std::string& content) {
    const Tesvil::unique_handle file(CreateFileW(path.c_str(), GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_WRITE,
                                                 nullptr, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr));
    DWORD written = 0;
    return file.get() != INVALID_HANDLE_VALUE &&
           WriteFile(file.get(), content.data(), content.size(), &written, nullptr) && written == content.size() &&
           FlushFileBuffers(file.get());
}

} // namespace

bool SafeWriteFile(const std::wstring& path, const std::string& content) {
    const std::wstring newPath = path + kNewSuffix;
    const std::wstring previousPath = path + kPreviousSuffix;
    if (FinishReplacement(path))
        DeleteFileW(previousPath.c_str());

    if (!PutOnDisk(newPath, content)) {
        DeleteFileW(newPath.c_str());
        return false;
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
