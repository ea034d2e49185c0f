#include "api/idl/PrintHidden.h"
#include "api/map/CalloutInternal.h"
#include "api/map/MapCOMObject.h"
#include "city/City.h"
#include "directory/testing/DirectoryFixture.h"
#include "directory/transport/car/CarRouteCellsMaker.h"
#include "directory/transport/car/CarRouteInfoCardsController.h"
#include "directory/transport/car/CarRouteSearch_CurrentState.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "map/view/ViewGeometry.h"
#include "platform/html/HtmlCheck.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/display/Display.h"
#include "routing/car/CarRoutingEngine.h"

#include <sstream>

using namespace VeskCore;
using namespace VeskRouting;
using testing::HasSubstr;
using testing::Not;
using Customization = VeskHidden::IDirectoryPrintCustomizationViewCellController;
using Expandable = IDirectoryExpandableViewCellController;
using Printable = IDirectoryPrintableViewCellController;

namespace {

constexpr tagGeoPoint kPlace{510813, 525412};
constexpr int kFirstStopCell = 3; ///< after the header, the advert and the totals

class Feedback final : public Object<VeskHidden::IPrintElementFeedback> {
public:
    HRESULT Update() override { return ++changes, S_OK; }
    int changes = 0;
};

/// Cards and callouts of a route that the test puts together.
class CarRouteCells : public DirectoryFixture {
protected:
    CarRouteCells() {
        context->GetRouteSearchState().GetStopList().ResetToCarType();
        context->GetCity().GetCarRouter()->SetRoute(route);
        storage->SetCarRoute(route);
    }
    ~CarRouteCells() override { directory->Close(); }

    void AddStop(const std::wstring& name) {
        const LinkedPointPtr point = CreateLinkedPoint(1, kPlace, kPlace, 0, 0, 0, kNoTag);
        point->SetName(name);
        const DirectionItemPtr item = CreateDirectionItem();
        item->AddRouteItem(CreateRouteStop(point));
        route->AddItem(item);
    }

    /// Each is 250 m long.
    void AddTurns(int count, RouteTurnType turn) {
        for (int number = 0; number < count; ++number) {
            const jqMap::GeoComplex line(jqMap::kPartPolyline, {kPlace, {kPlace.x + 20000, kPlace.y + 15000}});
            const DirectionItemPtr item = CreateDirectionItem();
            item->AddRouteItem(CreateSegment(1, 0, &line, {25000, secondsOfTurn}, kForward, 0, 1, 0, 1));
            item->SetInstruction(std::make_shared<CrossCodeInstruction>(RoadNameRef{}, turn, false));
            route->AddItem(item);
        }
    }

    /// From "A&B" to "Финиш", through as many stops as asked; each leg has two turns.
    CellControllers MakeCells(int stopsBetween) {
        AddStop(L"A&B");
        AddTurns(2, kTurnLeft);
        for (int number = 1; number <= stopsBetween; ++number) {
            AddStop(L"Пункт " + std::to_wstring(number));
            AddTurns(2, kTurnRight);
        }
        AddStop(L"Финиш");

        CellControllers cells;
        EXPECT_TRUE(DirectoryTransport::CarRouteCellsMaker(*directory.Get(), cells, storage).MakeCells());
        return cells;
    }

    static std::wstring PrintOf(const ComPtr<IDirectoryViewCellController>& cell) {
        return Ask(cell.As<Printable>(), &Printable::MakePrintContent);
    }

    static HRESULT Follow(const ComPtr<IDirectoryViewCellController>& cell, const std::wstring& link) {
        return cell.As<IDirectoryHTMLViewCellController>()->OnLink(Bstr(link).Get());
    }

    /// Null when none is open.
    ComPtr<ICallout> CalloutOf(int part) const {
        ComPtr<IGraphicBase> graphic;
        QueryAs<IMapGraphics>(&context->GetMapView().GetMapCOMObject())
            ->get_GraphicByTag(Bstr(L"direction_part_card:" + std::to_wstring(part)).Get(), graphic.Receive());
        return graphic.As<ICallout>();
    }

    std::string CalloutHtml(int part) const {
        return WideToAnsi(
            Ask(CalloutOf(part), &ICallout::get_ActiveTab).As<Private::ICalloutTabInternal>()->GetBodyHtml());
    }

    ComPtr<DirectoryTransport> directory = MakeObject<DirectoryTransport>(*context);
    RouteStorage storage = CreateCustomDataStorage();
    DirectionsPtr route = CreateDrivingDirection({});
    std::uint32_t secondsOfTurn = 60;
};

TEST_F(CarRouteCells, ARouteOfOnePointHasNone) {
    AddStop(L"Старт");
    CellControllers cells;
    EXPECT_FALSE(DirectoryTransport::CarRouteCellsMaker(*directory.Get(), cells, storage).MakeCells());
    EXPECT_TRUE(cells.empty());
}

TEST_F(CarRouteCells, ASingleLegCannotBeFolded) {
    const CellControllers cells = MakeCells(0);
    ASSERT_EQ(cells.size(), 7u);
    const auto start = cells[kFirstStopCell];

    EXPECT_FALSE(start.As<Expandable>());
    start.As<IDirectoryHTMLViewCellController>()->OnClick(nullptr);
    EXPECT_THAT(WideToAnsi(ContentOf(start)), testing::AllOf(HasSubstr("A&amp;B"), HasSubstr("Поворот налево")));
    EXPECT_THAT(WideToAnsi(ContentOf(cells[2])), testing::ContainsRegex("Расстояние .*0.50 км.* - примерно .*2 мин"));

    for (const auto& cell : cells)
        EXPECT_THAT(FindDroppedStyles(WideToAnsi(ContentOf(cell))), testing::IsEmpty());
    EXPECT_THAT(FindDroppedStyles(WideToAnsi(PrintOf(cells[0]) + PrintOf(start))), testing::IsEmpty());
}

TEST_F(CarRouteCells, ThePrintedHeadNamesNoTimeBelowAMinute) {
    secondsOfTurn = 29;
    EXPECT_THAT(WideToAnsi(PrintOf(MakeCells(0)[0])), testing::AllOf(HasSubstr("0.50 км"), Not(HasSubstr("время"))));
}

TEST_F(CarRouteCells, TellForWhichMomentTheRouteWasReckonedUnlessForNow) {
    RouteStopList& stops = context->GetRouteSearchState().GetStopList();
    for (const auto& [moment, text] :
         {std::pair(0.0, ""), {40925.3125, "По состоянию дорог на 17 января 2012, 7:30"}}) {
        stops.SetRoadStateTime(moment);
        const CellControllers cells = MakeCells(0);
        for (const std::wstring& html : {ContentOf(cells[2]), PrintOf(cells[0])}) {
            EXPECT_THAT(WideToAnsi(html), HasSubstr(text));
            EXPECT_EQ(html.find(L"По состоянию") == std::wstring::npos, moment == 0);
        }
    }
}

TEST_F(CarRouteCells, LegsFoldAndTheStartPrintsThemAll) {
    const CellControllers cells = MakeCells(2);
    const auto start = cells[kFirstStopCell];
    const auto second = cells[kFirstStopCell + 1];

    EXPECT_EQ(second.As<Expandable>()->Collapse(), S_OK);
    EXPECT_THAT(WideToAnsi(ContentOf(second)), testing::AllOf(HasSubstr("small_bubbleB"), Not(HasSubstr("Поворот"))));
    EXPECT_EQ(cells[kFirstStopCell + 3].As<Expandable>()->Expand(), S_FALSE);

    EXPECT_FALSE(second.As<Printable>() || second.As<Customization>());
    EXPECT_THAT(WideToAnsi(PrintOf(start)), testing::ContainsRegex("Пункт 1.*route_print_r.*Поверните направо.*Финиш"));
    EXPECT_THAT(WideToAnsi(PrintOf(cells[0])),
                testing::ContainsRegex("Маршрут проезда на легковом автомобиле от <[^>]*>A&amp;B</span> через "
                                       "<[^>]*>Пункт 1</span>, <[^>]*>Пункт 2</span> до <[^>]*>Финиш.*1.50 км.*6 мин"));
}

TEST_F(CarRouteCells, ThePreviewsCommandTakesTheSmallMapsAway) {
    const auto start = MakeCells(0)[kFirstStopCell];
    EXPECT_THAT(WideToAnsi(PrintOf(start)),
                HasSubstr(R"(vesk-geo-x="510813" vesk-geo-y="525412" vesk-geo-scale="15000")"));

    const auto feedback = MakeObject<Feedback>();
    Tell(start.As<Customization>(), &Customization::SetPrintFeedback, feedback);
    Tell(Ask(start.As<Customization>(), &Customization::GetCommand, 0).As<ICommandAction>(),
         &ICommandAction::OnCommand);

    EXPECT_EQ(feedback->changes, 1);
    EXPECT_THAT(WideToAnsi(PrintOf(start)), Not(HasSubstr("vesk-map-view")));
}

TEST_F(CarRouteCells, PlainTextStandsInColumns) {
    AddStop(L"A&B");
    AddTurns(9, kUTurn);
    AddTurns(1, kTurnLeft);
    AddStop(L"Финиш");

    std::wostringstream text;
    CarRouteState(*directory.Get(), storage)
        .WriteRouteDescription(CellAdditionalContentTypeClipboardRawText, text, true);
    EXPECT_THAT(WideToAnsi(text.str()),
                testing::AllOf(testing::StartsWith("A&B\r\nРасстояние: 2.50 км Время в пути: 10 мин\r\n"
                                                   " 1. Разворот       0.25 км\r\n"),
                               testing::EndsWith("\r\n10. Поворот налево 0.25 км\r\nФиниш\r\n")));
}

TEST_F(CarRouteCells, TheClipboardsHtmlNeedsNoLinksOrPictures) {
    const auto start = MakeCells(0).at(kFirstStopCell).As<IDirectoryClipboardViewCellController>();
    const std::wstring html = Ask(start, &IDirectoryClipboardViewCellController::MakeClipboardContentHTML);
    EXPECT_THAT(WideToAnsi(html),
                testing::AllOf(HasSubstr(">A&amp;B<"),
                               HasSubstr("Расстояние: <b>0.50 км</b> Время в пути: <b>2 мин</b>"),
                               HasSubstr(">Поворот налево<"), Not(HasSubstr("href")), Not(HasSubstr("vesk:"))));
}

TEST_F(CarRouteCells, OddLinksChangeNothing) {
    const CellControllers cells = MakeCells(0);
    const std::pair<std::wstring, HRESULT> cases[] = {
        {L"vesk_show_geo:510813", S_FALSE},         {L"vesk_show_geo:510813;525412", S_FALSE},
        {L"vesk_show_dir_part_infocard:4", S_OK},   {L"vesk_show_dir_part_infocard:-1:arrow_left_", S_OK},
        {L"vesk_show_dir_part_infocard:x", E_FAIL},
    };

    const int graphics = context->GetMapView().GetView().GetGraphicCount();
    for (const auto& [link, result] : cases)
        EXPECT_EQ(Follow(cells.back(), link), result) << WideToAnsi(link);
    EXPECT_EQ(context->GetMapView().GetView().GetGraphicCount(), graphics);
}

TEST_F(CarRouteCells, OneCalloutMarksItsPartUnlessOthersArePinned) {
    const auto start = MakeCells(0)[kFirstStopCell];
    const auto show = [&](int part) { ASSERT_EQ(Follow(start, CarRouteState::MakePartLink(part)), S_OK); };

    show(0);
    EXPECT_THAT(CalloutHtml(0), testing::AllOf(HasSubstr("A&amp;B"), HasSubstr("left_deact"), HasSubstr("right_act")));
    show(1);
    show(1);
    EXPECT_FALSE(CalloutOf(0) || route->HasMark(0));
    EXPECT_TRUE(route->HasMark(1));

    const auto pinned = CalloutOf(1);
    Tell(pinned, &ICallout::put_AutoClose, VARIANT_FALSE);
    show(3);
    EXPECT_THAT(CalloutHtml(3), HasSubstr("right_deact"));
    EXPECT_FALSE(route->HasMark(1));
    show(1);
    EXPECT_EQ(CalloutOf(1).Get(), pinned.Get());
    EXPECT_TRUE(route->HasMark(1) && !CalloutOf(3));

    // The history will show this route again.
    context->GetCity().GetCarRouter()->SetRoute(CreateDrivingDirection({}));
    directory->GetCarRouteInfoCards().ClearCards();
    EXPECT_FALSE(CalloutOf(1) || route->HasMark(1));
}

TEST_F(CarRouteCells, TheNextArrowComesToAPointerThatOnlyTheUserMoves) {
    const auto start = MakeCells(0)[kFirstStopCell];
    const HWND map = context->GetMapView().Handle();
    const auto findArrow = [&] {
        WindowParts parts;
        SendMessageW(map, WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&parts));
        POINT centre = jqMap::CentreOf(std::ranges::find(parts, L"arrow_right_", &WindowPart::anchor)->rect);
        ClientToScreen(map, &centre);
        return centre;
    };
    ASSERT_EQ(Follow(start, CarRouteState::MakePartLink(0)), S_OK);
    const POINT pointer{findArrow().x + 70, findArrow().y - 40};
    SetCursorPos(pointer.x, pointer.y);

    Platform::TheDisplay().SetLetsMovePointer(false);
    EXPECT_EQ(Follow(start, CarRouteState::MakePartLink(1) + L":arrow_right_"), S_OK);
    Platform::TheDisplay().SetLetsMovePointer(true);
    EXPECT_EQ(findArrow(), pointer);
}

} // namespace
