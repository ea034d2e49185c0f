#pragma once

#include "platform/system/Handles.h"

#include <unistd.h>

namespace Platform {

/// Owns a file descriptor; a negative one means none.
class Descriptor {
public:
    explicit Descriptor(int number) : m_number(number) {}
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;

    ~Descriptor() {
        if (m_number >= 0)
            close(m_number);
    }

    int Get() const { return m_number; }

private:
    int m_number;
};

/// What the handle of an open file stands for.
struct FileObject : KernelObject {
    FileObject(int number, bool reads, bool writes) : descriptor(number), readable(reads), writable(writes) {}

    const Descriptor descriptor;
    const bool readable;
    const bool writable;
};

/// The FILE_ATTRIBUTE bits of a file with that mode.
DWORD AttributesOfMode(mode_t mode);

} // namespace Platform
