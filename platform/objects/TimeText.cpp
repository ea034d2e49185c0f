#include "platform/objects/TimeText.h"

#include "platform/objects/VariantTime.h"

#include <cwchar>

std::wstring Platform::DateTimeText(const SYSTEMTIME& time) {
    if (DATE date; !SystemTimeToVariantTime(&time, &date))
        return L"Invalid DateTime";

    wchar_t text[std::size(L"DD.MM.YYYY HH:MM:SS")];
    std::swprintf(text, std::size(text), L"%02d.%02d.%04d %d:%02d:%02d", time.wDay, time.wMonth, time.wYear, time.wHour,
                  time.wMinute, time.wSecond);
    return text;
}
