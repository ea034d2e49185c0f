#pragma once

#include "platform/Types.h"

#include <vector>

namespace Platform {

/// While it exists, its thread opens and makes files with the rights of the user with that number, and with no others.
/// Only root can take on another user: else it throws std::system_error.
class FileRights {
public:
    explicit FileRights(DWORD user);
    FileRights(const FileRights&) = delete;
    FileRights& operator=(const FileRights&) = delete;
    ~FileRights();

private:
    void Restore() const;

    const bool m_changes;
    const unsigned m_ownUser;
    const unsigned m_ownGroup;
    const std::vector<unsigned> m_ownGroups;
};

} // namespace Platform
