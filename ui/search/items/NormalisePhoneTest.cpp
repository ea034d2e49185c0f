#include "ui/search/items/NormalisePhone.h"

#include <gtest/gtest.h>

namespace {

TEST(NormalisePhone, TakesNumbersAsPeopleNoteThem) {
    const std::tuple<std::wstring, std::wstring, bool> cases[] = {
        {L"+7 (123) 753-91-92", L"71237539192", true},
        {L"8\u00A0(123)\u00A0753\u221291\u201192", L"81237539192", true},
        {L"+7 913 000-11-22", L"79130001122", true},
        {L"\u200B\u202A+7 913 000-11-22\u202C", L"79130001122", true},
        {L"123 753-91-92", L"1237539192", true},
        {L"(12345) 4-00-51", L"1234540051", true},
        {L"+7 (123) 753", L"(123)753", true},
        {L"+7 123 753", L"+7123753", true},
        {L"460.10.65", L"4601065", true},
        {L" Тел.: 460-10-65", L"4601065", true},
        {L"т. 1-23-45", L"12345", true},
        {L"12-34", L"1234", false},
        {L"телефоны 12345", L"ы12345", false},
        {L"(123 4567", L"(1234567", false},
        {L") 123 (45678", L")123(45678", false},
        {L"12345 (678)", L"(678)", false},
        {L"12345+", L"12345+", false},
        {L"дом 12345", L"дом12345", false},
    };
    for (const auto& [typed, normalised, isPhone] : cases) {
        EXPECT_EQ(NormalisePhone(typed), normalised);
        EXPECT_EQ(IsPhoneLike(typed), isPhone) << normalised;
    }
    EXPECT_TRUE(HasPhoneWord(L"\u200Eтел. 12345"));
}

} // namespace
