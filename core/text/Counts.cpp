#include "core/text/Counts.h"

#include <charconv>

namespace {

std::wstring_view PluralForm(long long count, std::wstring_view one, std::wstring_view few, std::wstring_view many) {
    const long long last = count % 10;
    if (count % 100 >= 11 && count % 100 <= 19)
        return many;
    if (last == 1)
        return one;
    return last >= 2 && last <= 4 ? few : many;
}

std::wstring Separator(bool html) {
    return html ? L"&nbsp;" : L" ";
}

/// With a point, whatever the locale.
std::wstring OneDecimal(float number) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, 1).ptr};
}

} // namespace

std::wstring PluralCountText(int count, std::wstring_view one, std::wstring_view few, std::wstring_view many,
                             bool html) {
    return (std::to_wstring(count) + Separator(html)).append(PluralForm(count, one, few, many));
}

std::wstring TransferCountText(int count, bool html) {
    return PluralCountText(count, L"пересадка", L"пересадки", L"пересадок", html);
}

std::wstring WalkCountText(int count, bool html) {
    return PluralCountText(count, L"переход", L"перехода", L"переходов", html);
}

std::wstring SecondCountText(int count, bool html) {
    return PluralCountText(count, L"секунду", L"секунды", L"секунд", html);
}

std::wstring PackageCountText(unsigned count) {
    return std::to_wstring(count).append(PluralForm(count, L" пакет", L" пакета", L" пакетов"));
}

std::wstring FloorRangeText(int lowest, int highest, bool html) {
    if (lowest >= highest)
        return PluralCountText(highest, L"этаж", L"этажа", L"этажей", html);
    return L"от" + Separator(html) + std::to_wstring(lowest) + L" до" + Separator(html) +
           PluralCountText(highest, L"этажа", L"этажей", L"этажей", html);
}

std::wstring SelectedWord(unsigned count) {
    return std::wstring(PluralForm(count, L"выбран", L"выбрано", L"выбрано"));
}

std::wstring FileSizeText(std::uint64_t bytes) {
    constexpr const wchar_t* kUnits[] = {L" Б", L" КБ", L" МБ", L" ГБ", L" ТБ"};
    double size = bytes;
    std::size_t unit = 0;
    for (; size >= 1000 && unit + 1 < std::size(kUnits); size /= 1024)
        ++unit;
    return (unit == 0 ? std::to_wstring(bytes) : OneDecimal(static_cast<float>(size))) + kUnits[unit];
}

std::wstring ColumnLabel(unsigned index) {
    constexpr unsigned kLetters = 26;
    const auto letter = [](unsigned number) { return std::wstring(1, static_cast<wchar_t>(L'A' + number)); };
    if (index < kLetters)
        return letter(index);
    return index < kLetters * kLetters ? letter(index / kLetters - 1) + letter(index % kLetters) : L"";
}
