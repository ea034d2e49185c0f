#include "feedback/drafts/Draft.h"

#include "city/City.h"
#include "core/text/Conversion.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using Feedback::Draft;

namespace {

struct DraftTest : testing::Test {
    City city{AnsiToWide(Testing::SampleTownPath().string())};
};

TEST_F(DraftTest, IsThereAgainUntilItEnds) {
    Draft draft(city, L"card 1");
    draft.Note(L"здесь", L"place");
    EXPECT_TRUE(draft.IsEmpty());
    EXPECT_TRUE(Draft(city, L"card 1").IsEmpty());
    draft.Keep(L"Не отвечает\x1F");
    draft.Keep(L"Иван", L"sender");
    draft.Keep(L"1", L"number");

    Draft again(city, L"CARD 1");
    EXPECT_EQ(again.Text(), L"Не отвечает\x1F");
    EXPECT_EQ(again.Text(L"sender"), L"Иван");
    EXPECT_EQ(again.Text(L"place"), L"здесь");
    EXPECT_TRUE(Draft(city, L"card 11").IsEmpty());

    again.End();
    again.Keep(L"Поздно");
    EXPECT_TRUE(again.IsEmpty());
    EXPECT_TRUE(Draft(city, L"card 1").IsEmpty());
}

TEST_F(DraftTest, OfOneSubjectThereMayBeSeveral) {
    const auto open = [&](const std::wstring& text) {
        return Draft(city, L"place", [&](const Draft& kept) { return kept.Text() == text; });
    };
    open(L"А").Keep(L"А");
    open(L"Б").Keep(L"Б");
    EXPECT_EQ(open(L"А").Text(), L"А");
    EXPECT_EQ(open(L"Б").Text(), L"Б");
    EXPECT_TRUE(open(L"В").IsEmpty());
    open(L"А").End();
    EXPECT_TRUE(open(L"А").IsEmpty());
    EXPECT_EQ(open(L"Б").Text(), L"Б");
}

TEST_F(DraftTest, TwoWindowsLoseNothingOfEachOther) {
    Draft(city, L"route 5").Keep(L"Ходит");
    Draft first(city, L"route 5"), second(city, L"route 5");
    first.Keep(L"Ходит реже");
    second.Keep(L"Ходит чаще");
    first.End();
    EXPECT_EQ(Draft(city, L"route 5").Text(), L"Ходит чаще");
}

} // namespace
