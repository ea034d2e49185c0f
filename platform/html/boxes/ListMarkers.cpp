#include "platform/html/boxes/ListMarkers.h"

namespace Platform::Html {
namespace {

constexpr int kLastNumber = 9999;

std::wstring Letters(int number, wchar_t first) {
    constexpr int kAlphabet = 26;
    return number == 0 ? L"" : Letters((number - 1) / kAlphabet, first) + wchar_t(first + (number - 1) % kAlphabet);
}

std::wstring Roman(int number, bool inCapitals) {
    constexpr std::pair<int, std::wstring_view> kNumerals[] = {
        {1000, L"m"}, {900, L"cm"}, {500, L"d"}, {400, L"cd"}, {100, L"c"}, {90, L"xc"}, {50, L"l"},
        {40, L"xl"},  {10, L"x"},   {9, L"ix"},  {5, L"v"},    {4, L"iv"},  {1, L"i"}};
    std::wstring text;
    for (const auto& [value, numeral] : kNumerals) {
        for (; number >= value; number -= value)
            text += numeral;
    }
    for (wchar_t& letter : text)
        letter += inCapitals ? L'A' - L'a' : 0;
    return text;
}

} // namespace

std::wstring MarkerText(const Box& item) {
    const int start = item.parent ? NumberAttribute(*item.parent->node, "start", 1, 1, kLastNumber) : 1;
    const int number = std::min(start + item.node->Ordinal() - 1, kLastNumber);
    switch (item.style->text.listStyle) {
    case ListStyle::Disc: return L"•\u2003";
    case ListStyle::Circle: return L"◦\u2003";
    case ListStyle::Square: return L"▪\u2003";
    case ListStyle::Decimal: return std::to_wstring(number) + L". ";
    case ListStyle::LowerAlpha: return Letters(number, L'a') + L". ";
    case ListStyle::UpperAlpha: return Letters(number, L'A') + L". ";
    case ListStyle::LowerRoman: return Roman(number, false) + L". ";
    case ListStyle::UpperRoman: return Roman(number, true) + L". ";
    default: return {};
    }
}

} // namespace Platform::Html
