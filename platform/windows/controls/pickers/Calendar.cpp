#include "platform/windows/controls/pickers/Calendar.h"

#include "platform/Rect.h"
#include "platform/windows/Input.h"
#include "platform/windows/controls/Look.h"

#include <string>
#include <utility>

namespace Platform {
namespace {

using std::chrono::days;
using std::chrono::sys_days;

constexpr int kWeek = 7;
constexpr int kWeeks = 6;
constexpr SIZE kCell{28, 24};
constexpr int kPadding = 4;

// The rows above the days
constexpr int kTitleRow = -2;
constexpr int kWeekdayRow = -1;

constexpr const wchar_t* kMonths[] = {L"Январь", L"Февраль", L"Март",     L"Апрель",  L"Май",    L"Июнь",
                                      L"Июль",   L"Август",  L"Сентябрь", L"Октябрь", L"Ноябрь", L"Декабрь"};
constexpr const wchar_t* kWeekdays[] = {L"Пн", L"Вт", L"Ср", L"Чт", L"Пт", L"Сб", L"Вс"};

RECT CellRect(int column, int row) {
    const POINT corner{kPadding + column * kCell.cx, kPadding + (row - kTitleRow) * kCell.cy};
    return {corner.x, corner.y, corner.x + kCell.cx, corner.y + kCell.cy};
}

bool IsInCell(POINT point, int column, int row) {
    const RECT rect = CellRect(column, row);
    return PtInRect(&rect, point);
}

std::optional<int> DayCellAt(POINT point) {
    for (int cell = 0; cell < kWeek * kWeeks; ++cell)
        if (IsInCell(point, cell % kWeek, cell / kWeek))
            return cell;
    return std::nullopt;
}

} // namespace

const wchar_t* ShortWeekday(int day) {
    return kWeekdays[day];
}

Date AddMonths(Date date, int months) {
    const Date moved = date + std::chrono::months(months);
    return moved.ok() ? moved : Date(moved.year() / moved.month() / std::chrono::last);
}

SIZE Calendar::Size() {
    const RECT last = CellRect(kWeek - 1, kWeeks - 1);
    return {last.right + kPadding, last.bottom + kPadding};
}

void Calendar::Open(Date chosen, Date today) {
    m_cursor = chosen;
    m_today = today;
    m_hotCell.reset();
}

bool Calendar::OnKey(WPARAM key) {
    const int step = key == VK_LEFT ? -1 : key == VK_RIGHT ? 1 : key == VK_UP ? -kWeek : key == VK_DOWN ? kWeek : 0;
    if (step)
        m_cursor = sys_days(m_cursor) + days(step);
    else if (key == VK_PRIOR || key == VK_NEXT)
        TurnPage(key == VK_NEXT ? 1 : -1);
    else
        return false;
    return true;
}

std::optional<Date> Calendar::Click(POINT point) {
    if (const std::optional<int> cell = DayCellAt(point))
        return DateOfCell(*cell);
    TurnPage(IsInCell(point, 0, kTitleRow) ? -1 : IsInCell(point, kWeek - 1, kTitleRow) ? 1 : 0);
    return std::nullopt;
}

bool Calendar::Hover(POINT point) {
    return std::exchange(m_hotCell, DayCellAt(point)) != DayCellAt(point);
}

void Calendar::Paint(HDC dc) const {
    FillSolidRect(dc, {0, 0, Size().cx, Size().cy}, GetControlColours().window);
    PaintHeading(dc);
    for (int cell = 0; cell < kWeek * kWeeks; ++cell)
        PaintDay(dc, cell);
}

Date Calendar::DateOfCell(int cell) const {
    const sys_days first = m_cursor.year() / m_cursor.month() / 1;
    return first - (std::chrono::weekday(first) - std::chrono::Monday) + days(cell);
}

void Calendar::PaintHeading(HDC dc) const {
    const ControlColours colours = GetControlColours();
    const RECT left = CellRect(0, kTitleRow);
    const RECT right = CellRect(kWeek - 1, kTitleRow);
    if (titleColour)
        FillRoundedRect(dc, {left.left, left.top, right.right, right.bottom}, kControlRadius, *titleColour);
    const COLORREF arrowColour = titleColour ? colours.window : colours.mutedText;
    PaintChevron(dc, CentreOf(left), Direction::Left, arrowColour);
    PaintChevron(dc, CentreOf(right), Direction::Right, arrowColour);

    const std::wstring month = kMonths[static_cast<unsigned>(m_cursor.month()) - 1];
    SelectObject(dc, BoldVariant(MessageFont()));
    PaintText(dc, month + L' ' + std::to_wstring(static_cast<int>(m_cursor.year())),
              {left.right, left.top, right.left, right.bottom}, kRowText | DT_CENTER,
              titleColour ? colours.window : colours.text);

    SelectObject(dc, MessageFont());
    for (int column = 0; column < kWeek; ++column)
        PaintText(dc, kWeekdays[column], CellRect(column, kWeekdayRow), kRowText | DT_CENTER, colours.mutedText);
}

void Calendar::PaintDay(HDC dc, int cell) const {
    const ControlColours colours = GetControlColours();
    const Date date = DateOfCell(cell);
    const RECT rect = Inset(CellRect(cell % kWeek, cell / kWeek), 1);
    if (date == m_cursor || cell == m_hotCell)
        FillRoundedRect(dc, rect, kControlRadius, date == m_cursor ? colours.accent : colours.hover);
    if (date == m_today)
        StrokeRoundedRect(dc, rect, kControlRadius, colours.accent);
    const COLORREF colour = date == m_cursor                   ? colours.window
                            : date.month() == m_cursor.month() ? colours.text
                                                               : colours.disabledText;
    PaintText(dc, std::to_wstring(static_cast<unsigned>(date.day())), rect, kRowText | DT_CENTER, colour);
}

} // namespace Platform
