#pragma once

#include <ctime>
#include <string_view>
#include <vector>

namespace VeskRouting {

/// One window of a time table, with both ends included. Dates count as in std::tm. A window cannot cross midnight.
struct ScheduleEntry {
    enum Parity { kAnyParity = 0, kEvenDays = 1, kOddDays = 2 };
    static constexpr int kAnyWeekday = 7;
    /// A part of a limit that is not given.
    static constexpr int kOpen = -1;

    Parity parity = kAnyParity;
    int weekday = kAnyWeekday;
    int startMinute = kOpen;
    int startHour = kOpen;
    int startDay = kOpen;
    int startMonth = kOpen;
    int startYear = kOpen;
    int finishMinute = kOpen;
    int finishHour = kOpen;
    int finishDay = kOpen;
    int finishMonth = kOpen;
    int finishYear = kOpen;

    bool Matches(const std::tm& moment) const;
};

/// The times at which a rule of the road holds.
class SpaceTime {
public:
    /// Never active.
    SpaceTime() = default;
    explicit SpaceTime(std::vector<ScheduleEntry> entries) : m_entries(std::move(entries)) {}

    bool IsActive(const std::tm& moment) const;

private:
    std::vector<ScheduleEntry> m_entries;
};

/// Appends the entries of a text such as
///     <RESTSCHEDULE><SCHEDULE StartMonth="6"><WEEKDAY Code="mon" Start="8" Finish="9:30"/></SCHEDULE></RESTSCHEDULE>
/// Throws std::runtime_error for malformed XML and for an unknown Code.
void ParseTimeRestrictions(std::wstring_view text, std::vector<ScheduleEntry>& entries);
std::vector<ScheduleEntry> ParseTimeTable(std::wstring_view text);

} // namespace VeskRouting
