#include "platform/system/FileContent.h"

#include "platform/system/FileInformation.h"

namespace Platform {
namespace {

HANDLE OpenExisting(const std::wstring& path, DWORD access) {
    return CreateFileW(path.c_str(), access, FILE_SHARE_READ | FILE_SHARE_WRITE, nullptr, OPEN_EXISTING,
                       FILE_ATTRIBUTE_NORMAL, nullptr);
}

bool ReadStart(HANDLE file, std::size_t most, std::string& bytes) {
    DWORD sizeHigh = 0;
    const DWORD sizeLow = GetFileSize(file, &sizeHigh);
    const std::size_t size = std::min(most, std::size_t{sizeHigh} << 32 | sizeLow);
    DWORD count = static_cast<DWORD>(size);
    if (count != size)
        return Fail(ERROR_NOT_ENOUGH_MEMORY);

    bytes.resize(size);
    const bool isRead = ReadFile(file, bytes.data(), count, &count, nullptr);
    bytes.resize(count);
    return isRead;
}

/// A new file beside the other, under a name that nothing has.
HANDLE CreateDraft(const std::wstring& path, std::wstring& draft) {
    for (int number = 0;; ++number) {
        draft = path + L"." + std::to_wstring(number) + L".new";
        const HANDLE file =
            CreateFileW(draft.c_str(), GENERIC_WRITE, 0, nullptr, CREATE_NEW, FILE_ATTRIBUTE_NORMAL, nullptr);
        if (file != INVALID_HANDLE_VALUE || GetLastError() != ERROR_FILE_EXISTS)
            return file;
    }
}

bool PutOnDisk(HANDLE file, std::string_view bytes) {
    DWORD written = 0;
    return WriteFile(file, bytes.data(), static_cast<DWORD>(bytes.size()), &written, nullptr) &&
           (written == bytes.size() || Fail(ERROR_WRITE_FAULT)) && FlushFileBuffers(file);
}

} // namespace

std::optional<std::string> ReadFileContent(const std::wstring& path, std::size_t most) {
    const HANDLE file = OpenExisting(path, GENERIC_READ);
    if (file == INVALID_HANDLE_VALUE)
        return std::nullopt;
    std::string bytes;
    const bool isRead = ReadStart(file, most, bytes);
    CloseHandle(file);
    return isRead ? std::optional(std::move(bytes)) : std::nullopt;
}

bool MayReplaceFile(const std::wstring& path) {
    const HANDLE file = OpenExisting(path, GENERIC_WRITE);
    return file == INVALID_HANDLE_VALUE ? GetLastError() == ERROR_FILE_NOT_FOUND : CloseHandle(file);
}

BOOL ReplaceFileContent(const std::wstring& path, std::string_view bytes) {
    std::wstring draft;
    const HANDLE file = MayReplaceFile(path) ? CreateDraft(path, draft) : INVALID_HANDLE_VALUE;
    if (file == INVALID_HANDLE_VALUE)
        return FALSE;

    const bool isOnDisk = PutOnDisk(file, bytes);
    CloseHandle(file);
    if (isOnDisk && MoveFileExW(draft.c_str(), path.c_str(), MOVEFILE_REPLACE_EXISTING))
        return TRUE;
    const DWORD error = GetLastError();
    DeleteFileW(draft.c_str());
    return Fail(error);
}

} // namespace Platform
