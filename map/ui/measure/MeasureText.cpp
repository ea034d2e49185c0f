#include "map/ui/measure/MeasureText.h"

#include "core/text/StringResource.h"

#include <cmath>
#include <iomanip>
#include <sstream>

namespace {

constexpr UINT kTextMinutes = 501;
constexpr UINT kTextHours = 502;
constexpr UINT kTextOnFoot = 503;
constexpr UINT kTextMetres = 513;
constexpr UINT kTextKilometres = 514;
constexpr UINT kTextDaysOnFoot = 515;
constexpr UINT kTextShortWalk = 517;
constexpr UINT kTextMinutesOnFoot = 518;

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
    const std::wstring hours = WithUnit(std::to_wstring(minutes / kHour), kTextHours);
    const std::wstring rest = WithUnit(std::to_wstring(minutes % kHour), kTextMinutes);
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
        return Range(Fixed(fast / kDay, 1), Fixed(slow / kDay, 1), kTextDaysOnFoot);
    if (slow >= kHour)
        return Range(HoursAndMinutes(static_cast<int>(fast)), HoursAndMinutes(static_cast<int>(slow)), kTextOnFoot);
    if (slow > kShortWalk)
        return Range(Rounded(fast), Rounded(slow), kTextMinutesOnFoot);
    return LoadStringResource(kTextShortWalk);
}

} // namespace

std::wstring FormatWalk(double metres) {
    const std::wstring distance = metres < kKilometre ? WithUnit(Rounded(metres), kTextMetres)
                                                      : WithUnit(Fixed(metres / kKilometre, 2), kTextKilometres);
    return metres < 0.5 ? distance : distance + L" " + WalkingTime(metres);
}
