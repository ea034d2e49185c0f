#pragma once

#include "platform/objects/VariantTime.h"

#include <string>
#include <string_view>

namespace boost::gregorian {
class date;
}

/// "Пн" for 0 to "Вс" for 6; throws Tesvil::exception beyond.
const std::wstring& WeekdayShortName(unsigned index);

/// "5 января 2009", or "январь 2009". Empty for a value that is no date.
std::wstring FormatVariantDate(DATE date, bool monthOnly);

/// The same with a day of two digits: "05 января 2009".
std::wstring FormatDateRu(const boost::gregorian::date& date, bool monthOnly);

/// Reads "dd.mm.yyyy" from the year 2008 on. The outputs change only on success.
bool ParseDayMonthYear(std::wstring_view text, unsigned& month, unsigned& year);

/// "март 2010" for such a text, the text itself when it is no date, and the fallback unless useDate.
std::wstring MonthYearText(bool useDate, std::wstring_view text, std::wstring_view fallback);
