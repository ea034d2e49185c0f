#pragma once

#include <string>
#include <string_view>

// Times are day numbers from 30 December 1899, whose fraction is the local time of day.

namespace LumoLayer {

/// From such a number, as our own files have it, or from "2012", "2012-01", "2012-01-17" or
/// "2012-01-17T12:00:00+07:00". A year, month or day that ends something is over then. With
/// `hasDayNumbers` "2012" is such a number, in 1905. 0 for any other text.
double KMLTextToMoment(std::wstring_view text, bool isEnd = false, bool hasDayNumbers = false);

/// For all programs: "2012-01-17T12:00:00+07:00".
std::wstring MomentToKMLText(double moment);

} // namespace LumoLayer
