#pragma once

#include "platform/files/FileObject.h"

namespace UpdateUtil {

/// Tells all users of the machine, while it exists, that files of the program are being replaced. It ends with its
/// process too. Only who may install can make one: for others nothing happens.
class RunningInstallation {
public:
    RunningInstallation();
    RunningInstallation(const RunningInstallation&) = delete;
    RunningInstallation& operator=(const RunningInstallation&) = delete;
    ~RunningInstallation();

    /// Any user may ask. Never waits.
    static bool Exists();

private:
    const Platform::Descriptor m_pipe;
};

} // namespace UpdateUtil
