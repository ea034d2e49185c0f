#pragma once

#include "directory/org/DirectoryOrg.h"
#include "directory/org/FoundOrg.h"

class MapObjectInfoActions;

/// A level-3 rubric that a typed text has found.
struct FoundRubric {
    std::uint32_t row = 0;
    /// Plain; empty when it was found by its own name.
    std::wstring synonym;
};

/// What a search for organisations has found, and what kind of search it was.
struct OrgQueryAnswer {
    /// Never null. Paid places come first, then the better matches of the text, and equals by name.
    std::shared_ptr<OrgSearchResult> result = std::make_shared<OrgSearchResult>();
    /// The best first; at most 15.
    std::vector<FoundRubric> rubrics;
    /// False when the criteria hold something that neither the directory nor its plug-ins know. Nothing is found then.
    bool isUnderstood = false;
    bool isFromStartTheme = false;
    /// Besides a rubric.
    bool hasFurtherCriteria = false;
};

/// All criteria must hold. One that the city cannot serve, or that names no row, finds nothing. Throws for a value of
/// the wrong type. In a city without organisations none is understood.
OrgQueryAnswer RunOrgQuery(const DirectoryOrg& directory, MapObjectInfoActions& actions,
                           const ComPtr<VeskCore::ICriteriaSet>& criteria);
