#pragma once

#include "platform/settings/Registry.h"

namespace Platform {

/// Makes many registry calls of this thread quick: while it exists the files stay open, and other threads and processes
/// wait to write. They see this thread's changes all at once, at Commit; without that the changes are undone. A batch
/// inside another is a part of that one.
class RegistryBatch {
public:
    RegistryBatch();
    RegistryBatch(const RegistryBatch&) = delete;
    RegistryBatch& operator=(const RegistryBatch&) = delete;
    ~RegistryBatch();

    LSTATUS Commit();

private:
    const bool m_isOutermost;
};

} // namespace Platform
