#pragma once

#include "platform/settings/Registry.h"

namespace Platform {

/// Makes many registry calls of this thread quick: each file is read once. After this thread's first change to a file,
/// other threads and processes wait to write there. They see its changes all at once, at Commit; without that the
/// changes are undone. A batch inside another is a part of that one.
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
