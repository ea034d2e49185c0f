#include "update/engine/RunningInstallation.h"

#include "core/text/Conversion.h"
#include "platform/files/ShellFolders.h"
#include "stat/files/CommonAppDataDir.h"
#include "update/packages/UnpackPackage.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace UpdateUtil {
namespace {

// A pipe tells its readers whether anybody has it open for writing, which only its owner may. Nothing that a reader can
// do changes the answer for others, or holds up the writer, as a lock on a readable file would.

/// Among the marks, where each installer deletes what a killed one has left unfinished.
std::filesystem::path PipePath() {
    return Platform::MachineDataFolder() / WideToAnsi(kUpdateRootFolder) / "Installed" /
           ("installing" + WideToAnsi(UpdateServerLib::kUnfinishedSuffix));
}

int OpenPipe(int access) {
    return open(PipePath().c_str(), access | O_NONBLOCK | O_CLOEXEC | O_NOFOLLOW);
}

int MakePipe() {
    constexpr mode_t kReadableForAll = S_IRUSR | S_IWUSR | S_IRGRP | S_IROTH;
    unlink(PipePath().c_str());
    return mkfifo(PipePath().c_str(), kReadableForAll) == 0 && chmod(PipePath().c_str(), kReadableForAll) == 0
               ? OpenPipe(O_RDWR)
               : -1;
}

} // namespace

RunningInstallation::RunningInstallation() : m_pipe(MakePipe()) {}

RunningInstallation::~RunningInstallation() {
    if (m_pipe.Get() >= 0)
        unlink(PipePath().c_str());
}

bool RunningInstallation::Exists() {
    const Platform::Descriptor pipe(OpenPipe(O_RDONLY));
    char byte = 0;
    return pipe.Get() >= 0 && read(pipe.Get(), &byte, 1) < 0 && errno == EAGAIN;
}

} // namespace UpdateUtil
