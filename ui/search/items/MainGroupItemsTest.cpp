#include "ui/search/items/MainGroupItems.h"

#include "api/util/ApiCall.h"
#include "api/util/values/CriteriaSet.h"

#include <gtest/gtest.h>

namespace {

TEST(MainGroupItems, TheKindOfAPlaceIsSaidOnce) {
    constexpr UINT kStreet = 553, kDistrict = 773, kMicrodistrict = 775;
    const std::tuple<UINT, std::wstring, std::wstring> cases[] = {
        {kStreet, L"Ленина", L"ул. Ленина"},
        {kStreet, L"Мостовая", L"ул. Мостовая"},
        {kStreet, L"Авиационная набережная", L"Авиационная набережная"},
        {kStreet, L"Бор, Пр-т Мира", L"Бор, Пр-т Мира"},
        {kDistrict, L"Заозёрный", L"Заозёрный район"},
        {kDistrict, L"Заречный район", L"Заречный район"},
        {kMicrodistrict, L"А&Б", L"мкр. А&amp;Б"},
        {kMicrodistrict, L"5-й мкр.", L"5-й мкр."},
    };
    for (const auto& [kind, name, text] : cases)
        EXPECT_EQ(FormatCriterionText(kind, name), L"<criterion>" + text + L"</criterion>");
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
