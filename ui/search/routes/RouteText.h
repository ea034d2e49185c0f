#pragma once

#include "platform/Types.h"

/// The numbers of the texts of the route search.
namespace RouteText {

// The group

constexpr UINT kGroup = 271;
constexpr UINT kGroupTip = 572;
constexpr UINT kQueryTitle = 546;
constexpr UINT kQueryLead = 545;
constexpr UINT kSearchTip = 283;
constexpr UINT kSearchDisabledTip = 284;
constexpr UINT kClearTip = 401;
constexpr UINT kOpenDialog = 748;
constexpr UINT kOpenDialogTip = 749;

// The fields

constexpr UINT kFrom = 597;
constexpr UINT kStart = 226;
constexpr UINT kStartTip = 392;
constexpr UINT kStartHint = 536;
constexpr UINT kStartOnMapTip = 396;
constexpr UINT kTo = 598;
constexpr UINT kFinish = 227;
constexpr UINT kFinishTip = 393;
constexpr UINT kFinishHint = 496;
constexpr UINT kFinishOnMapTip = 400;
constexpr UINT kCoordinates = 776;
constexpr UINT kOffTheMap = 777;

// The dialog

constexpr UINT kAddStop = 51800;
constexpr UINT kClear = 51801;
constexpr UINT kReverse = 51802;
constexpr UINT kOptions = 51803;
constexpr UINT kSearch = 51804;
constexpr UINT kClose = 51805;

// Its options

constexpr UINT kOptionsCaption = 51810;
constexpr UINT kRoadState = 51811;
constexpr UINT kNow = 51812;
constexpr UINT kAtMoment = 51813;
constexpr UINT kPriority = 51814;
constexpr UINT kQuickest = 51815;
constexpr UINT kShortest = 51816;
constexpr UINT kOk = 51817;
constexpr UINT kCancel = 51818;

} // namespace RouteText
