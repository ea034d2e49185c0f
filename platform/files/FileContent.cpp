#include "platform/files/FileContent.h"

#include "platform/files/FileDraft.h"
#include "platform/files/FileInformation.h"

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

bool WriteAll(const std::wstring& path, std::string_view bytes) {
    const HANDLE file = OpenExisting(path, GENERIC_WRITE);
    if (file == INVALID_HANDLE_VALUE)
        return false;
    DWORD written = 0;
    const bool isWritten = WriteFile(file, bytes.data(), static_cast<DWORD>(bytes.size()), &written, nullptr) &&
                           (written == bytes.size() || Fail(ERROR_WRITE_FAULT));
    CloseHandle(file);
    return isWritten;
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
    FileDraft draft(path);
    return !draft.Path().empty() && WriteAll(draft.Path(), bytes) && draft.Commit();
}

} // namespace Platform
