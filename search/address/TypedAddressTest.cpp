#include "search/address/TypedAddress.h"
#include "core/text/Utf8.h"

#include <gtest/gtest.h>

namespace UniSearch::Address {
namespace {

std::string Narrow(const Word& word) {
    return WideToUtf8(std::wstring(word.begin(), word.end()));
}

/// "г ясный, литейная [5]"
std::string Written(const TypedAddress& address) {
    std::string text;
    for (std::size_t zone = 0; zone <= address.zones.size(); ++zone) {
        if (zone == address.zonesBeforeHouse && address.HasHouse()) {
            text += text.empty() ? "[" : " [";
            for (const HousePart& part : address.house.parts)
                text += (&part == &address.house.parts.front() ? "" : " ") + Narrow(part.text);
            text += ']';
        }
        if (zone == address.zones.size())
            break;
        text += zone == 0 ? "" : zone == address.zonesBeforeHouse ? "" : ",";
        for (const PlaceWord& word : address.zones[zone])
            text += (text.empty() ? "" : " ") + Narrow(word.text);
    }
    return text;
}

TEST(TypedAddress, GivesEachWordItsPart) {
    const std::pair<std::string, std::vector<std::string>> cases[] = {
        // Code, region, flat, office, entrance and floor are no place.
        {"630099, Н-ская обл., г. Ясный, ул. Литейная, д. 5, кв. 7", {"г ясный, ул литейная [5]"}},
        {"Россия, Республика Велья, Литейная 5, 3 этаж, офис 12а", {"литейная [5]"}},
        {"Литейная 5 п. 7 эт. 2", {"литейная [5]", "литейная [5 п] 7", "литейная [5 п 7]"}},
        // A number may be a flat, a letter a word of what follows.
        {"литейная 5-12", {"литейная [5] 12", "литейная [5 12]"}},
        {"литейная 14 г Ольхович", {"литейная [14] г ольхович", "литейная [14 г] ольхович"}},
        {"литейная 13а-7", {"литейная [13 а] 7", "литейная [13 а 7]"}},
        // Blocks belong to the house, wherever their commas are.
        {"литейная 65 к1", {"литейная [65 1]"}},
        {"литейная, д. 65, корп. 1, кв. 3", {"литейная [65 1]"}},
        // Ordinals belong to the street.
        {"5 2-я Садовая", {"[5] 2 садовая"}},
        {"2-ая садовая 5", {"2 садовая [5]"}},
        // Else any number may be the house.
        {"улица 8 марта 5", {"улица [8] марта 5", "улица 8 марта [5]"}},
        {"дом 20 по улице Садовой", {"[20] по улице садовой"}},
    };
    for (const auto& [text, expected] : cases) {
        std::vector<std::string> written;
        for (const TypedAddress& address : ReadAddress(Utf8ToWide(text)))
            if (address.HasHouse())
                written.push_back(Written(address));
        EXPECT_EQ(written, expected) << text;
    }
}

TEST(TypedAddress, AHouseNeedsAPlace) {
    for (const wchar_t* text : {L"", L" ,-", L"25", L"123 338-75-61", L"630099"})
        for (const TypedAddress& address : ReadAddress(text))
            EXPECT_FALSE(address.HasHouse()) << WideToUtf8(text);
}

} // namespace
} // namespace UniSearch::Address
