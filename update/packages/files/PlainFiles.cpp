#include "update/packages/files/PlainFiles.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <system_error>

namespace UpdateServerLib {

using Platform::Descriptor;

namespace {

Descriptor CreateNew(const std::filesystem::path& path, mode_t mode) {
    const int number = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (number < 0)
        ThrowErrno(path);
    return Descriptor(number);
}

} // namespace

void ThrowErrno(const std::filesystem::path& path) {
    throw std::system_error(errno, std::generic_category(), path);
}

Descriptor OpenPlainFile(const std::filesystem::path& path) {
    // Opening a pipe would wait for its writer.
    const int number = open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (number < 0)
        ThrowErrno(path);
    struct stat status {};
    if (fstat(number, &status) != 0 || !S_ISREG(status.st_mode)) {
        close(number);
        throw std::system_error(EINVAL, std::generic_category(), path);
    }
    return Descriptor(number);
}

std::uint64_t SizeOf(const Descriptor& file) {
    struct stat status {};
    return fstat(file.Get(), &status) == 0 ? status.st_size : 0;
}

void CopyPart(const Descriptor& source, std::uint64_t offset, std::uint64_t size, const std::filesystem::path& target,
              mode_t mode) {
    const Descriptor file = CreateNew(target, mode);
    auto position = static_cast<off_t>(offset);
    while (size > 0) {
        const ssize_t copied = TEMP_FAILURE_RETRY(sendfile(file.Get(), source.Get(), &position, size));
        if (copied == 0)
            errno = EIO; // the source is shorter now
        if (copied <= 0)
            ThrowErrno(target);
        size -= copied;
    }
    // The disk begins now, and Sync waits less.
    sync_file_range(file.Get(), 0, 0, SYNC_FILE_RANGE_WRITE);
}

void WriteNewFile(const std::filesystem::path& path, std::string_view text) {
    const Descriptor file = CreateNew(path, kPlainMode);
    while (!text.empty()) {
        const ssize_t written = TEMP_FAILURE_RETRY(write(file.Get(), text.data(), text.size()));
        if (written < 0)
            ThrowErrno(path);
        text.remove_prefix(written);
    }
    if (fsync(file.Get()) != 0)
        ThrowErrno(path);
}

void Sync(const std::filesystem::path& path) {
    const Descriptor file(open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_CLOEXEC));
    if (file.Get() < 0 || fsync(file.Get()) != 0)
        ThrowErrno(path);
}

bool AreAlike(const std::filesystem::path& one, const std::filesystem::path& other) {
    struct stat first {};
    struct stat second {};
    if (lstat(one.c_str(), &first) != 0 || lstat(other.c_str(), &second) != 0 || first.st_mode != second.st_mode ||
        first.st_size != second.st_size)
        return false;

    constexpr std::size_t kPiece = 1 << 20;
    const Descriptor files[] = {OpenPlainFile(one), OpenPlainFile(other)};
    std::string pieces[] = {std::string(kPiece, '\0'), std::string(kPiece, '\0')};
    for (off_t offset = 0; offset < first.st_size; offset += kPiece) {
        const auto size = static_cast<ssize_t>(std::min<off_t>(kPiece, first.st_size - offset));
        for (int i = 0; i < 2; ++i)
            if (pread(files[i].Get(), pieces[i].data(), size, offset) != size)
                return false;
        if (std::memcmp(pieces[0].data(), pieces[1].data(), size) != 0)
            return false;
    }
    return true;
}

} // namespace UpdateServerLib
