#include "directory/org/themes/StartThemes.h"

#include "core/registry/SettingsKeys.h"
#include "directory/org/testing/OrgFixture.h"

using namespace testing;

namespace {

constexpr const wchar_t* kValue = L"LastStartThematicSetId";

TEST(StartThemeSelectorTest, EachStartTakesTheThemeAfterTheLastStarts) {
    const auto settings = VeskCommon::OpenSettingsKeyWrite(L"Город");
    for (const auto& [stored, next] : {std::pair(1u, 2u), std::pair(3u, 1u), std::pair(UINT32_MAX, 1u)}) {
        settings->SetDword(kValue, stored);
        StartThemeSelector selector(L"Город", 3);
        EXPECT_EQ(selector.GetCurrent(), next);

        selector.StepDown();
        EXPECT_EQ(selector.GetCurrent(), next == 1 ? 3 : next - 1);
        EXPECT_EQ(settings->GetDword(kValue), next);
    }

    EXPECT_THAT(StartThemeSelector(L"Новый город", 3).GetCurrent(), AllOf(Ge(1u), Le(3u)));
    EXPECT_EQ(StartThemeSelector(L"Город", 0).GetCurrent(), 0u);
}

using StartPageTest = OrgFixture;

TEST_F(StartPageTest, PagingRoundComesBackToTheSameOrder) {
    const Rows first = Listed();
    ClickLink(L"vesk_header:prev_theme");
    EXPECT_NE(Listed(), first);

    ClickLink(L"vesk_header:prev_theme");
    ClickLink(L"vesk_header:prev_theme");
    EXPECT_EQ(Listed(), first);
    EXPECT_EQ(Follow(Cells().at(0), L"vesk_header:other"), S_FALSE);
}

TEST_F(StartPageTest, ACityWithoutThemesOpensWithTheBannersOfItsFirstPage) {
    std::string town = Testing::ReadBytes(Testing::SampleTownPath());
    const std::size_t table = town.find("start_org_group_rub");
    ASSERT_NE(table, town.npos);
    town[table + std::size("start_org_group_r")] = 'c';
    OpenCity(AnsiToWide(Testing::WriteScratchFile("plain.jqdat", town).string()));

    ASSERT_EQ(Cards().size(), 20u);
    EXPECT_EQ(Cells().size(), 21u) << "with the offer of feedback";
    for (const Card& card : Cards()) {
        const bool showsName = ContentOf(card).find(L"class=\"org-name\"") != std::wstring::npos;
        EXPECT_EQ(showsName, card->GetFound().record.banner == 0);
    }
}

} // namespace
