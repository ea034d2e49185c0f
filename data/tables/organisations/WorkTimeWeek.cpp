#include "data/tables/organisations/WorkTimeWeek.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "core/text/ParseXml.h"
#include "platform/sync/WallClock.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <tinyxml.h>
#include <vector>

namespace {

using Interval = WorkTimeDay::WorkTimeInterval;

constexpr std::array<std::string_view, WorkTimeWeek::kDays> kDayCodes = {"Mon", "Tue", "Wed", "Thu",
                                                                         "Fri", "Sat", "Sun"};
constexpr Interval kWholeDay{0, 0, 24, 0};

std::size_t ParseDayCode(const char* label) {
    if (!label)
        throw Tesvil::exception("Schedule: no day label");
    const auto found = std::ranges::find(kDayCodes, label);
    if (found == kDayCodes.end())
        throw Tesvil::exception("Schedule: invalid day code");
    return found - kDayCodes.begin();
}

std::pair<int, int> ParseClockTime(const char* text) {
    const char* colon = text ? std::strchr(text, ':') : nullptr;
    if (!colon)
        throw Tesvil::exception("Invalid work time format");
    return {std::atoi(text), std::atoi(colon + 1)};
}

Interval ParseInterval(const TiXmlElement& element) {
    const auto [startHour, startMinute] = ParseClockTime(element.Attribute("from"));
    const auto [endHour, endMinute] = ParseClockTime(element.Attribute("to"));
    return {startHour, startMinute, endHour, endMinute};
}

WorkTimeDay ParseDay(const TiXmlElement& element) {
    std::vector<Interval> intervals;
    for (auto* hours = element.FirstChildElement("working_hours"); hours; hours = hours->NextSiblingElement())
        intervals.push_back(ParseInterval(*hours));
    if (intervals.empty())
        return {};

    std::ranges::sort(intervals);
    const Interval& first = intervals.front();
    WorkTimeDay day;
    day.work = {first.startHour, first.startMinute, intervals.back().endHour, intervals.back().endMinute};
    if (intervals.size() > 1)
        day.workBreak = {first.endHour, first.endMinute, intervals[1].startHour, intervals[1].startMinute};
    return day;
}

bool IsWholeDay(const WorkTimeDay& day) {
    return !day.workBreak && day.work == kWholeDay;
}

} // namespace

std::shared_ptr<WorkTimeWeek> WorkTimeWeek::Parse(std::wstring_view text) {
    TiXmlDocument document;
    if (!TryParseXml(document, WideToAnsi(text)) || !document.RootElement())
        return nullptr;
    auto week = std::make_shared<WorkTimeWeek>();
    for (auto* day = document.RootElement()->FirstChildElement("day"); day; day = day->NextSiblingElement()) {
        const std::size_t index = ParseDayCode(day->Attribute("label"));
        week->m_days[index] = ParseDay(*day);
    }
    return week;
}

std::size_t WorkTimeWeek::Today() {
    const std::time_t now = GetWallClockSeconds();
    std::tm local{};
    if (!localtime_r(&now, &local))
        throw Tesvil::exception("Week day is not determined");
    return (local.tm_wday + kDays - 1) % kDays;
}

const WorkTimeDay& WorkTimeWeek::Day(std::size_t index) const {
    if (index >= kDays)
        throw Tesvil::exception("Invalid WeekDay enumeration value");
    return m_days[index];
}

bool WorkTimeWeek::IsRoundTheClock(std::size_t index) const {
    return IsWholeDay(Day(index));
}

bool WorkTimeWeek::IsAlwaysRoundTheClock() const {
    return std::ranges::all_of(m_days, IsWholeDay);
}

bool WorkTimeWeek::HasBreak() const {
    return std::ranges::any_of(m_days, [](const WorkTimeDay& day) { return day.workBreak.has_value(); });
}
