#include "api/util/values/CriteriaSet.h"
#include "app/view/actions/ViewMarks.h"
#include "core/text/FilledText.h"
#include "map/ui/info/BuiltInControllers.h"
#include "map/ui/info/MapInfoControllerBase.h"
#include "map/ui/info/SightInfoPage.h"
#include "map/ui/testing/MapInfoFixture.h"
#include "map/ui/testing/TestCustomizer.h"
#include "map/ui/testing/TownDump.h"

using namespace VeskCore;
using Testing::DumpedIndex;
using Testing::DumpedTable;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr const wchar_t* kEndOfTitleRow = L"</td></tr></tbody></table>";

/// Describes every object by the same lines.
class LinesController final : public MapInfoControllerBase {
public:
    LinesController(BaseViewThreadContext& context, std::vector<std::wstring> lines)
        : MapInfoControllerBase(context, L"Test.Lines", L"Строки"), m_lines(std::move(lines)) {}

private:
    bool Accepts(IFeature&, IDataRow&) override { return true; }

    std::wstring MakeContent(ICalloutTab&, IFeature&, MapInfoContentWriter& writer) override {
        for (const std::wstring& line : m_lines)
            writer.AppendItem(line);
        return writer.GetText();
    }

    std::vector<std::wstring> m_lines;
};

class MapInfo : public MapInfoFixture {
protected:
    /// The first line of the tab "Информация".
    std::wstring TitleRowOf(std::string_view layerTag, std::uint32_t mapObject) const {
        const std::wstring html = HtmlOf(ActiveTab(OpenCallout(layerTag, mapObject)));
        const std::size_t start = html.rfind(L"<td>", html.find(kEndOfTitleRow)) + 4;
        return FillText(html.substr(start, html.find(L"</td>", start) - start), {{L"\u00A0", L"&nbsp;"}});
    }

    static HRESULT Act(const ComPtr<IMapInfoController>& controller, const Tab& tab, const wchar_t* action) {
        return controller->OnTabAction(tab.Get(), Bstr(action).Get());
    }
};

TEST_F(MapInfo, EachKindOfObjectTellsItsLine) {
    const struct {
        const char* layer;
        std::uint32_t object;
        const wchar_t* line;
    } cases[] = {
        {"UMLRADM0", 2, L"<b>Район:</b>&nbsp;Заречный район"},
        {"UMLRADM0", 1, L"<b>Район:</b>&nbsp;Заозёрный, Заозёрный"},
        {"UMLRULIC", 1, L"<b>Улица:</b>&nbsp;Базарная улица"},
        {"UMLROSTP", 1, L"<b>Остановка:</b>&nbsp;Базарная улица"},
        {"UMLRJDST", 1, L"<b>Станция:</b>&nbsp;Берёзовая"},
        {"UMLRCITY", 2, L"<b>Посёлок:</b>&nbsp;Заозёрный"},
        {"UMLRPLCS", 7, L"<b>Кленовый парк</b>"},
        {"UMLRHOUS", kHouseWithSights, L"<b>Усадьба доктора Муравьёва</b>"},
        {"UMLRPOIS", 5, L"<b>Памятник Журавлёву</b>"},
    };
    for (const auto& [layer, object, line] : cases)
        EXPECT_EQ(TitleRowOf(layer, object), line) << layer;

    EXPECT_FALSE(OpenCallout("UMLRLREG", 1)) << "nobody describes a microdistrict";
}

TEST_F(MapInfo, AHouseWithoutANumberIsCalledAsItsStreet) {
    OpenTownMapWith(Testing::HouseWithoutANumber(kCornerHouse));
    EXPECT_EQ(Ask(OpenCallout("UMLRHOUS", kCornerHouse), &ICallout::get_Title), L"Тихая улица");
}

TEST_F(MapInfo, AHouseTellsItsFacts) {
    constexpr std::uint32_t kStep = 37;
    const auto buildings = DumpedTable("building"), purposes = DumpedTable("bld_purpose");
    const auto addresses = DumpedTable("address_elem"), streets = DumpedTable("street");
    const auto rowsOfHouses = DumpedIndex("map_to_building"), addressesOfHouses = DumpedIndex("map_to_addrelem");
    const Tab tab = ActiveTab(OpenCallout("UMLRHOUS", kCornerHouse));

    int withoutAddress = 0;
    for (std::uint32_t house = 1; rowsOfHouses.lists().contains(house); house += kStep) {
        Tell(Controller(kDefaultControllerTag), &IMapInfoController::Fill, Feature("UMLRHOUS", house), tab);
        const std::wstring html = FillText(HtmlOf(tab), {{L"\u00A0", L" "}, {L"&nbsp;", L" "}});
        const std::uint32_t row = rowsOfHouses.lists().at(house).front();
        EXPECT_THAT(html, HasSubstr(purposes.text(buildings.number(row, "purpose"), "name"))) << house;

        const auto own = addressesOfHouses.lists().find(house);
        if (own == addressesOfHouses.lists().end()) {
            ++withoutAddress;
            EXPECT_THAT(html, Not(HasSubstr(L"<span"))) << "a post index without an address, of " << house;
            continue;
        }
        EXPECT_THAT(html, HasSubstr(buildings.text(row, "post_index") + L", ")) << house;
        for (const std::uint32_t address : own->second)
            EXPECT_THAT(html, HasSubstr(streets.text(addresses.number(address, "street"), "name") + L", " +
                                        addresses.text(address, "building") + L"<"));
    }
    EXPECT_GT(withoutAddress, 0);
}

TEST_F(MapInfo, TheTabHasWhatThereIsOfDescriptionAndLinks) {
    const auto house = Feature("UMLRHOUS", kCornerHouse);
    const Tab tab = Ask(OpenCallout("UMLRHOUS", kCornerHouse), &ICallout::AddTab, L"");
    const auto described = MakeObject<LinesController>(*context, std::vector<std::wstring>{L"a", L"b", L"c"});
    const auto silent = MakeObject<LinesController>(*context, std::vector<std::wstring>{});

    EXPECT_EQ(described->Fill(house.Get(), tab.Get()), S_OK);
    const std::wstring description = HtmlOf(tab);
    EXPECT_THAT(description, HasSubstr(L"<td>a</td><td vesk_purpose=\"display-only\""));
    EXPECT_THAT(description, testing::EndsWith(kEndOfTitleRow + std::wstring(L"b<br>c")));
    EXPECT_EQ(silent->Fill(house.Get(), tab.Get()), E_FAIL);
    EXPECT_EQ(HtmlOf(tab), description);

    silent->RegisterBuiltInCustomizer(TestCustomizer::WithLink(L"0100", L"go"));
    EXPECT_EQ(silent->Fill(house.Get(), tab.Get()), S_OK);
    EXPECT_THAT(HtmlOf(tab), testing::StartsWith(L"<div vesk_purpose=\"display-only\"><hr "));
    EXPECT_THAT(HtmlOf(tab), HasSubstr(L"href=\"go\""));
}

TEST_F(MapInfo, AnActionGoesDownTheCustomizersUntilOneTakesIt) {
    const Callout callout = OpenCallout("UMLRHOUS", kCornerHouse);
    const auto controller = MakeObject<LinesController>(*context, std::vector<std::wstring>{});
    std::wstring heard;
    const auto listener = [&](wchar_t name) {
        const auto customizer = MakeObject<TestCustomizer>(L"");
        customizer->onAction = [&heard, name](const std::wstring& action) {
            heard += name;
            if (name == L'P')
                throw std::runtime_error("broken plug-in");
            return action.front() == name;
        };
        return customizer;
    };
    const auto whoHears = [&](const wchar_t* action) {
        EXPECT_EQ(Act(controller, ActiveTab(callout), action), S_OK);
        return std::exchange(heard, {});
    };

    const auto a = listener(L'A'), b = listener(L'B'), p = listener(L'P'), q = listener(L'Q');
    controller->RegisterBuiltInCustomizer(a);
    EXPECT_EQ(controller->RegisterCustomizer(p.Get()), S_OK);
    EXPECT_EQ(controller->RegisterCustomizer(q.Get()), S_OK);
    controller->RegisterBuiltInCustomizer(b);
    EXPECT_EQ(controller->RegisterCustomizer(p.Get()), E_FAIL);
    EXPECT_EQ(controller->RegisterCustomizer(VeskUtil::CreateCriteriaSet().Get()), S_FALSE);

    EXPECT_EQ(whoHears(L"nobody's"), L"ABQP");
    EXPECT_EQ(whoHears(L"B"), L"AB");
    EXPECT_EQ(ViewMarks(*context).GetActionCallout(), callout);

    EXPECT_EQ(controller->UnregisterCustomizer(a.Get()), S_OK);
    controller->RegisterBuiltInCustomizer(a);
    EXPECT_EQ(whoHears(L"nobody's"), L"BAPQ");
}

TEST_F(MapInfo, SightsOfABuildingExpandInPlace) {
    const Callout callout = OpenCallout("UMLRPOIS", 6);
    const Tab tab = ActiveTab(callout);
    const auto sights = Controller(kSightControllerTag);
    EXPECT_EQ(Ask(tab, &ICalloutTab::get_Title), L"Памятники");
    EXPECT_THAT(HtmlOf(tab), HasSubstr(L"Табличка \"Чай &amp; кофе\" &lt;1913&gt;"));
    EXPECT_THAT(HtmlOf(tab), Not(HasSubstr(L"Елагин")));

    EXPECT_EQ(Act(sights, tab, L"vesk_mic_expand:2"), S_OK);
    const std::wstring expanded = HtmlOf(tab);
    EXPECT_THAT(expanded, HasSubstr(L"Архитектор Елагин"));
    EXPECT_THAT(expanded, Not(HasSubstr(L"$$")));

    EXPECT_EQ(Act(sights, tab, L"vesk_mic_expand:3"), S_OK);
    EXPECT_EQ(Act(sights, tab, L"vesk_mic_collapse:two"), E_FAIL);
    EXPECT_EQ(HtmlOf(tab), expanded);

    EXPECT_EQ(Act(sights, tab, L"vesk_mic_collapse:2"), S_OK);
    EXPECT_THAT(HtmlOf(tab), Not(HasSubstr(L"Елагин")));
}

TEST_F(MapInfo, ASightsXmlGivesThePartsThatItHas) {
    const SightInfoPage page(context->GetCity(),
                             L"<sight_info><dates>1900</dates><author/>"
                             L"<description>a&lt;br&gt;b&amp;lt;br&amp;gt;c</description></sight_info>");
    EXPECT_EQ(page.description, L"a\nb<br>c");
    EXPECT_THAT(page.simpleHtml, HasSubstr(L"1900"));
    EXPECT_THAT(page.simpleHtml, Not(HasSubstr(L"Автор")));
    EXPECT_THAT(page.simpleHtml, Not(HasSubstr(L"$$")));

    for (const wchar_t* damaged : {L"", L"<sight_info><dates>1900</dates>", L"<info><dates>1900</dates></info>"}) {
        const SightInfoPage empty(context->GetCity(), damaged);
        EXPECT_EQ(empty.simpleHtml + empty.dates, L"");
        EXPECT_THAT(empty.Render(L"single_sight/"), HasSubstr(L"$$NAME$$"));
    }
}

TEST_F(MapInfo, AControllerThatOutlivesItsViewFails) {
    const auto controller = Controller(kDefaultControllerTag);
    const auto house = Feature("UMLRHOUS", kCornerHouse);
    const Tab tab = ActiveTab(OpenCallout("UMLRHOUS", kCornerHouse));
    context.reset();

    EXPECT_EQ(controller->Fill(house.Get(), tab.Get()), E_FAIL);
    EXPECT_EQ(Act(controller, tab, L"show_org_in_dir:1"), E_FAIL);
}

} // namespace
