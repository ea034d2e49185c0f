#pragma once

#include "directory/org/DirectoryOrg.h"

/// The answer of the directory to one search.
struct OrgCellList {
    /// In the order in which they are shown.
    CellControllers cells;
    /// Never null.
    std::shared_ptr<const OrgSearchResult> result;
    /// The card of the only organisation that a search has found, or null.
    ComPtr<VeskCore::IDirectoryViewCellController> loneCard;
};

/// The current start theme, or else the city's first page.
OrgCellList ListStartPage(DirectoryOrg& directory, const ComPtr<VeskCore::ICriteriaSet>& criteria);

/// Runs the query, and counts it in the statistics.
OrgCellList ListSearchResult(DirectoryOrg& directory, const ComPtr<VeskCore::ICriteriaSet>& criteria);
