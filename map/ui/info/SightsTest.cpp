#include "map/ui/info/BuiltInControllers.h"
#include "map/ui/testing/MapInfoFixture.h"

using namespace VeskCore;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr const wchar_t* kWholeInfo = L"<sight_info><author>Зодчий</author><dates>1900</dates></sight_info>";
constexpr const wchar_t* kCutInfo = L"<sight_info><author>Зодчий</author><dates>19";

/// The town's map under sights that the town lacks. Their numbers are those of their objects.
class OddSights : public MapInfoFixture {
protected:
    enum Sight : std::uint32_t { Alone = 1, AloneDamaged, FreeDamaged, Listed, ListedDamaged };

    OddSights() {
        AddSight(Alone, L"Дом <1> & \"Ко\"", kWholeInfo, 1);
        AddSight(AloneDamaged, L"Флигель", kCutInfo, 2);
        AddSight(FreeDamaged, L"Обелиск", kCutInfo, 0);
        AddSight(Listed, L"Фреска", kWholeInfo, 3);
        AddSight(ListedDamaged, L"Витраж", kCutInfo, 3);
        OpenTownMapWith(m_tables);
    }

    Tab TabOf(Sight sight) const { return ActiveTab(OpenCallout("UMLRPOIS", sight)); }

private:
    void AddSight(Sight sight, const wchar_t* name, const wchar_t* info, std::uint32_t building) {
        const std::uint32_t object = sight;
        const std::uint32_t row = m_tables.table("sight").add_row(
            {{"name", name}, {"map_oid", object}, {"map_oid_bld", building}, {"info", info}});
        m_tables.index("map_to_sight").add(object, row);
        if (building != 0)
            m_tables.index("map_bld_to_sight").add(building, row);
    }

    VeskData::table_set_content m_tables;
};

TEST_F(OddSights, TheOnlySightOfABuildingShowsAtOnce) {
    const std::wstring html = HtmlOf(TabOf(Alone));
    EXPECT_THAT(html, HasSubstr(L"Дом &lt;1&gt; &amp; \"Ко\""));
    EXPECT_THAT(html, HasSubstr(L"Зодчий"));
    EXPECT_THAT(html, Not(HasSubstr(L"href")));
    EXPECT_THAT(html, Not(HasSubstr(L"$$")));
}

TEST_F(OddSights, DamagedXmlLeavesTheName) {
    const auto expectOnlyName = [](const Tab& tab, const wchar_t* name) {
        EXPECT_THAT(HtmlOf(tab), HasSubstr(name));
        EXPECT_THAT(HtmlOf(tab), Not(HasSubstr(L"Зодчий")));
        EXPECT_THAT(HtmlOf(tab), Not(HasSubstr(L"$$")));
    };
    expectOnlyName(TabOf(AloneDamaged), L"Флигель");
    expectOnlyName(TabOf(FreeDamaged), L"Обелиск");

    const Tab list = TabOf(ListedDamaged);
    Tell(Controller(kSightControllerTag), &IMapInfoController::OnTabAction, list, L"vesk_mic_expand:1");
    expectOnlyName(list, L"Витраж");

    Tell(Controller(kSightControllerTag), &IMapInfoController::OnTabAction, list, L"vesk_mic_expand:0");
    EXPECT_THAT(HtmlOf(list), HasSubstr(L"Зодчий"));
}

} // namespace
