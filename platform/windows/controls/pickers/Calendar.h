#pragma once

#include "platform/Types.h"

#include <chrono>
#include <optional>

namespace Platform {

using Date = std::chrono::year_month_day;

/// The same day so many months later, or the last one of a month that is too short.
Date AddMonths(Date date, int months);

/// In two letters, counting from Monday.
const wchar_t* ShortWeekday(int day);

/// The page of a month, from Monday to Sunday, with a cursor on one day. It only shows and tells where things are.
class Calendar {
public:
    static SIZE Size();

    Date Cursor() const { return m_cursor; }
    void Open(Date chosen, Date today);

    /// Arrows step by days and weeks, Page Up and Page Down by months. False for other keys.
    bool OnKey(WPARAM key);
    void TurnPage(int months) { m_cursor = AddMonths(m_cursor, months); }

    /// Turns the page for a click on an arrow; answers the day for a click on that.
    std::optional<Date> Click(POINT point);

    /// True when that changes the picture.
    bool Hover(POINT point);

    void Paint(HDC dc) const;

    /// Behind month and year.
    std::optional<COLORREF> titleColour;

private:
    Date DateOfCell(int cell) const;
    void PaintHeading(HDC dc) const;
    void PaintDay(HDC dc, int cell) const;

    Date m_cursor;
    Date m_today;
    std::optional<int> m_hotCell;
};

} // namespace Platform
