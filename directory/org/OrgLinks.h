#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The links of the cards, besides those of contacts and hours (CardLink).
namespace OrgLink {

// Whole links, which the card's own cell follows.
constexpr std::wstring_view kToggleExpand = L"vesk_toggle_expand";
constexpr std::wstring_view kAllBranches = L"vesk_allfils";
constexpr std::wstring_view kMoreRubrics = L"vesk_show_more_rubs";
constexpr std::wstring_view kAdvertiser = L"vesk_show_advert_org";

// And a rubric's row.
constexpr std::wstring_view kThemeRubric = L"vesk_st_rb:";
constexpr std::wstring_view kFoundRubric = L"vesk_foundrubs:";

// And an organisation's row.
constexpr std::wstring_view kArticle = L"vesk_ar:";
constexpr std::wstring_view kDiscounts = L"vesk_discount:";
constexpr std::wstring_view kDiscountArticle = L"vesk_old_discount:";
constexpr std::wstring_view kFeedback = L"vesk_feedback:";

// And a branch's row.
constexpr std::wstring_view kBranchCallout = L"vesk_ic:";
constexpr std::wstring_view kBranchDiscounts = L"vesk_fil_discount:";

/// And a building's map object.
constexpr std::wstring_view kHouse = L"vesk_oh:";
/// And the number to dial.
constexpr std::wstring_view kCall = L"callto:";

std::wstring Make(std::wstring_view prefix, std::uint32_t number);

} // namespace OrgLink
