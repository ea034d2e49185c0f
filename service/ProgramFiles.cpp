#include "service/ProgramFiles.h"

#include "core/system/Module.h"
#include "core/text/Conversion.h"

#include <algorithm>
#include <fcntl.h>
#include <sys/stat.h>

namespace {

Platform::Descriptor Open(const std::string& path) {
    return Platform::Descriptor(open(path.c_str(), O_PATH | O_CLOEXEC));
}

std::string InProgramFolder(const char* name) {
    return WideToAnsi(ProgramFolder()) + '/' + name;
}

} // namespace

ProgramFiles::ProgramFiles()
    : m_files{Open("/proc/self/exe"), Open(InProgramFolder("libvesk-platform.so")),
              Open(InProgramFolder("publisher.conf"))} {}

bool ProgramFiles::AreReplaced() const {
    return std::ranges::any_of(m_files, [](const Platform::Descriptor& file) {
        struct stat status {};
        return fstat(file.Get(), &status) == 0 && status.st_nlink == 0;
    });
}
