#pragma once

#include "api/map/CalloutTabEvents.h"

#include <cstdint>

class DirectoryOrg;

/// The callouts that show the card of a single branch on the map. They are pinned, and outlast searches; once this
/// object has gone, their links do nothing.
class BranchCallouts {
public:
    explicit BranchCallouts(DirectoryOrg& directory) : m_directory(directory) {}

    /// Shows the branch's building with its callout, which only comes to the front if it is open already. Does nothing
    /// for a branch that is not on the map, and throws for one that does not exist.
    void Show(std::uint32_t branch);

private:
    DirectoryOrg& m_directory;
    CalloutTabEventContainer m_handlers;
};
