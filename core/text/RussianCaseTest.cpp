#include "core/text/RussianCase.h"

#include <gtest/gtest.h>

namespace {

template <class Compare>
void ExpectAscending(const std::vector<std::wstring>& texts, Compare compare) {
    for (std::size_t i = 0; i < texts.size(); ++i)
        for (std::size_t k = 0; k < texts.size(); ++k)
            EXPECT_EQ(compare(texts[i], ToUpperRu(texts[k])) <=> 0, i <=> k) << i << " " << k;
}

TEST(RussianCase, MapsOnlyRussianAndLatinLetters) {
    EXPECT_EQ(ToUpperRu(L"аяёaz`{їé1"), L"АЯЁAZ`{їé1");
    EXPECT_EQ(ToLowerRu(L"АЯЁAZ@[ЇÉ1"), L"аяёaz@[ЇÉ1");
}

TEST(RussianCase, OrdersSpaceRussianLatinDigitsAndTheRest) {
    const std::vector<std::wstring> texts = {L"",  L" ", L"а", L"е",  L"ель", L"ё", L"ж",
                                             L"я", L"a", L"z", L"10", L"9",   L"!", L"é"};
    ExpectAscending(texts, [](const auto& a, const auto& b) { return CompareNoCase(a, b); });
    ExpectAscending(texts, [](const auto& a, const auto& b) { return CompareNoCase(a.c_str(), b.c_str()); });
    EXPECT_EQ(CompareNoCase(L"a", nullptr), 0);
    EXPECT_EQ(CompareNoCaseN(L"мира", L"МИРУ", 3), 0);
    EXPECT_LT(CompareNoCaseN(L"ми", L"МИР", 3), 0);
}

TEST(RussianCase, NaturalOrderComparesNumbersByValue) {
    ExpectAscending({L"дом", L"дом а", L"дом 0", L"дом 9", L"дом 010", L"дом 10а", L"дом 10б", L"дом 10/2", L"дом 21",
                     L"дом 99999999999999999999998", L"дом 99999999999999999999999"},
                    [](const auto& a, const auto& b) { return CompareNatural(a, b); });
    EXPECT_EQ(CompareNatural(L"a007", L"A7"), 0);
}

TEST(RussianCase, FindsAndWrapsInAnyCase) {
    EXPECT_EQ(FindNoCase(L"Проспект Мира", L"МИРА"), 9);
    EXPECT_EQ(FindNoCase(L"ёлка Ёж", L"ёж"), 5);
    EXPECT_EQ(FindNoCase(L"ёж", L"еж"), -1);
    EXPECT_EQ(FindNoCase(L"мир", L"мира"), -1);
    EXPECT_EQ(FindNoCase(L"", L""), 0);
    std::wstring text = L"Bb и b.";
    WrapOccurrences(text, L"b", L"<b>", L"</b>");
    EXPECT_EQ(text, L"<b>B</b><b>b</b> и <b>b</b>.");
}

} // namespace
