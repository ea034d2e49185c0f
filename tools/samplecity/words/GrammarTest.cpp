#include "tools/samplecity/words/Grammar.h"

#include <gtest/gtest.h>

namespace SampleCity {

TEST(GrammarTest, InflectsEachDeclension) {
    const std::tuple<const wchar_t*, Gender, Case, const wchar_t*> cases[] = {
        {L"Садовый", Gender::Feminine, Case::Accusative, L"Садовую"},
        {L"Лесной", Gender::Masculine, Case::Accusative, L"Лесной"},
        {L"Тихий", Gender::Masculine, Case::Dative, L"Тихому"},
        {L"Троицкий", Gender::Neuter, Case::Nominative, L"Троицкое"},
        {L"Рабочий", Gender::Feminine, Case::Nominative, L"Рабочая"},
        {L"Рабочий", Gender::Feminine, Case::Dative, L"Рабочей"},
        {L"Весенний", Gender::Feminine, Case::Accusative, L"Весеннюю"},
        {L"Большой", Gender::Neuter, Case::Nominative, L"Большое"},
    };
    for (const auto& [adjective, gender, grammaticalCase, expected] : cases)
        EXPECT_EQ(Inflect(adjective, gender, grammaticalCase), expected);
}

TEST(GrammarTest, Transliterates) {
    EXPECT_EQ(Transliterated(L"Ёжик-2, Подъезд Яузы"), L"ezhik2podezdyauzy");
}

} // namespace SampleCity
