#include "plugins/layers/document/Moments.h"

#include <cwchar>
#include <iterator>

namespace LumoLayer {

DATE Now() {
    SYSTEMTIME time;
    GetLocalTime(&time);
    DATE now = 0;
    SystemTimeToVariantTime(&time, &now);
    return now;
}

std::wstring DateTimeText(DATE time) {
    SYSTEMTIME parts{};
    VariantTimeToSystemTime(time, &parts);
    wchar_t text[std::size(L"DD.MM.YYYY HH:MM")];
    std::swprintf(text, std::size(text), L"%02u.%02u.%04u %02u:%02u", parts.wDay, parts.wMonth, parts.wYear,
                  parts.wHour, parts.wMinute);
    return text;
}

std::wstring DayText(DATE time) {
    SYSTEMTIME parts{};
    VariantTimeToSystemTime(time, &parts);
    wchar_t text[std::size(L"YYYYMMDD")];
    std::swprintf(text, std::size(text), L"%04u%02u%02u", parts.wYear, parts.wMonth, parts.wDay);
    return text;
}

} // namespace LumoLayer
