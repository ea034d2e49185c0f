#include "core/text/Dates.h"

#include "core/Exceptions.h"
#include "core/text/Characters.h"

#include <algorithm>
#include <boost/date_time/gregorian/greg_date.hpp>

namespace {

struct MonthName {
    const wchar_t* nominative;
    const wchar_t* genitive;
};

constexpr MonthName kMonths[] = {
    {L"январь", L"января"},     {L"февраль", L"февраля"}, {L"март", L"марта"},    {L"апрель", L"апреля"},
    {L"май", L"мая"},           {L"июнь", L"июня"},       {L"июль", L"июля"},     {L"август", L"августа"},
    {L"сентябрь", L"сентября"}, {L"октябрь", L"октября"}, {L"ноябрь", L"ноября"}, {L"декабрь", L"декабря"},
};

constexpr unsigned kFirstYear = 2008;

std::wstring MonthAndYear(unsigned month, unsigned year) {
    return kMonths[month - 1].nominative + (L' ' + std::to_wstring(year));
}

std::wstring FullDate(const std::wstring& day, unsigned month, unsigned year) {
    return day + L' ' + kMonths[month - 1].genitive + L' ' + std::to_wstring(year);
}

/// 0 unless all are digits.
unsigned NumberOf(std::wstring_view digits) {
    return std::ranges::all_of(digits, IsDigit) ? static_cast<unsigned>(std::stoul(std::wstring(digits))) : 0;
}

} // namespace

const std::wstring& WeekdayShortName(unsigned index) {
    static const std::wstring names[] = {L"Пн", L"Вт", L"Ср", L"Чт", L"Пт", L"Сб", L"Вс"};
    if (index >= std::size(names))
        throw Tesvil::exception("Invalid day index");
    return names[index];
}

std::wstring FormatVariantDate(DATE date, bool monthOnly) {
    SYSTEMTIME time;
    if (!VariantTimeToSystemTime(date, &time))
        return {};
    return monthOnly ? MonthAndYear(time.wMonth, time.wYear)
                     : FullDate(std::to_wstring(time.wDay), time.wMonth, time.wYear);
}

std::wstring FormatDateRu(const boost::gregorian::date& date, bool monthOnly) {
    if (date.is_special())
        return {};
    const unsigned day = date.day();
    if (monthOnly)
        return MonthAndYear(date.month(), date.year());
    return FullDate((day < 10 ? L"0" : L"") + std::to_wstring(day), date.month(), date.year());
}

bool ParseDayMonthYear(std::wstring_view text, unsigned& month, unsigned& year) {
    if (text.size() != 10 || text[2] != L'.' || text[5] != L'.')
        return false;
    const unsigned readDay = NumberOf(text.substr(0, 2));
    const unsigned readMonth = NumberOf(text.substr(3, 2));
    const unsigned readYear = NumberOf(text.substr(6));
    if (readDay < 1 || readDay > 31 || readMonth < 1 || readMonth > std::size(kMonths) || readYear < kFirstYear)
        return false;
    month = readMonth;
    year = readYear;
    return true;
}

std::wstring MonthYearText(bool useDate, std::wstring_view text, std::wstring_view fallback) {
    if (!useDate)
        return std::wstring(fallback);
    unsigned month = 0, year = 0;
    return ParseDayMonthYear(text, month, year) ? MonthAndYear(month, year) : std::wstring(text);
}
