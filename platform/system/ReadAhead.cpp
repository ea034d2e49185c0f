#include "platform/system/ReadAhead.h"

#include "platform/system/FileObject.h"
#include "platform/system/Paths.h"

#include <fcntl.h>
#include <thread>

using namespace Platform;

namespace {

/// One after the other, so that what the program needs meanwhile doesn't have to wait for them all.
void ReadPieces(const std::string& path) {
    constexpr off_t kPiece = 1 << 20;
    const Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    char last = 0;
    for (off_t start = 0; posix_fadvise(file.Get(), start, kPiece, POSIX_FADV_WILLNEED) == 0; start += kPiece)
        if (pread(file.Get(), &last, 1, start + kPiece - 1) != 1)
            break;
}

} // namespace

void ReadAhead(const std::wstring& path) try {
    std::thread(ReadPieces, NativePath(path.c_str())).detach();
} catch (const std::system_error&) {
    // Without a thread to spare the file is as good as before.
}
