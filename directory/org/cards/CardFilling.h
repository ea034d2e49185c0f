#pragma once

#include "api/rows/OrgRows.h"
#include "directory/org/cards/CardData.h"

class City;
class DirectoryOrg;
class VeskCOMDatabase;
struct FoundOrg;

// From the rows of the directory to what the templates read. All of these throw when the data is damaged.

/// What a card shows even while it is collapsed. Banner and short comment are those of the search's record;
/// a banner that cannot be shown is left out with its warning. With `takesCorrections` it has the flag that reports a
/// mistake.
CardOrgData MakeCardHead(City& city, const FoundOrg& found, IVeskCOMDataRowOrgInternal& org, bool takesCorrections);

/// What an expanded card adds above its branches.
void AddCardDetails(CardOrgData& card, IVeskCOMDataRowOrgInternal& org);

/// With `showWeek` its hours are unfolded.
CardFilData MakeFilialCard(DirectoryOrg& directory, IVeskCOMDataRowOrgFilInternal& branch, bool showWeek);

/// Of a level-3 rubric; empty and 0 for one that does not exist.
std::wstring MakeRubricNameHtml(VeskCOMDatabase& database, std::uint32_t rubric);
std::uint32_t CountOrgsOfRubric(City& city, std::uint32_t rubric);

/// The HTML of an advert's legal warning, in UTF-8; empty for 0.
std::string MakeWarningHtml(City& city, std::uint32_t warning);

/// Puts the cards' style sheet before a rendered template.
std::wstring WithCardStyles(DirectoryOrg& directory, const std::wstring& html);
