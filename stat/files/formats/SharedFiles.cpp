#include "stat/files/formats/SharedFiles.h"

#include "core/fs/ScopedDeleteFiles.h"
#include "platform/files/FileInformation.h"
#include "platform/files/Paths.h"

#include <filesystem>
#include <random>
#include <unistd.h>

namespace Stat {
namespace {

constexpr int kMostTries = 64;
constexpr int kLargestFileNumber = 999'999;

std::wstring DraftOf(const std::wstring& path) {
    return path + L".tmp";
}

std::optional<HeldFile> TryOpen(const std::wstring& path, DWORD disposition) try {
    return HeldFile(path, disposition);
} catch (const std::runtime_error&) {
    return std::nullopt;
}

} // namespace

std::vector<std::wstring> ListFiles(const std::wstring& folder, const std::wstring& pattern) {
    WIN32_FIND_DATAW found;
    const HANDLE search = FindFirstFileW((folder + pattern).c_str(), &found);
    if (search == INVALID_HANDLE_VALUE)
        return {};
    std::vector<std::wstring> paths;
    do
        paths.push_back(folder + found.cFileName);
    while (FindNextFileW(search, &found));
    FindClose(search);
    return paths;
}

bool MakeFolder(const std::wstring& folder) {
    std::error_code error;
    std::filesystem::create_directories(Platform::NativePath(folder.c_str()), error);
    return !error;
}

bool MayWriteIn(const std::wstring& folder) {
    std::filesystem::path path = Platform::NativePath(folder.c_str());
    for (std::error_code unknown; !exists(path, unknown) && path.has_relative_path();)
        path = path.parent_path();
    return access(path.c_str(), W_OK | X_OK) == 0;
}

std::optional<HeldFile> TryHold(const std::wstring& path) {
    return TryOpen(path, OPEN_EXISTING);
}

std::wstring RandomFileNumber() {
    std::random_device generator;
    return std::to_wstring(std::uniform_int_distribution(0, kLargestFileNumber)(generator));
}

std::optional<HeldFile> CreateNumberedFile(const std::wstring& folder, const std::wstring& prefix,
                                           const std::wstring& suffix) {
    if (!MakeFolder(folder))
        return std::nullopt;
    for (int tries = 0; tries < kMostTries; ++tries)
        if (auto file = TryOpen(folder + prefix + RandomFileNumber() + suffix, CREATE_NEW))
            return file;
    return std::nullopt;
}

void WriteWhole(const std::wstring& path, std::string_view bytes) {
    HeldFile draft(DraftOf(path), CREATE_ALWAYS);
    ScopedDeleteFiles unfinished;
    unfinished.Add(draft.Path());
    draft.WriteAt(0, bytes);
    draft.Flush(); // or after a power cut the name might stand for an empty file
    if (!MoveFileExW(draft.Path().c_str(), path.c_str(), MOVEFILE_REPLACE_EXISTING))
        throw std::runtime_error("can't write data");
    unfinished.Dismiss();
}

void Replace(HeldFile file, std::string_view bytes) {
    ScopedDeleteFiles unused;
    if (file.Size() == 0)
        unused.Add(file.Path());
    WriteWhole(file.Path(), bytes);
    unused.Dismiss();
}

void Delete(std::vector<HeldFile> files) {
    ScopedDeleteFiles doomed;
    for (const HeldFile& file : files) {
        DeleteFileW(DraftOf(file.Path()).c_str());
        doomed.Add(file.Path());
    }
}

} // namespace Stat
