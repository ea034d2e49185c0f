#pragma once

#include "api/rows/OrgRows.h"
#include "api/rows/cards/CardContent.h"

/// A card for print or for the clipboard, as HTML or as text: the name, the rubrics, and these branches with their
/// addresses, contacts and the week's hours. The plug-ins' additions are in the same form already. What is printed
/// needs the cards' style sheet.
struct CardExport {
    CardContent content;
    IVeskCOMDataRowOrgInternal& org;
    std::vector<IVeskCOMDataRowOrgInternal::Branch> branches;
    std::wstring titleAddition;
    std::wstring bodyAddition;

    std::wstring Write() const;
};
