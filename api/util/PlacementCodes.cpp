#include "api/util/PlacementCodes.h"

#include "api/util/ControlPlacement.h"

#include <algorithm>

namespace VeskUtil {

namespace {

/// 0 also when there is none.
std::size_t ColonPosition(std::wstring_view text) {
    const std::size_t colon = text.find(L':');
    return colon == text.npos ? 0 : colon;
}

/// What counts of the text after a colon: its next part, or more when a longer tail follows that part.
std::wstring_view ComparedText(std::wstring_view rest) {
    const std::size_t colon = ColonPosition(rest);
    return rest.substr(0, std::max(colon, rest.size() - colon));
}

} // namespace

std::wstring NumberedPlacementCode(unsigned number) {
    constexpr std::size_t kDigits = 10;
    const std::wstring digits = std::to_wstring(number);
    return std::wstring(L"0:").append(kDigits - digits.size(), L'0').append(digits);
}

std::wstring PlacementCodeGroup(std::wstring_view code) {
    if (IsXmlText(code))
        return PlacementCodeGroup(ControlPlacement::FromXml(code).ToCode());
    return std::wstring(code.substr(0, ColonPosition(code)));
}

bool PlacementCodeLess(std::wstring_view a, std::wstring_view b) {
    if (!a.data() || !b.data())
        return b.data() != nullptr;

    int order = a.substr(0, ColonPosition(a)).compare(b.substr(0, ColonPosition(b)));
    while (order == 0 && ColonPosition(a) != 0 && ColonPosition(b) != 0) {
        a.remove_prefix(ColonPosition(a) + 1);
        b.remove_prefix(ColonPosition(b) + 1);
        order = ComparedText(a).compare(ComparedText(b));
    }
    return order < 0;
}

bool ComparePlacementCodes(std::wstring_view a, std::wstring_view b) {
    std::wstring codeOfA, codeOfB;
    if (IsXmlText(a))
        a = codeOfA = ControlPlacement::FromXml(a).ToCode();
    if (IsXmlText(b))
        b = codeOfB = ControlPlacement::FromXml(b).ToCode();
    return PlacementCodeLess(a, b);
}

} // namespace VeskUtil
