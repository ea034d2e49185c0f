#pragma once

#include "directory/org/FoundOrg.h"
#include "directory/org/filters/FilterManager.h"

class StartThemeHtml;

/// What the cells of one search share. It ends with the last of them.
struct OrgSearch {
    OrgSearch(DirectoryOrg& owner, std::shared_ptr<OrgSearchResult> found)
        : directory(&owner), result(std::move(found)), filters(owner, *result) {}

    ComPtr<DirectoryOrg> directory;
    std::shared_ptr<OrgSearchResult> result;
    DirectoryOrg::FilterManager filters;
    /// For the statistics: whether criteria besides a rubric took part.
    bool hasFurtherCriteria = false;
    /// Of a start page that has one.
    std::shared_ptr<const StartThemeHtml> theme;
};
