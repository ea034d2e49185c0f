#include "update/packages/files/FileHelpers.h"

#include "core/Exceptions.h"
#include "core/file/FileRead.h"
#include "core/text/Conversion.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <filesystem>

std::uint32_t GetFileSizeOrThrow(const std::string& path) {
    return GetFileSizeOrThrowW(AnsiToWide(path));
}

std::uint32_t GetFileSizeOrThrowW(const std::wstring& path) {
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(Platform::NativePath(path), error);
    if (error || size > INT32_MAX)
        throw Tesvil::exception("Невозможно получить размер файла: " + WideToAnsi(path));
    return size;
}

std::wstring GetFileDirectory(const std::wstring& path) {
    return path.substr(0, path.find_last_of(L"\\/") + 1);
}

std::string GetFileNameFromPath(const std::string& path) {
    const std::string name = path.substr(path.find_last_of("\\/") + 1);
    return name.substr(0, name.rfind('.'));
}

std::string ToBackslashPath(std::string path) {
    std::ranges::replace(path, '/', '\\');
    return path;
}

bool CreateDirectoryRecursive(const std::wstring& folder) {
    const std::filesystem::path native = Platform::NativePath(folder);
    std::error_code ignored;
    std::filesystem::create_directories(native, ignored);
    return std::filesystem::is_directory(native, ignored);
}

bool CreateFileFolder(const std::wstring& path) {
    return CreateDirectoryRecursive(GetFileDirectory(path));
}

void DeleteFolderTree(const std::string& path) {
    std::error_code ignored;
    std::filesystem::remove_all(Platform::NativePath(AnsiToWide(path)), ignored);
}

std::string ReadWholeFile(const std::wstring& path) {
    const Tesvil::file_read_win32 file(path);
    std::string bytes(file.file_size(), '\0');
    Tesvil::read_exact(file, 0, bytes.data(), bytes.size());
    return bytes;
}

void XorWithKey(std::string& text, std::string_view key) {
    for (std::size_t i = 0; !key.empty() && i < text.size(); ++i)
        text[i] ^= key[i % key.size()];
}

namespace EnumFiles {
namespace {

bool IsWanted(const WIN32_FIND_DATAW& entry, Kind kind) {
    if (entry.cFileName == L"." || entry.cFileName == L"..")
        return false;
    return kind == Kind::All ||
           kind == (entry.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY ? Kind::Folders : Kind::Files);
}

} // namespace

std::vector<WIN32_FIND_DATAW> EnumSubFiles(const std::wstring& pattern, Kind kind) {
    if (pattern.empty())
        throw Tesvil::exception("Пустой pattern в вызове EnumFiles::EnumSubFiles");

    WIN32_FIND_DATAW entry;
    const HANDLE search = FindFirstFileW(pattern.c_str(), &entry);
    if (search == INVALID_HANDLE_VALUE)
        return {};

    std::vector<WIN32_FIND_DATAW> entries;
    do {
        if (IsWanted(entry, kind))
            entries.push_back(entry);
    } while (FindNextFileW(search, &entry));
    FindClose(search);
    return entries;
}

std::vector<WIN32_FIND_DATAW> EnumSubFiles(const std::string& pattern, Kind kind) {
    return EnumSubFiles(AnsiToWide(pattern), kind);
}

} // namespace EnumFiles
