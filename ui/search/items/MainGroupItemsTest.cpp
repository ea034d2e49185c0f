#include "ui/search/items/MainGroupItems.h"

#include "api/util/ApiCall.h"
#include "api/util/values/CriteriaSet.h"

#include <gtest/gtest.h>

namespace {

TEST(MainGroupItems, TheKindOfAPlaceIsSaidOnce) {
    const std::tuple<const char*, std::wstring, std::wstring> cases[] = {
        {"street", L"Ленина", L"ул. Ленина"},
        {"street", L"Мостовая", L"ул. Мостовая"},
        {"street", L"Авиационная набережная", L"Авиационная набережная"},
        {"street", L"Бор, Пр-т Мира", L"Бор, Пр-т Мира"},
        {"district", L"Заозёрный", L"Заозёрный район"},
        {"district", L"Заречный район", L"Заречный район"},
        {"larial", L"А&Б", L"мкр. А&amp;Б"},
        {"larial", L"5-й мкр.", L"5-й мкр."},
    };
    for (const auto& [kind, name, text] : cases)
        EXPECT_EQ(FormatCriterionText(GetPlaceKind(kind), name), L"<criterion>" + text + L"</criterion>");
}

TEST(MainGroupItems, TheFirstRowOfAKindKeepsItsCriterion) {
    const wchar_t* name = SearchKeywords::searchkwd_district_id_;
    const auto criteria = VeskUtil::CreateCriteriaSet();
    EXPECT_FALSE(FillRowCriterion(nullptr, name, 1));
    EXPECT_FALSE(FillRowCriterion(criteria.Get(), name, 0));
    EXPECT_TRUE(FillRowCriterion(criteria.Get(), name, 2));
    EXPECT_FALSE(FillRowCriterion(criteria.Get(), name, 3));
    EXPECT_EQ(Ask(criteria, &VeskCore::ICriteriaSet::get_Criterion, name).lVal, 2);
}

} // namespace
