#include "platform/files/ReadAhead.h"

#include "platform/files/FileObject.h"
#include "platform/files/Paths.h"

#include <fcntl.h>
#include <thread>
#include <vector>

using namespace Platform;

namespace {

/// Really reads it: file systems that are programs (sshfs, ntfs-3g) ignore it when they are only told of what will be
/// needed. One piece after the other, so that what the program needs meanwhile doesn't have to wait for them all.
void ReadPieces(const std::string& path) {
    const Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    posix_fadvise(file.Get(), 0, 0, POSIX_FADV_SEQUENTIAL);
    std::vector<char> piece(1 << 20);
    while (read(file.Get(), piece.data(), piece.size()) > 0)
        ;
}

} // namespace

void ReadAhead(const std::wstring& path) try {
    std::thread(ReadPieces, NativePath(path.c_str())).detach();
} catch (const std::system_error&) {
    // Without a thread to spare the file is as good as before.
}
