#include "routing/car/network/SpaceTime.h"

#include "core/text/Conversion.h"
#include "core/text/ParseXml.h"

#include <tinyxml.h>

#include <algorithm>
#include <compare>
#include <cstdlib>
#include <cstring>
#include <stdexcept>
#include <string>

namespace VeskRouting {
namespace {

struct LimitPart {
    int actual;
    int limit;
};

/// Compares a moment with a limit, the most significant part first. Open parts count as equal.
std::strong_ordering Compare(std::initializer_list<LimitPart> parts) {
    for (const auto& [actual, limit] : parts) {
        if (limit != ScheduleEntry::kOpen && actual != limit)
            return actual <=> limit;
    }
    return std::strong_ordering::equal;
}

bool MatchesDates(const ScheduleEntry& entry, const std::tm& moment) {
    const auto compare = [&](int year, int month, int day) {
        return Compare({{moment.tm_year, year}, {moment.tm_mon, month}, {moment.tm_mday, day}});
    };
    return compare(entry.startYear, entry.startMonth, entry.startDay) >= 0 &&
           compare(entry.finishYear, entry.finishMonth, entry.finishDay) <= 0;
}

bool MatchesDay(const ScheduleEntry& entry, const std::tm& moment) {
    const auto parity = moment.tm_mday % 2 == 0 ? ScheduleEntry::kEvenDays : ScheduleEntry::kOddDays;
    return (entry.parity == ScheduleEntry::kAnyParity || entry.parity == parity) &&
           (entry.weekday == ScheduleEntry::kAnyWeekday || entry.weekday == moment.tm_wday);
}

bool MatchesTimeOfDay(const ScheduleEntry& entry, const std::tm& moment) {
    return Compare({{moment.tm_hour, entry.startHour}, {moment.tm_min, entry.startMinute}}) >= 0 &&
           Compare({{moment.tm_hour, entry.finishHour}, {moment.tm_min, entry.finishMinute}}) <= 0;
}

/// Whatever is not an element, a comment too, ends a walk.
const TiXmlElement* NextElement(const TiXmlElement& element) {
    const TiXmlNode* next = element.NextSibling();
    return next ? next->ToElement() : nullptr;
}

int YearSince1900(int written) {
    constexpr int kFirstYear = 1900;
    constexpr int kEndOfShortYears = 99;
    constexpr int kCentury = 100;
    if (written < kEndOfShortYears)
        return written + kCentury;
    return written > kFirstYear ? written - kFirstYear : ScheduleEntry::kOpen;
}

void ReadScheduleDate(const TiXmlElement& element, const std::string& prefix, int& day, int& month, int& year) {
    int value = 0;
    const auto has = [&](const char* name) {
        return element.QueryIntAttribute((prefix + name).c_str(), &value) == TIXML_SUCCESS;
    };
    if (has("Day"))
        day = value;
    if (has("Month"))
        month = static_cast<int>(value - 1LL);
    if (has("Year"))
        year = YearSince1900(value);
}

void ReadTimeOfDay(const char* text, int& hour, int& minute) {
    if (!text)
        return;
    hour = std::atoi(text);
    if (const char* colon = std::strchr(text, ':'))
        minute = std::atoi(colon + 1);
}

void ReadDayCode(std::string_view code, ScheduleEntry& entry) {
    static constexpr std::string_view kWeekdays[] = {"sun", "mon", "tue", "wed", "thu", "fri", "sat"};
    if (const auto weekday = std::ranges::find(kWeekdays, code); weekday != std::end(kWeekdays))
        entry.weekday = static_cast<int>(weekday - kWeekdays);
    else if (code == "evn")
        entry.parity = ScheduleEntry::kEvenDays;
    else if (code == "odd")
        entry.parity = ScheduleEntry::kOddDays;
    else
        throw std::runtime_error("unknown WEEKDAY code in time xml");
}

ScheduleEntry ParseWeekdayElement(const TiXmlElement& element, const ScheduleEntry& dates) {
    ScheduleEntry entry = dates;
    if (const char* code = element.Attribute("Code"))
        ReadDayCode(code, entry);
    ReadTimeOfDay(element.Attribute("Start"), entry.startHour, entry.startMinute);
    ReadTimeOfDay(element.Attribute("Finish"), entry.finishHour, entry.finishMinute);
    return entry;
}

void ParseSchedule(const TiXmlElement& schedule, std::vector<ScheduleEntry>& entries) {
    ScheduleEntry dates;
    ReadScheduleDate(schedule, "Start", dates.startDay, dates.startMonth, dates.startYear);
    ReadScheduleDate(schedule, "Finish", dates.finishDay, dates.finishMonth, dates.finishYear);
    const TiXmlElement* weekday = schedule.FirstChildElement("WEEKDAY");
    if (!weekday)
        entries.push_back(dates);
    for (; weekday; weekday = NextElement(*weekday))
        entries.push_back(ParseWeekdayElement(*weekday, dates));
}

} // namespace

bool ScheduleEntry::Matches(const std::tm& moment) const {
    return MatchesDates(*this, moment) && MatchesDay(*this, moment) && MatchesTimeOfDay(*this, moment);
}

bool SpaceTime::IsActive(const std::tm& moment) const {
    return std::ranges::any_of(m_entries, [&](const ScheduleEntry& entry) { return entry.Matches(moment); });
}

void ParseTimeRestrictions(std::wstring_view text, std::vector<ScheduleEntry>& entries) {
    TiXmlDocument document;
    if (!TryParseXml(document, WideToAnsi(text)))
        throw std::runtime_error("error parsing time xml");
    const TiXmlNode* container = document.FirstChildElement("RESTSCHEDULE");
    if (!container)
        container = &document;
    for (auto* schedule = container->FirstChildElement("SCHEDULE"); schedule; schedule = NextElement(*schedule))
        ParseSchedule(*schedule, entries);
}

std::vector<ScheduleEntry> ParseTimeTable(std::wstring_view text) {
    std::vector<ScheduleEntry> entries;
    ParseTimeRestrictions(text, entries);
    return entries;
}

} // namespace VeskRouting
