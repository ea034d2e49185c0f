#include "service/CallerFile.h"

#include "platform/files/FileRights.h"
#include "platform/files/Paths.h"
#include "platform/objects/BusServer.h"

#include <fcntl.h>
#include <linux/openat2.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <system_error>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Throw(const fs::path& path, int error) {
    throw std::system_error(error, std::generic_category(), path);
}

/// -1 on failure. It doesn't wait for the other end of a pipe, and follows no link like /proc/PID/root: that leads into
/// a user's own namespace, where he can make a file system that never answers.
int Open(const fs::path& path, int flags, mode_t mode) {
    const open_how how{.flags = static_cast<std::uint64_t>(flags | O_CLOEXEC | O_NOCTTY | O_NONBLOCK),
                       .mode = flags & O_CREAT ? mode : 0,
                       .resolve = RESOLVE_NO_MAGICLINKS};
    return static_cast<int>(TEMP_FAILURE_RETRY(syscall(SYS_openat2, AT_FDCWD, path.c_str(), &how, sizeof how)));
}

int OpenForCaller(const fs::path& path, int flags) {
    const Platform::FileRights rights(Platform::CallingUser());
    return Open(path, flags, 0644);
}

bool IsRegular(int descriptor) {
    struct stat status {};
    return descriptor >= 0 && fstat(descriptor, &status) == 0 && S_ISREG(status.st_mode);
}

/// False on failure. A file may end before it has given as much.
bool Copy(int source, int target, std::uint64_t most) {
    constexpr std::uint64_t kPiece = 1 << 30;
    while (most > 0) {
        const ssize_t copied = TEMP_FAILURE_RETRY(sendfile(target, source, nullptr, std::min(most, kPiece)));
        if (copied <= 0)
            return copied == 0;
        most -= copied;
    }
    return true;
}

} // namespace

CallerFile::CallerFile(std::wstring_view path, Access access)
    : m_path(Platform::NativePath(path)),
      m_file(OpenForCaller(m_path, access == Access::Read ? O_RDONLY : O_WRONLY | O_CREAT)),
      m_isRegular(IsRegular(m_file.Get())) {}

std::uint64_t CallerFile::Size() const {
    struct stat status {};
    return m_isRegular && fstat(m_file.Get(), &status) == 0 ? status.st_size : 0;
}

fs::path CallerFile::CopyInto(const fs::path& folder, std::uint64_t most) const {
    if (!m_isRegular)
        Throw(m_path, EINVAL);
    fs::path copy = folder / m_path.filename();
    const Platform::Descriptor target(Open(copy, O_WRONLY | O_CREAT | O_TRUNC, 0600));
    if (target.Get() < 0 || !Copy(m_file.Get(), target.Get(), most))
        Throw(copy, errno);
    return copy;
}

void CallerFile::CheckWritable() const {
    if (!m_isRegular)
        throw std::runtime_error("Can't write " + m_path.native());
}

void CallerFile::Append(const fs::path& source) const {
    const Platform::Descriptor given(Open(source, O_RDONLY, 0));
    if (given.Get() >= 0 && lseek(m_file.Get(), 0, SEEK_END) >= 0)
        Copy(given.Get(), m_file.Get(), fs::file_size(source));
}
