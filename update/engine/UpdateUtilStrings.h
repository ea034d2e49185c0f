#pragma once

#include "update/engine/InfoFilesSnapshot.h"
#include "update/engine/SynchronizeType.h"

// What the user is told about updates. The texts are a resource of their own, since the program and the notifier, which
// both show them, have different string tables. Any thread may ask.

namespace UpdateUtil {

/// A text that the resource lacks is empty.
struct UpdateUtilStrings {
    std::wstring needAuth;
    std::wstring authFail;
    std::wstring connectFail;
    std::wstring tooltipChecking;
    std::wstring tooltipAvailableBegin;
    std::wstring tooltipAvailableEnd1;
    std::wstring tooltipAvailableEnd2;
    std::wstring tooltipAvailableEnd11;
    std::wstring tooltipSyncFail;
    std::wstring balloonHead;
    std::wstring balloonTitle;
};

const UpdateUtilStrings& GetUpdateUtilStrings();

std::wstring GetNeedAuthText();
std::wstring GetAuthFailText();
std::wstring GetConnectFailText();
std::wstring GetTooltipCheckingText();
std::wstring GetTooltipAvailableBeginText();
std::wstring GetTooltipAvailableEnd1Text();
std::wstring GetTooltipAvailableEnd2Text();
std::wstring GetTooltipAvailableEnd11Text();
std::wstring GetTooltipSyncFailText();
std::wstring GetBalloonHeadText();
std::wstring GetBalloonTitleText();

/// Empty when there is nothing to tell.
std::wstring GetSyncStateTooltip(SynchronizeType type);
std::wstring GetUpdatesAvailableTooltip(unsigned count);

std::wstring FormatCountWithPlural(unsigned count, std::wstring_view one, std::wstring_view few,
                                   std::wstring_view many);

/// Names the updates of which the user has not been told yet; false when there are none. They may be null.
bool BuildUpdatesBalloonText(const SharedPackages& updates, std::wstring& title, std::wstring& body);

} // namespace UpdateUtil
