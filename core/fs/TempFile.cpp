#include "core/fs/TempFile.h"

#include "platform/files/Files.h"
#include "platform/files/Paths.h"

#include <cwchar>
#include <random>
#include <stdexcept>

namespace {

constexpr int kAttempts = 64;

std::wstring RandomDigits() {
    constexpr std::uint64_t kLargestDraw = 32767;
    constexpr std::uint64_t kLargestNumber = 999999;
    const std::uint64_t draw = std::random_device()() % (kLargestDraw + 1);
    wchar_t digits[16];
    std::swprintf(digits, std::size(digits), L"%06d",
                  static_cast<int>((draw * kLargestNumber + kLargestDraw / 2) / kLargestDraw));
    return digits;
}

bool CreateEmptyFile(const std::wstring& path) {
    const HANDLE file =
        CreateFileW(path.c_str(), GENERIC_READ | GENERIC_WRITE, 0, nullptr, CREATE_NEW, FILE_ATTRIBUTE_NORMAL, nullptr);
    return file != INVALID_HANDLE_VALUE && CloseHandle(file);
}

} // namespace

std::wstring MakeTempFileName(std::wstring folder, const std::wstring& extension) {
    // The name keeps the folder's kind of separator, since other programs get to see it.
    if (!folder.ends_with(L'\\') && !folder.ends_with(L'/'))
        folder += folder.find(L'\\') == folder.npos ? L'/' : L'\\';
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        const std::wstring path = folder + L"gt" + RandomDigits() + L'.' + extension;
        if (CreateEmptyFile(path))
            return path;
    }
    throw std::runtime_error("can't generete temporary file");
}

std::wstring MakeTempFileInTempDir(const std::wstring& extension) {
    return MakeTempFileName(Platform::AskText(GetTempPathW), extension);
}
