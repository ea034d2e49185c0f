#include "city/City.h"
#include "core/text/Conversion.h"
#include "data/testing/TestCity.h"
#include "testing/TestFiles.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/search/catalogue/PageHtmlBuilder.h"
#include "ui/search/catalogue/RubricatorModel.h"

#include <gmock/gmock.h>

namespace CoolRubricator {
namespace {

using namespace RubricatorModelStates;
using testing::ElementsAre;

std::vector<std::wstring> Names(const auto& rubrics) {
    std::vector<std::wstring> names;
    for (const auto& rubric : rubrics)
        names.push_back(rubric.name);
    return names;
}

class CatalogueTest : public testing::Test {
protected:
    const Columns<MainRubricInfo>& MainRubrics() const { return std::get<MainScreen>(model.GetState()).rubrics; }

    std::wstring Page() {
        const auto templates = HtmlUi::GetResourceArchive().GetAdapter(L"CoolRubricatorUI/", &city);
        return PageHtmlBuilder(*templates, model).Render(model.GetState());
    }

    City city{AnsiToWide(Testing::SampleTownPath().string())};
    RubricatorModel model{city};
};

TEST_F(CatalogueTest, MainRubricsGoRowAfterRowByPriorityThenByName) {
    const auto rows = MainRubrics().Pairs();
    ASSERT_EQ(rows.size(), 6u);
    EXPECT_EQ(rows[0].left.name, L"Досуг и питание");
    EXPECT_EQ(rows[0].right->name, L"Медицина и красота");
    EXPECT_EQ(rows[1].left.name, L"Строительство и ремонт");
    EXPECT_EQ(rows[1].right->name, L"Бытовые услуги");
    EXPECT_THAT(Names(rows[0].left.topSubRubrics), ElementsAre(L"Кафе", L"Бары", L"Кинотеатры"));
}

TEST_F(CatalogueTest, AMainRubricWithoutAPictureGetsADefaultOne) {
    EXPECT_EQ(model.GetImageName(1), L"rubric1.png");
    EXPECT_TRUE(model.Get(L"rubric1.png"));
    EXPECT_EQ(model.GetImageName(12), L"default/rub12.png");
    EXPECT_TRUE(HtmlUi::GetResourceArchive().GetAdapter(L"CoolRubricatorUI/")->Images()->Get(L"default/rub27.png"));
}

TEST_F(CatalogueTest, SubRubricsReadDownTheColumnsAndTheLeftOneIsTheLonger) {
    model.OpenRubricScreen(MainRubrics().left[0].id);
    const auto halves = std::get<RubricScreen>(model.GetState()).Halves();
    EXPECT_THAT(Names(halves.right),
                ElementsAre(L"Музеи", L"Ночные клубы", L"Пиццерии", L"Рестораны", L"Столовые", L"Театры"));
    EXPECT_EQ(halves.Pairs().back().left.name, L"Кофейни");
    EXPECT_FALSE(halves.Pairs().back().right);
}

TEST_F(CatalogueTest, ARefinedSearchKeepsTheScreenThatTheFirstOneLeft) {
    model.OpenRubricScreen(7);
    model.SearchRubrics(L"ка", 40);
    model.SearchRubrics(L"каф", 0);
    EXPECT_EQ(model.GetFoundScreen()->previous.scrollPosition, 40);
    EXPECT_TRUE(std::holds_alternative<RubricScreen>(model.GetFoundScreen()->previous.screen));
    EXPECT_FALSE(model.LeaveEmptySearch());

    model.SearchRubrics(L"абракадабра", 0);
    EXPECT_TRUE(model.LeaveEmptySearch());
    EXPECT_FALSE(model.GoMainScreen());
}

TEST_F(CatalogueTest, OnlyTheMarksAroundTheQueryAreMarkup) {
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"каф", L"><b>Каф</b>е</a>"},
        {L"отели", L">Гостиницы</a>"},
        {L"отели", L"<b>Отели</b>"},
        {L"пансионы", L"<b>Пансионы</b> &quot;B&amp;B&quot;</a>"},
        {L"b&b", L"Пансионы &quot;<b>B&amp;B</b>&quot;</a>"},
    };
    for (const auto& [query, html] : cases) {
        model.SearchRubrics(query, 0);
        EXPECT_NE(Page().find(html), std::wstring::npos) << WideToAnsi(query);
    }
}

TEST(CatalogueWithoutRubrics, IsEmptyAndFindsNothing) {
    VeskData::TestCity content;
    City city(VeskData::ScratchDataFile(VeskData::encode_data_file(content.content)));
    RubricatorModel model(city);
    EXPECT_TRUE(std::get<MainScreen>(model.GetState()).rubrics.Pairs().empty());
    model.SearchRubrics(L"кафе", 0);
    EXPECT_TRUE(model.GetFoundScreen()->rubrics.empty());
}

} // namespace
} // namespace CoolRubricator
