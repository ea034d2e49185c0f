#include "ui/search/items/NormalisePhone.h"

#include <gtest/gtest.h>

namespace {

TEST(NormalisePhone, KeepsWhatFollowsTheAreaCode) {
    const std::tuple<std::wstring, std::wstring, bool> cases[] = {
        {L"+7 (123) 753-91-92", L"7539192", true},
        {L"8\u00A0(123)\u00A0753\u221291\u201192", L"7539192", true},
        {L"+7 913 000-11-22", L"89130001122", true},
        {L"1-23-45", L"12345", true},
        {L"12-34", L"1234", false},
        {L"(123 4567", L"(1234567", false},
        {L") 123 (45678", L")123(45678", false},
        {L"12345 (678)", L"", false},
        {L"дом 12345", L"дом12345", false},
    };
    for (const auto& [typed, normalised, isPhone] : cases) {
        EXPECT_EQ(NormalisePhone(typed), normalised);
        EXPECT_EQ(IsPhoneLike(typed), isPhone) << normalised;
    }
}

} // namespace
