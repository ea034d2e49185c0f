#include "map/ui/measure/MeasureText.h"

#include "core/text/StringResource.h"
#include "strings/MapPanelText.h"

#include <cmath>
#include <iomanip>
#include <sstream>

namespace {

constexpr double kKilometre = 1000;
// Metres in an hour
constexpr double kFastPace = 5000;
constexpr double kSlowPace = 3000;
// Minutes
constexpr int kShortWalk = 5;
constexpr int kHour = 60;
constexpr int kDay = 24 * kHour;
constexpr int kLeastTimeInWholeHours = 8 * kHour;

std::wstring Rounded(double value) {
    return std::to_wstring(std::llround(value));
}

std::wstring Fixed(double value, int decimals) {
    std::wostringstream text;
    text.imbue(std::locale::classic());
    text << std::fixed << std::setprecision(decimals) << value;
    return text.str();
}

std::wstring WithUnit(const std::wstring& number, UINT unit) {
    return number + L" " + LoadStringResource(unit);
}

std::wstring HoursAndMinutes(int minutes) {
    const std::wstring hours = WithUnit(std::to_wstring(minutes / kHour), MapPanelText::kHours);
    const std::wstring rest = WithUnit(std::to_wstring(minutes % kHour), MapPanelText::kMinutes);
    if (minutes >= kLeastTimeInWholeHours)
        return hours;
    return minutes >= kHour ? hours + L" " + rest : rest;
}

std::wstring Range(const std::wstring& from, const std::wstring& to, UINT unit) {
    return L"(" + from + L" - " + WithUnit(to, unit) + L")";
}

std::wstring WalkingTime(double metres) {
    const double fast = metres * kHour / kFastPace, slow = metres * kHour / kSlowPace;
    if (slow >= kDay)
        return Range(Fixed(fast / kDay, 1), Fixed(slow / kDay, 1), MapPanelText::kDaysOnFoot);
    if (slow >= kHour)
        return Range(HoursAndMinutes(static_cast<int>(fast)), HoursAndMinutes(static_cast<int>(slow)),
                     MapPanelText::kOnFoot);
    if (slow > kShortWalk)
        return Range(Rounded(fast), Rounded(slow), MapPanelText::kMinutesOnFoot);
    return LoadStringResource(MapPanelText::kShortWalk);
}

} // namespace

std::wstring FormatWalk(double metres) {
    const std::wstring distance = metres < kKilometre
                                      ? WithUnit(Rounded(metres), MapPanelText::kMetres)
                                      : WithUnit(Fixed(metres / kKilometre, 2), MapPanelText::kKilometres);
    return metres < 0.5 ? distance : distance + L" " + WalkingTime(metres);
}
