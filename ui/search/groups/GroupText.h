#pragma once

#include "platform/Types.h"

/// The numbers of the search groups' texts.
namespace GroupText {

constexpr UINT kSearch = 291;
constexpr UINT kSearchShortcut = 675;
constexpr UINT kSearchTip = 473;
constexpr UINT kSearchDisabledTip = 474;
constexpr UINT kClear = 280;
constexpr UINT kClearTip = 472;
constexpr UINT kQueryLead = 541;

// The main group

constexpr UINT kMainGroup = 269;
constexpr UINT kMainQueryTitle = 540;
constexpr UINT kMainSearchTip = 281;
constexpr UINT kMainSearchDisabledTip = 282;
constexpr UINT kMainClearTip = 388;
constexpr UINT kRubricator = 826;
constexpr UINT kRubricatorTip = 387;
constexpr UINT kWhat = 765;
constexpr UINT kWhatHint = 766;
constexpr UINT kWhatTip = 767;
constexpr UINT kWhere = 216;
constexpr UINT kWhereHint = 493;
constexpr UINT kWhereTip = 384;
constexpr UINT kAdvancedSearch = 1093;
constexpr UINT kAdvancedSearchTip = 1095;
constexpr UINT kRadiusCaption = 325;
constexpr UINT kRadiusCriterion = 542;
constexpr UINT kAdvertisers = 729;
constexpr UINT kAdvertisersCriterion = 726;

} // namespace GroupText
