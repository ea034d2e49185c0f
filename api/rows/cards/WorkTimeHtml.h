#pragma once

#include <iosfwd>
#include <string>
#include <string_view>

class WorkTimeWeek;

// The forms in which a week's hours are shown. Today is that of the moment of the call.

/// Goes on from the first cell of a table, which the caller has written to span two rows, and closes its rows: the
/// days, their hours, their breaks; 14 columns in all. With a key, the names of the days are links that fold the table.
void BuildHtmlTable(const WorkTimeWeek& week, std::wostream& out, std::wstring_view linkKey, bool showLunchIcon);

/// A row of that table: a thin line.
void WriteWorkTimeRule(std::wostream& out, std::wstring_view colour);

/// Today's hours, in one line.
void BuildHtmlSummary(const WorkTimeWeek& week, std::wostream& out);

/// Plain text: a line for each run of days with the same hours. CR LF stands between the lines.
void BuildText(const WorkTimeWeek& week, std::wostream& out);

/// The target and the tooltip of a link that folds the expanded form, or unfolds the other.
std::wstring WorkTimeLinkAttributes(std::wstring_view linkKey, bool expanded);
