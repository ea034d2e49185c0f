#include "platform/objects/ComError.h"
#include "platform/objects/Variant.h"

#include <charconv>
#include <cmath>
#include <cwchar>
#include <limits>

namespace {

double ParseNumber(std::wstring_view text) {
    std::string digits;
    for (const wchar_t unit : text)
        digits += unit < 0x80 ? static_cast<char>(unit) : '?';
    digits.erase(digits.find_last_not_of(" \t") + 1);
    digits.erase(0, digits.find_first_not_of(" \t"));
    if (digits.starts_with('+') && !digits.starts_with("+-"))
        digits.erase(0, 1);

    double number = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (error == std::errc::result_out_of_range)
        throw _com_error(DISP_E_OVERFLOW);
    if (error != std::errc() || *end != 0 || !std::isfinite(number))
        throw _com_error(DISP_E_TYPEMISMATCH);
    return number;
}

DATE ParseDate(const std::wstring& text) {
    SYSTEMTIME time{};
    int used = 0;
    std::swscanf(text.c_str(), L"%2hu.%2hu.%4hu%n %2hu:%2hu:%2hu%n", &time.wDay, &time.wMonth, &time.wYear, &used,
                 &time.wHour, &time.wMinute, &time.wSecond, &used);

    DATE date = 0;
    if (static_cast<std::size_t>(used) != text.size() || !SystemTimeToVariantTime(&time, &date))
        throw _com_error(DISP_E_TYPEMISMATCH);
    return date;
}

double NumberOf(const VARIANT& value) {
    switch (value.vt) {
    case VT_EMPTY: return 0;
    case VT_UI1: return value.bVal;
    case VT_I2:
    case VT_BOOL: return value.iVal;
    case VT_I4:
    case VT_INT: return value.lVal;
    case VT_UI4:
    case VT_UINT: return value.ulVal;
    case VT_R8:
    case VT_DATE: return value.dblVal;
    case VT_BSTR: return ParseNumber(BstrView(value.bstrVal));
    default: throw _com_error(DISP_E_TYPEMISMATCH);
    }
}

template <class Integer>
Integer IntegerOf(const VARIANT& value) {
    const double number = std::nearbyint(NumberOf(value));
    if (!(number >= std::numeric_limits<Integer>::min() && number <= std::numeric_limits<Integer>::max()))
        throw _com_error(DISP_E_OVERFLOW);
    return static_cast<Integer>(number);
}

bool TruthOf(const VARIANT& value) {
    if (value.vt == VT_BSTR && value.bstrVal) {
        if (wcscasecmp(value.bstrVal, L"true") == 0)
            return true;
        if (wcscasecmp(value.bstrVal, L"false") == 0)
            return false;
    }
    return NumberOf(value) != 0;
}

std::wstring DateText(DATE date) {
    SYSTEMTIME time{};
    if (!VariantTimeToSystemTime(date, &time))
        throw _com_error(DISP_E_OVERFLOW);

    const bool midnight = time.wHour == 0 && time.wMinute == 0 && time.wSecond == 0;
    wchar_t text[40];
    std::swprintf(text, std::size(text), midnight ? L"%02u.%02u.%04u" : L"%02u.%02u.%04u %u:%02u:%02u", time.wDay,
                  time.wMonth, time.wYear, time.wHour, time.wMinute, time.wSecond);
    return text;
}

std::wstring TextOf(const VARIANT& value) {
    if (value.vt == VT_EMPTY)
        return {};
    if (value.vt == VT_DATE)
        return DateText(value.date);

    constexpr int kDigits = 15;
    char text[32];
    char* const end = std::to_chars(text, std::end(text), NumberOf(value), std::chars_format::general, kDigits).ptr;
    return {text, end};
}

DATE DateOf(const VARIANT& value) {
    return value.vt == VT_BSTR ? ParseDate(std::wstring(BstrView(value.bstrVal))) : NumberOf(value);
}

Variant Convert(const VARIANT& value, VARTYPE type) {
    if (value.vt == type)
        return value;

    switch (type) {
    case VT_EMPTY: return {};
    case VT_UI1: return VARIANT{.vt = type, .bVal = IntegerOf<BYTE>(value)};
    case VT_I2: return IntegerOf<SHORT>(value);
    case VT_I4:
    case VT_INT: return VARIANT{.vt = type, .lVal = IntegerOf<LONG>(value)};
    case VT_UI4:
    case VT_UINT: return VARIANT{.vt = type, .ulVal = IntegerOf<ULONG>(value)};
    case VT_R8: return NumberOf(value);
    case VT_DATE: return VARIANT{.vt = type, .date = DateOf(value)};
    case VT_BOOL: return TruthOf(value);
    case VT_BSTR: return TextOf(value);
    }
    if (type == VT_UNKNOWN && value.vt == VT_DISPATCH)
        return value.punkVal;
    throw _com_error(DISP_E_TYPEMISMATCH);
}

} // namespace

HRESULT VariantChangeType(VARIANT* target, const VARIANT* source, WORD, VARTYPE type) {
    if (!target || !source)
        return E_INVALIDARG;
    try {
        const Variant converted = Convert(*source, type);
        return VariantCopy(target, &converted);
    } catch (const _com_error& error) {
        return error.Error();
    }
}
