#include "ui/search/popup/TypedHouse.h"

#include "core/text/Utf8.h"

#include <gtest/gtest.h>

namespace {

TEST(TypedHouse, OnlyTheBuildingThatTheTextNamesIsMeant) {
    const struct {
        std::wstring_view text;
        std::wstring_view building;
        bool isMeant;
    } cases[] = {
        {L"Каретный проспект 10", L"10", true},    {L"Каретный проспект 10", L"102", false},
        {L"Каретный проспект 10", L"10а", false},  {L"Каретный проспект 10А", L"10а", true},
        {L"каретный, д. 10 а", L"10а", true},      {L"Каретный проспект 10а", L"10", false},
        {L"Каретный проспект 1", L"1/3", false},   {L"ул. 5-я Садовая 5", L"5", true},
        {L"Садовая 25к1", L"25/1", true},          {L"Садовая 25 корп. 1", L"25 к12", false},
        {L"Садовая 14, г. Ольховец", L"14", true}, {L"Садовая", L"5", false},
    };
    for (const auto& [text, building, isMeant] : cases)
        EXPECT_EQ(RateHouseNumber(text, building) > 0, isMeant) << WideToUtf8(text) << " | " << WideToUtf8(building);

    EXPECT_GT(RateHouseNumber(L"Садовая 1/3", L"1/3"), RateHouseNumber(L"Садовая 1/3", L"1-3"));
    EXPECT_GT(RateHouseNumber(L"Садовая 1-3", L"1-3"), RateHouseNumber(L"Садовая 1-3", L"1/3"));
    EXPECT_GT(RateHouseNumber(L"Садовая 1-3", L"1/3"), 0);
}

TEST(TypedHouse, TheNumberAtTheEndIsTheHouse) {
    const std::pair<std::wstring_view, std::wstring_view> cases[] = {
        {L"Каретный проспект 999", L"Каретный проспект"},
        {L"Каретный пр-т, д. 999 корп. 2 ", L"Каретный пр-т"},
        {L"улица 8 Марта 99а", L"улица 8 Марта"},
        {L"Садовая 2-я, д.99", L"Садовая 2-я"},
        {L"5-я Садовая", L""},
        {L"Садовая", L""},
        {L"999", L""},
    };
    for (const auto& [text, street] : cases)
        EXPECT_EQ(WithoutHouseNumber(text), street) << WideToUtf8(text);

    EXPECT_TRUE(HasNumberBeyond(L"5-я садовая 99", L"5-я Садовая улица"));
    EXPECT_FALSE(HasNumberBeyond(L"5 садовая", L"5-я Садовая улица"));
}

} // namespace
