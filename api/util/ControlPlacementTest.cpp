#include "api/util/ControlPlacement.h"

#include "testing/ErrorOf.h"

#include <gmock/gmock.h>

namespace {

using Link = ControlPlacement::Link;

TEST(ControlPlacement, ADescriptionIsReadWhole) {
    const auto placement = ControlPlacement::FromText(LR"(
        <control_pos default="True">
            <size min_width="40" max_width="200" height_in_rows="2"/>
            <position column_id="Колонка" row_id="B" order_in_row="C" draw_external_caption="true"/>
            <links><link type="top_of"/><link type="beside"/><link/><link type="left_of"/></links>
        </control_pos>)");

    EXPECT_EQ(placement.ToCode(), L"Колонка:B:C");
    EXPECT_EQ(std::tie(placement.minWidth, placement.maxWidth, placement.heightInRows), std::tuple(40, 200, 2));
    EXPECT_FALSE(placement.isDefault || placement.takeFullHeight);
    EXPECT_TRUE(placement.drawExternalCaption);
    EXPECT_THAT(placement.links, testing::ElementsAre(Link::TopOf, Link::LeftOf));
}

TEST(ControlPlacement, AFaultyDescriptionSaysWhatIsWrong) {
    const std::pair<const wchar_t*, std::string> cases[] = {
        {L"<control_pos", "неправильный синтаксис"},
        {L"<other/>", "не найден базовый элемент - control_pos"},
        {L"<control_pos/>", "не найдено описание размеров - size"},
        {L"<control_pos><size min_width='4 px'/></control_pos>",
         "bad lexical cast: source type value could not be interpreted as target"},
        {L"<control_pos><size/></control_pos>", "не найдено описание положения - position"},
        {L"<control_pos><size/><position column_id='A'/></control_pos>", "не найден атрибут - row_id"}};
    for (const auto& fault : cases)
        EXPECT_EQ(Testing::ErrorOf([&] { ControlPlacement::FromXml(fault.first); }),
                  "Ошибка при разборе XML позиции контрола: " + fault.second);
}

TEST(ControlPlacement, ACodeIsCutAtItsFirstColon) {
    const std::tuple<const wchar_t*, const wchar_t*, const wchar_t*> cases[] = {
        {L"A:B:C", L"A", L"B:C"}, {L"column", L"column", L""}, {L":row", L"", L"row"}, {L"", L"", L""}};
    for (const auto& [code, column, row] : cases) {
        const auto placement = ControlPlacement::FromText(code);
        EXPECT_EQ(placement.columnId, column);
        EXPECT_EQ(placement.rowId, row);
    }
}

} // namespace
