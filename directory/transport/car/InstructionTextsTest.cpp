#include "directory/transport/car/InstructionTexts.h"

#include "city/City.h"
#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "data/testing/TestCity.h"
#include "directory/transport/car/RouteItems.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using namespace VeskRouting;

namespace {

const RoadNameRef kNameless{};
const RoadNameRef kStreet{1, {}};
const RoadNameRef kBridge{0, {1}};

template <class Instruction, class... Arguments>
DirectionItemPtr Item(Arguments... arguments) {
    const DirectionItemPtr item = CreateDirectionItem();
    item->SetInstruction(std::make_shared<Instruction>(arguments...));
    return item;
}

class InstructionTexts : public testing::Test {
protected:
    City city{AnsiToWide(Testing::SampleTownPath().string())};
    BaseQueryCache& data = city.GetQueryCache();
};

TEST_F(InstructionTexts, DeclineTheStreetForEachKind) {
    struct Case {
        DirectionItemPtr item;
        std::wstring plain;
        std::wstring printed;
    };
    const Case cases[] = {
        {CreateDirectionItem(), L"", L""},
        {Item<EndCodeInstruction>(kStreet), L"", L""},
        {Item<BeginCodeInstruction>(kNameless, kEast), L"На восток", L"Двигайтесь на восток"},
        {Item<BeginCodeInstruction>(kStreet, kSouthWest), L"На юго-запад по Базарной улице",
         L"Двигайтесь на юго-запад по <b>Базарной улице</b>"},
        {Item<CrossCodeInstruction>(kBridge, kStraightOn, false), L"Прямо по Базарному мосту",
         L"Прямо по <b>Базарному мосту</b>"},
        {Item<CrossCodeInstruction>(kStreet, kTurnRight, false), L"Поворот направо на Базарную улицу",
         L"Поверните направо на <b>Базарную улицу</b>"},
        {Item<CrossCodeInstruction>(kNameless, kBearLeft, false), L"Плавный поворот налево", L"Возьмите левее"},
        {Item<CrossCodeInstruction>(kNameless, kSharpRight, true), L"Крутой поворот направо", L"Поверните направо"},
        {Item<CrossCodeInstruction>(kBridge, kUTurn, false), L"Разворот на Базарный мост",
         L"Развернитесь на <b>Базарный мост</b>"},
        {Item<CircleCodeInstruction>(kStreet, 3), L"Кольцевое движение, 3-й съезд, на Базарную улицу",
         L"Кольцевое движение, 3-й съезд, на <b>Базарную улицу</b>"},
        {Item<ForkCodeInstruction>(kStreet, 1), L"На развилке налево на Базарную улицу",
         L"На развилке налево на <b>Базарную улицу</b>"},
        {Item<StopOnCircleCodeInstruction>(kStreet, 0), L"Остановка после въезда на кольцо",
         L"Остановка после въезда на кольцо"},
        {Item<StopOnCircleCodeInstruction>(kStreet, 2), L"Кольцевое движение, остановка после 2-го съезда",
         L"Кольцевое движение, остановка после 2-го съезда"},
        {Item<FullCircleCodeInstruction>(kStreet), L"Разворот на кольце", L"Разворот на кольце"},
        {Item<StopUTurnCodeInstruction>(), L"Разворот", L"Разворот"},
        {Item<ManeuverCodeInstruction>(kStreet, L"Под знак <А&Б>"), L"Под знак <А&Б>", L"Под знак &lt;А&amp;Б&gt;"},
    };

    for (const auto& [item, plain, printed] : cases) {
        EXPECT_EQ(MakeInstructionText(data, *item), plain);
        EXPECT_EQ(MakeInstructionPrintText(data, *item, false), printed);
    }
    EXPECT_EQ(MakeInstructionPrintText(data, *cases[2].item, true), L"Продолжайте ехать на восток");
}

TEST_F(InstructionTexts, EscapeNamesAndRemarksOnlyInHtml) {
    const auto turn = std::make_shared<CrossCodeInstruction>(kStreet, kTurnLeft, false);
    turn->text = L"<20 т";
    const DirectionItemPtr item = CreateDirectionItem();
    item->SetInstruction(turn);
    item->SetText(L"проезд B&B");

    EXPECT_EQ(MakeInstructionText(data, *item), L"(<20 т) Поворот налево на проезд B&B");
    EXPECT_EQ(MakeInstructionScreenText(data, *item), L"(&lt;20 т) Поворот налево на проезд B&amp;B");
}

TEST_F(InstructionTexts, RefuseAnUnknownTurnOrBearing) {
    EXPECT_THROW(MakeInstructionText(data, *Item<CrossCodeInstruction>(kStreet, RouteTurnType{8}, false)),
                 Tesvil::exception);
    EXPECT_THROW(MakeInstructionText(data, *Item<BeginCodeInstruction>(kStreet, Compass{8})), Tesvil::exception);
}

TEST(UndeclinedNames, StandAsTheyAreWithAWordForAStreet) {
    VeskData::TestCity written;
    const std::uint32_t town = written.Table("city").add_row({});
    written.Table("street").add_row({{"city", town}, {"name", std::wstring(L"Ленина")}});
    written.Table("street").add_row({{"city", town}, {"name", std::wstring(L"улица Гладышева")}});
    written.Table("street").add_row({{"city", town}, {"name", std::wstring(L"Северный микрорайон")}});
    written.Table("road_name").add_row({{"name", std::wstring(L"М-8")}});
    City city(VeskData::ScratchDataFile(VeskData::encode_data_file(written.content)));
    BaseQueryCache& data = city.GetQueryCache();

    EXPECT_EQ(MakeInstructionText(data, *Item<CrossCodeInstruction>(kStreet, kTurnLeft, false)),
              L"Поворот налево на ул. Ленина");
    EXPECT_EQ(MakeInstructionText(data, *Item<CrossCodeInstruction>(RoadNameRef{2, {}}, kTurnLeft, false)),
              L"Поворот налево на улица Гладышева");
    EXPECT_EQ(MakeInstructionText(data, *Item<BeginCodeInstruction>(RoadNameRef{3, {}}, kNorth)),
              L"На север по Северный микрорайон");
    EXPECT_EQ(MakeInstructionText(data, *Item<BeginCodeInstruction>(kBridge, kNorth)), L"На север по М-8");
}

TEST(RouteDuration, GoesToTheLargerUnitOnlyBeyondIt) {
    const std::pair<unsigned, std::wstring> cases[] = {
        {59, L""}, {3600, L"60 мин"}, {3660, L"1 ч 1 мин"}, {7200, L"2 ч"}, {86400, L"24 ч"}, {90000, L"1 дн 60 мин"},
    };
    for (const auto& [seconds, text] : cases)
        EXPECT_EQ(FormatRouteDuration(seconds), text);
}

} // namespace
