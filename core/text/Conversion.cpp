#include "core/text/Conversion.h"

#include "platform/text/CodePages.h"

std::wstring AnsiToWide(const char* text) {
    return AnsiToWide(std::string_view(text ? text : ""));
}

std::wstring AnsiToWide(std::string_view text) {
    return Platform::FromUtf8(text);
}

std::string WideToAnsi(const wchar_t* text) {
    return WideToAnsi(std::wstring_view(text ? text : L""));
}

std::string WideToAnsi(std::wstring_view text) {
    return Platform::ToUtf8(text);
}

std::wstring Cp1251ToWide(std::string_view text) {
    return Platform::FromCp1251(text);
}

std::string WideToCp1251(std::wstring_view text) {
    return Platform::ToCp1251(text);
}

std::wstring DecodeUtf8Text(std::string_view bytes) {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    if (bytes.size() > kByteOrderMark.size() && bytes.starts_with(kByteOrderMark))
        bytes.remove_prefix(kByteOrderMark.size());
    return Platform::FromUtf8(bytes);
}

std::wstring IntToWString(int number) {
    return std::to_wstring(number);
}
