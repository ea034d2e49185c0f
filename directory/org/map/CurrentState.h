#pragma once

#include "directory/org/DirectoryOrg.h"

#include <cstdint>
#include <memory>
#include <vector>

struct OrgSearchResult;

/// The current search for organisations as the map shows it: the buildings of its branches are selected and marked,
/// and their callouts get the tab of organisations. For the UI thread.
class DirectoryOrg::CurrentState {
public:
    /// Registers with the view's map window, which must be there. The directory must outlive the object.
    explicit CurrentState(DirectoryOrg& directory);
    ~CurrentState();

    /// Replaces marks, selection and logos; null only takes them away. With `mayMoveMap` the map comes to the buildings
    /// when none of them is in view.
    void Show(std::shared_ptr<const OrgSearchResult> result, bool mayMoveMap);
    /// After the user's filters have changed which branches of the shown result pass.
    void OnFiltersApplied();
    /// After a change of the shown result's `openCards`.
    void OnOpenCardsChanged();
    /// Whether the buildings of all open cards stand out, and those of the card that was opened last.
    void SetHighlight(bool opened, bool lastOpened);

    /// The rows of the branches that the search has found in the building.
    std::vector<std::uint32_t> GetFilials(std::uint32_t building) const;

    /// Takes marks and tab from the map, if that is still there. Afterwards nothing is shown any more.
    void Close();
};
