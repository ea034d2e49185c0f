#pragma once

#include "platform/files/FileObject.h"

#include <array>

/// What the running service has read at its start: the program, its library, and the publisher's file.
class ProgramFiles {
public:
    ProgramFiles();

    /// Whether one has been replaced since, or deleted.
    bool AreReplaced() const;

private:
    const std::array<Platform::Descriptor, 3> m_files;
};
