#include "api/rows/cards/WorkTimeHtml.h"

#include "api/rows/cards/CardContent.h"
#include "core/text/Dates.h"
#include "core/text/Escaping.h"
#include "core/text/StringResource.h"
#include "data/tables/organisations/WorkTimeWeek.h"
#include "strings/CardText.h"

#include <ostream>

namespace {

using Interval = WorkTimeDay::WorkTimeInterval;

constexpr std::wstring_view kTodayBackground = L"#40A0B0";
constexpr std::wstring_view kTodayColour = L"#FFFFFF";
constexpr std::wstring_view kHeaderBackground = L"#eef0f5";
constexpr std::wstring_view kHeaderColour = L"#258f9e";
constexpr std::wstring_view kBreakColour = L"#0066CC";
constexpr std::wstring_view kSeparatorColour = L"#dfdfdf";

constexpr std::wstring_view kEmptyCell = L"<td ></td>";

std::wstring TwoDigits(int minute) {
    std::wstring digits = std::to_wstring(minute);
    return digits.size() < 2 ? L'0' + digits : digits;
}

void WriteClockTime(std::wostream& out, int hour, int minute) {
    out << hour << L"<sup>" << TwoDigits(minute) << L"</sup>";
}

void WriteInterval(std::wostream& out, const Interval& interval, std::wstring_view separator) {
    WriteClockTime(out, interval.startHour, interval.startMinute);
    out << separator;
    WriteClockTime(out, interval.endHour, interval.endMinute);
}

void WriteTodayColours(std::wostream& out) {
    out << L" background-color:" << kTodayBackground << L"; color:" << kTodayColour << L';';
}

void WriteDayName(std::wostream& out, std::size_t day, bool isToday, std::wstring_view linkKey) {
    out << L"<td>";
    if (!linkKey.empty())
        out << L"<a " << WorkTimeLinkAttributes(linkKey, true) << L'>';

    out << L"<div style=\"text-align: center; font-weight: bold; background-color: "
        << (isToday ? kTodayBackground : kHeaderBackground) << L"; color: " << (isToday ? kTodayColour : kHeaderColour)
        << L"; margin: 0; padding: 0.2em 0.4em;\">" << WeekdayShortName(day) << L"</div>";

    out << (linkKey.empty() ? L"</td>" : L"</a></td>");
}

void WriteHoursCell(std::wostream& out, const WorkTimeDay& day, bool isToday) {
    if (!day.work) {
        out << kEmptyCell;
        return;
    }

    out << L"<td style=\"text-align: right; padding-right:2px;";
    if (isToday)
        WriteTodayColours(out);
    out << L"\">";
    WriteInterval(out, *day.work, L"<br/>");
    out << L"</td>";
}

void WriteBreakCell(std::wostream& out, const WorkTimeDay& day, bool isToday) {
    if (!day.work) {
        out << kEmptyCell;
        return;
    }

    out << L"<td align=\"right\" valign=\"" << (day.workBreak ? L"top" : L"center")
        << L"\" style=\"padding-right:2px; ";
    if (isToday)
        WriteTodayColours(out);
    else
        out << L" color:" << kBreakColour << L';';
    out << L"\">";

    if (day.workBreak)
        WriteInterval(out, *day.workBreak, L"<br/>");
    else
        out << LoadStringResource(CardText::kNoBreakThatDay);
    out << L"</td>";
}

void WriteHeaderCells(std::wostream& out, std::size_t today, std::wstring_view linkKey) {
    for (std::size_t day = 0; day < WorkTimeWeek::kDays; ++day) {
        out << (day == 0 ? L"" : L"<td style=\"width: 3px\"></td>");
        WriteDayName(out, day, day == today, linkKey);
    }
}

void WriteDayCells(std::wostream& out, const WorkTimeWeek& week, std::size_t today,
                   void (*writeCell)(std::wostream&, const WorkTimeDay&, bool isToday)) {
    for (std::size_t day = 0; day < WorkTimeWeek::kDays; ++day) {
        out << (day == 0 ? L"" : L"<td></td>");
        writeCell(out, week.Day(day), day == today);
    }
}

void WriteBreakRows(std::wostream& out, const WorkTimeWeek& week, std::size_t today, bool showLunchIcon) {
    WriteWorkTimeRule(out, kSeparatorColour);
    out << L"<tr><td align=\"left\" valign=\"top\"><nobr>";
    if (showLunchIcon)
        out << L"<img src=\"" << CardPicture::kLunch << L"\">";
    out << L"</nobr></td>";

    if (week.HasBreak())
        WriteDayCells(out, week, today, WriteBreakCell);
    else
        out << L"<td align=\"center\" colspan=\"13\" valign=\"center\">" << LoadStringResource(CardText::kNoBreaks)
            << L"</td>";
    out << L"</tr>";
}

std::wstring IntervalText(const Interval& interval) {
    return std::to_wstring(interval.startHour) + L':' + TwoDigits(interval.startMinute) + L" - " +
           std::to_wstring(interval.endHour) + L':' + TwoDigits(interval.endMinute);
}

std::wstring DayText(const WorkTimeWeek& week, std::size_t index) {
    const WorkTimeDay& day = week.Day(index);
    if (!day.work)
        return LoadStringResource(CardText::kDayOff);
    if (week.IsRoundTheClock(index))
        return LoadStringResource(CardText::kRoundTheClock);
    if (!day.workBreak)
        return IntervalText(*day.work);
    return IntervalText(*day.work) + L", " + LoadStringResource(CardText::kBreak) + L' ' + IntervalText(*day.workBreak);
}

} // namespace

void WriteWorkTimeRule(std::wostream& out, std::wstring_view colour) {
    // Editors put an empty line into an empty cell when it is pasted: let that be as thin.
    out << L"<tr><td height=\"1\" colspan=\"14\" style=\"font-size:1px; line-height:1px; background-color:" << colour
        << L"\"></td></tr>";
}

void BuildHtmlTable(const WorkTimeWeek& week, std::wostream& out, std::wstring_view linkKey, bool showLunchIcon) {
    const std::size_t today = WorkTimeWeek::Today();
    WriteHeaderCells(out, today, linkKey);
    out << L"</tr><tr>";

    if (week.IsAlwaysRoundTheClock()) {
        out << L"<td align=\"center\" colspan=\"14\" valign=\"center\"><div style=\"padding-top:0.2em\">"
            << LoadStringResource(CardText::kRoundTheClock) << L"</div></td></tr>";
        // Keeps the first column as wide as it is with the lunch icon.
        if (showLunchIcon)
            out << L"<td width=\"19\" align=\"left\" valign=\"top\"><nobr></nobr></td>";
        return;
    }

    WriteDayCells(out, week, today, WriteHoursCell);
    out << L"</tr>";
    WriteBreakRows(out, week, today, showLunchIcon);
}

void BuildHtmlSummary(const WorkTimeWeek& week, std::wostream& out) {
    if (week.IsAlwaysRoundTheClock()) {
        out << LoadStringResource(CardText::kRoundTheClock);
        return;
    }

    const WorkTimeDay& today = week.Day(WorkTimeWeek::Today());
    out << LoadStringResource(CardText::kToday) << L": ";
    if (today.work)
        WriteInterval(out, *today.work, L" - ");
    else
        out << LoadStringResource(CardText::kDayOff);

    if (today.workBreak) {
        out << L"&nbsp;<img align=\"middle\" src=\"" << CardPicture::kLunch << L"\"/>&nbsp;";
        WriteInterval(out, *today.workBreak, L" - ");
    }
}

void BuildText(const WorkTimeWeek& week, std::wostream& out) {
    for (std::size_t first = 0, last = 0; first < WorkTimeWeek::kDays; first = ++last) {
        const std::wstring hours = DayText(week, first);
        while (last + 1 < WorkTimeWeek::kDays && DayText(week, last + 1) == hours)
            ++last;

        out << (first == 0 ? L"" : L"\r\n") << WeekdayShortName(first);
        if (last != first)
            out << L'-' << WeekdayShortName(last);
        out << L": " << hours;
    }
}

std::wstring WorkTimeLinkAttributes(std::wstring_view linkKey, bool expanded) {
    std::wstring attributes = L"href=\"";
    attributes.append(CardLink::kWorkTime).append(HtmlEscape(linkKey));
    return attributes + L"\" tooltip_caption='" +
           LoadStringResource(expanded ? CardText::kFoldHoursTip : CardText::kUnfoldHoursTip) + L'\'';
}
