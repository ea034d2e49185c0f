#include "platform/files/Files.h"

#include "platform/PluginCalls.h"
#include "platform/files/FileObject.h"
#include "platform/files/Paths.h"

#include <cerrno>
#include <fcntl.h>
#include <limits>
#include <sys/stat.h>

using namespace Platform;

namespace {

/// An opener says what it does and forbids by holding locks on single bytes far beyond the end of any file. The kernel
/// drops them with the descriptor, also when the process is killed.
enum class Claim { Reads, Writes, ForbidsReading, ForbidsWriting };

/// What keeps readers out is locked exclusively, which only who may write can do: else any user could keep all others
/// from a file that they share. Each writer locks a byte of its own.
bool IsExclusive(Claim claim) {
    return claim == Claim::Writes || claim == Claim::ForbidsReading;
}

constexpr off_t kBytesOfClaim = 4096;

struct flock ClaimLock(Claim claim, short type) {
    constexpr off_t kFirstClaimByte = std::numeric_limits<off_t>::max() - 4 * kBytesOfClaim;
    return {.l_type = type,
            .l_whence = SEEK_SET,
            .l_start = kFirstClaimByte + static_cast<int>(claim) * kBytesOfClaim,
            .l_len = kBytesOfClaim};
}

void HoldClaim(int descriptor, Claim claim) {
    struct flock own = ClaimLock(claim, IsExclusive(claim) ? F_WRLCK : F_RDLCK);
    own.l_len = 1;
    const off_t end = own.l_start + kBytesOfClaim;
    while (fcntl(descriptor, F_OFD_SETLK, &own) != 0 && errno == EAGAIN && own.l_start + 1 < end)
        ++own.l_start;
}

/// False when another opener holds the opposite claim. A file system without locks refuses nobody.
bool MakeClaim(int descriptor, Claim claim, Claim opposite) {
    HoldClaim(descriptor, claim);
    struct flock other = ClaimLock(opposite, IsExclusive(opposite) ? F_RDLCK : F_WRLCK);
    return fcntl(descriptor, F_OFD_GETLK, &other) != 0 || other.l_type == F_UNLCK;
}

bool AgreeOnSharing(const FileObject& file, DWORD share) {
    const int descriptor = file.descriptor.Get();
    return (!file.readable || MakeClaim(descriptor, Claim::Reads, Claim::ForbidsReading)) &&
           (!file.writable || MakeClaim(descriptor, Claim::Writes, Claim::ForbidsWriting)) &&
           (share & FILE_SHARE_READ || MakeClaim(descriptor, Claim::ForbidsReading, Claim::Reads)) &&
           (share & FILE_SHARE_WRITE || MakeClaim(descriptor, Claim::ForbidsWriting, Claim::Writes));
}

bool Writes(DWORD access) {
    return access & (GENERIC_WRITE | FILE_APPEND_DATA);
}

int OpenFlags(DWORD access, DWORD disposition) {
    // Whoever only asks what lies there opens nothing: some file systems then forget what they have read of it.
    if (access == 0 && disposition == OPEN_EXISTING)
        return O_CLOEXEC | O_PATH;
    // Writers read too, because a claim needs that. O_NONBLOCK keeps a named pipe from stalling the call.
    int flags = O_CLOEXEC | O_NONBLOCK | (Writes(access) || disposition == CREATE_ALWAYS ? O_RDWR : O_RDONLY);
    if (access & FILE_APPEND_DATA && !(access & GENERIC_WRITE))
        flags |= O_APPEND;
    if (disposition != OPEN_EXISTING)
        flags |= O_CREAT;
    return disposition == CREATE_NEW ? flags | O_EXCL : flags;
}

BOOL PrepareFile(const FileObject& file, DWORD share, DWORD disposition) {
    struct stat status;
    if (fstat(file.descriptor.Get(), &status) != 0)
        return FailWithErrno();
    if (S_ISDIR(status.st_mode))
        return Fail(ERROR_ACCESS_DENIED);
    if (!AgreeOnSharing(file, share))
        return Fail(ERROR_SHARING_VIOLATION);
    if (disposition == CREATE_ALWAYS && status.st_size > 0 && ftruncate(file.descriptor.Get(), 0) != 0)
        return FailWithErrno();
    return TRUE;
}

off_t OffsetOf(const OVERLAPPED& position) {
    return static_cast<off_t>(position.OffsetHigh) << 32 | position.Offset;
}

/// Repeats step(bytes done so far) until all are done or it moves none.
template <class Step>
BOOL Transfer(DWORD count, DWORD* total, Step step) {
    DWORD done = 0;
    ssize_t moved = 0;
    while (done < count && ((moved = step(done)) > 0 || (moved < 0 && errno == EINTR)))
        done += moved > 0 ? moved : 0;
    if (total)
        *total = done;
    return moved >= 0 || FailWithErrno();
}

} // namespace

DWORD Platform::AttributesOfMode(mode_t mode) {
    const DWORD attributes =
        (S_ISDIR(mode) ? FILE_ATTRIBUTE_DIRECTORY : 0) | (mode & S_IWUSR ? 0 : FILE_ATTRIBUTE_READONLY);
    return attributes ? attributes : FILE_ATTRIBUTE_NORMAL;
}

HANDLE CreateFileW(const wchar_t* path, DWORD access, DWORD share, SECURITY_ATTRIBUTES*, DWORD disposition, DWORD,
                   HANDLE) {
    if (!path || disposition < CREATE_NEW || disposition > OPEN_ALWAYS) {
        Fail(ERROR_INVALID_PARAMETER);
        return INVALID_HANDLE_VALUE;
    }
    const std::string native = NativePath(path);
    const int descriptor = open(native.c_str(), OpenFlags(access, disposition), 0666);
    if (descriptor < 0) {
        errno == EEXIST   ? Fail(ERROR_FILE_EXISTS)
        : errno == EINVAL ? Fail(ERROR_INVALID_NAME) // as for "?" on a stick
                          : FailForPath(native);
        return INVALID_HANDLE_VALUE;
    }
    auto file = std::make_shared<FileObject>(descriptor, (access & GENERIC_READ) != 0, Writes(access));
    return PrepareFile(*file, share, disposition) ? OpenHandle(std::move(file)) : INVALID_HANDLE_VALUE;
}

BOOL ReadFile(HANDLE handle, void* buffer, DWORD count, DWORD* bytesRead, const OVERLAPPED* position) {
    const auto file = FromHandle<FileObject>(handle);
    if (!file)
        return FALSE;
    if (!file->readable)
        return Fail(ERROR_ACCESS_DENIED);
    return Transfer(count, bytesRead, [&, descriptor = file->descriptor.Get()](DWORD done) {
        char* rest = static_cast<char*>(buffer) + done;
        return position ? pread(descriptor, rest, count - done, OffsetOf(*position) + done)
                        : read(descriptor, rest, count - done);
    });
}

BOOL WriteFile(HANDLE handle, const void* buffer, DWORD count, DWORD* written, const OVERLAPPED* position) {
    const auto file = FromHandle<FileObject>(handle);
    if (!file)
        return FALSE;
    if (!file->writable)
        return Fail(ERROR_ACCESS_DENIED);
    return Transfer(count, written, [&, descriptor = file->descriptor.Get()](DWORD done) {
        const char* rest = static_cast<const char*>(buffer) + done;
        return position ? pwrite(descriptor, rest, count - done, OffsetOf(*position) + done)
                        : write(descriptor, rest, count - done);
    });
}

DWORD SetFilePointer(HANDLE handle, LONG distance, LONG* distanceHigh, DWORD origin) {
    static_assert(FILE_BEGIN == SEEK_SET && FILE_CURRENT == SEEK_CUR && FILE_END == SEEK_END);
    const auto file = FromHandle<FileObject>(handle);
    if (!file)
        return INVALID_SET_FILE_POINTER;
    const off_t whole =
        distanceHigh ? static_cast<off_t>(*distanceHigh) << 32 | static_cast<DWORD>(distance) : distance;
    const off_t position = lseek(file->descriptor.Get(), whole, static_cast<int>(origin));
    if (position < 0) {
        errno == EINVAL ? Fail(ERROR_NEGATIVE_SEEK) : FailWithErrno();
        return INVALID_SET_FILE_POINTER;
    }
    if (distanceHigh)
        *distanceHigh = static_cast<LONG>(position >> 32);
    return static_cast<DWORD>(position);
}

DWORD GetFileSize(HANDLE handle, DWORD* sizeHigh) {
    const auto file = FromHandle<FileObject>(handle);
    struct stat status;
    if (!file || !(fstat(file->descriptor.Get(), &status) == 0 || FailWithErrno()))
        return INVALID_FILE_SIZE;
    if (sizeHigh)
        *sizeHigh = static_cast<DWORD>(status.st_size >> 32);
    return static_cast<DWORD>(status.st_size);
}

DWORD GetFileAttributesW(const wchar_t* path) {
    const std::string native = NativePath(path ? path : L"");
    struct stat status;
    if (stat(native.c_str(), &status) != 0) {
        FailForPath(native);
        return INVALID_FILE_ATTRIBUTES;
    }
    return AttributesOfMode(status.st_mode);
}

BOOL PathFileExistsW(const wchar_t* path) {
    return GetFileAttributesW(path) != INVALID_FILE_ATTRIBUTES;
}

BOOL DeleteFileW(const wchar_t* path) {
    const std::string native = NativePath(path);
    return unlink(native.c_str()) == 0 || FailForPath(native);
}

BOOL CreateDirectoryW(const wchar_t* path, SECURITY_ATTRIBUTES*) {
    const std::string native = NativePath(path);
    return mkdir(native.c_str(), 0777) == 0 || FailForPath(native);
}

BOOL RemoveDirectoryW(const wchar_t* path) {
    const std::string native = NativePath(path);
    if (rmdir(native.c_str()) == 0)
        return TRUE;
    return errno == ENOTDIR ? Fail(ERROR_DIRECTORY) : FailForPath(native);
}
