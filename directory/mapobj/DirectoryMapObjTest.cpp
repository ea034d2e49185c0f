#include "directory/mapobj/DirectoryMapObj.h"

#include "api/idl/DirectoryHidden.h"
#include "api/util/rasters/RasterSets.h"
#include "city/City.h"
#include "directory/mapobj/SearchWorker.h"
#include "directory/testing/DirectoryFixture.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/ui/MapView.h"
#include "map/ui/testing/MapCities.h"

#include <regex>

using namespace VeskCore;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// Rows and map objects of the sample town.
constexpr LONG kMarketStreet = 1;
constexpr LONG kVillage = 2;
constexpr LONG kRailwayStation = 2;
constexpr LONG kPlaque = 11;
constexpr LONG kStreetOffTheMap = 100;
constexpr LONG kHouseWithSights = 130;
constexpr LONG kCornerHouse = 1149;
constexpr LONG kSecondAddressOfCorner = 1293;

class CardGenerator final : public Object<VeskHidden::IStdDirectoryCustomCardGeneratorController> {
public:
    explicit CardGenerator(bool fails) : m_fails(fails) {}

    HRESULT MakeLeadingCard(ICriteriaSet*, LONG count, LONG, IDirectoryViewCellController** cell) override {
        return Make(L"before ", count, cell);
    }
    HRESULT MakeTrailingCard(ICriteriaSet*, LONG count, LONG, IDirectoryViewCellController** cell) override {
        return Make(L"after ", count, cell);
    }

private:
    HRESULT Make(const wchar_t* text, LONG count, IDirectoryViewCellController** cell) const {
        return m_fails ? E_FAIL : ApiResult(cell, [&] { return CreateStaticCell(text + std::to_wstring(count)); });
    }

    bool m_fails;
};

class DirectoryMapObjTest : public DirectoryFixture {
protected:
    /// Each as "name|description".
    std::vector<std::wstring> Find(const Criteria& criteria) const {
        std::vector<std::wstring> lines;
        for (const MapObjRecord& record : SearchWorker(context->GetCity(), MakeCriteria(criteria)).Run())
            lines.push_back(GetMapObjectFullName(context->GetCity(), record.object) + L'|' + record.text);
        return lines;
    }

    std::vector<std::wstring> Cards(const Criteria& criteria) const {
        std::vector<std::wstring> cards;
        const auto cursor = directory->Search(MakeCriteria(criteria));
        while (const auto cell = cursor ? Ask(cursor, &IDirectorySearchCursor::Next) : nullptr)
            cards.push_back(ContentOf(cell));
        return cards;
    }

    ComPtr<IDirectoryHTMLViewCellController> FirstCell(const Criteria& criteria) const {
        const auto cursor = directory->Search(MakeCriteria(criteria));
        return Ask(cursor, &IDirectorySearchCursor::Next).As<IDirectoryHTMLViewCellController>();
    }

    std::shared_ptr<IJQRasterBuffer> IconOfCard(const Criteria& criteria) const {
        const auto cell = FirstCell(criteria);
        const std::wstring html = Ask(cell, &IDirectoryHTMLViewCellController::MakeContent);
        std::wsmatch source;
        std::regex_search(html, source, std::wregex(L"src=\"(.*?)\""));
        return VeskUtil::ReadImageMap(Ask(cell, &IDirectoryHTMLViewCellController::get_Images))->Get(source.str(1));
    }

    ComPtr<Private::IDirectoryInternal> directory =
        Directories().GetDirectory(DirectoryCollection::kMapObjPageTag).As<Private::IDirectoryInternal>();
};

TEST_F(DirectoryMapObjTest, ABoundAloneListsItself) {
    struct Case {
        const wchar_t* criterion;
        LONG number;
        const wchar_t* line;
    };
    const Case cases[] = {
        {L"vesk_city:idx", 1, L"Ольховец|город"},
        {L"vesk_district:idx", 2, L"Заречный район|Район"},
        {L"vesk_microdistrict:idx", 1, L"Голубой микрорайон|Микрорайон"},
        {L"vesk_terr:idx", 3, L"Голубой пруд|Место"},
        {L"vesk_addr:street:idx", kMarketStreet, L"Базарная улица|Улица"},
        {L"vesk_addr:street:idx", 4, L"Заозёрный, Васильковый переулок|Улица"},
        {L"vesk_addr:mapidx", kCornerHouse, L"Ветеринарный переулок, 14|Здание"},
        {L"vesk_addr:idx", kSecondAddressOfCorner, L"улица Космонавтов, 5|Здание"},
        {L"vesk_sight:idx", 6, L"Памятник Плетнёву|Памятник"},
        {L"vesk_station:idx", kRailwayStation, L"Берёзовая|Станция"},
        {L"vesk_road_name:idx", 1, L"Базарный мост|Дорога"},
    };
    for (const Case& c : cases) {
        EXPECT_THAT(Find({{c.criterion, c.number}}), ElementsAre(c.line));
        const PlaceOfKind object =
            SearchWorker(context->GetCity(), MakeCriteria({{c.criterion, c.number}})).Run().at(0).object;
        EXPECT_TRUE(FindMapObjGeometry(context->GetCity(), object)) << c.line;
        EXPECT_TRUE(IconOfCard({{c.criterion, c.number}})) << c.line;
    }
}

TEST(MapObjectFullName, AHouseWithoutANumberIsCalledAsItsStreet) {
    const auto file = Testing::WriteCity("numberless", jqMap::TestMap().Write(), Testing::HouseWithoutANumber(1));
    City city(Utf8ToWide(file.string()));
    EXPECT_EQ(GetMapObjectFullName(city, {&GetPlaceKind("address_elem"), 2}), L"Тихая улица");
}

TEST_F(DirectoryMapObjTest, ANameIsFoundWithinItsBound) {
    const std::wstring street = L"Базарная улица|Улица";
    EXPECT_THAT(Find({{L"vesk_name", L"базарная"}}), Contains(street));
    EXPECT_THAT(Find({{L"vesk_name", L"базарная"}, {L"vesk_city:idx", 1}}), Contains(street));
    EXPECT_THAT(Find({{L"vesk_name", L"базарная"}, {L"vesk_city:idx", kVillage}}), IsEmpty());
    EXPECT_THAT(Find({{L"vesk_name", L"ольховец"}, {L"vesk_city:idx", 1}}), Not(Contains(HasSubstr(L"Ольховец|"))));

    const auto along = Find({{L"vesk_name", L"базарная"}, {L"vesk_addr:street:idx", kMarketStreet}});
    EXPECT_THAT(along, Contains(L"Базарная улица|Остановка"));
    EXPECT_THAT(along, Not(Contains(street)));

    EXPECT_THAT(Find({{L"vesk_name", L"Плетнёву"}, {L"vesk_addr:mapidx", kHouseWithSights}}), testing::SizeIs(1));
    EXPECT_THAT(Find({{L"vesk_name", L"Плетнёву"}, {L"vesk_addr:mapidx", 540}}), IsEmpty());

    EXPECT_THAT(Find({{L"vesk_name", L"Ясеневый квартал"}}), Not(Contains(HasSubstr(L"Ясеневый квартал"))));
    EXPECT_THAT(Find({{L"vesk_name", L"базарная"}, {L"vesk_addr:street:idx", kStreetOffTheMap}}), IsEmpty());
}

TEST_F(DirectoryMapObjTest, AnAddressIsThatHouseAlone) {
    EXPECT_THAT(Find({{L"vesk_name", L"Зелёная улица, 1"}}), ElementsAre(L"Зелёная улица, 1|Здание"));
    EXPECT_THAT(Find({{L"vesk_name", L"зелёная 1 аптека"}}), ElementsAre(L"Зелёная улица, 1|Здание"));
    EXPECT_THAT(Find({{L"vesk_name", L"Базарная улица, 1"}}), ElementsAre(L"Базарная улица|Улица"));
    EXPECT_THAT(Find({{L"vesk_name", L"зелён"}}), Contains(L"Зелёная улица|Улица"));

    const auto ofTown = Find({{L"vesk_name", L"Заозёрный, дом 5"}});
    EXPECT_THAT(ofTown, testing::SizeIs(10));
    EXPECT_EQ(ofTown.at(0), L"Заозёрный|посёлок");
}

TEST_F(DirectoryMapObjTest, CriteriaOfOthersFindNothingAndBadOnesFail) {
    EXPECT_THAT(Find({{L"vesk_name", L"базарная"}, {L"vesk_rub:idx", 1}}), IsEmpty());
    EXPECT_THAT(Find({{L"vesk_sight:idx", 1}, {L"vesk_city:idx", 1}}), IsEmpty());
    EXPECT_THAT(Find({{L"vesk_city:idx", 1}, {L"vesk_city:name", L"Ольховец"}}), testing::SizeIs(1));

    EXPECT_THROW(Find({{L"vesk_name", L""}}), std::exception);
    EXPECT_THROW(Find({{L"vesk_name", L"базарная"}, {L"vesk_city:idx", 0}}), std::exception);
    EXPECT_THROW(Find({{L"vesk_addr:mapidx", 99'999'999}}), std::exception);
}

TEST_F(DirectoryMapObjTest, GeneratorsPutTheirCardsRoundTheResults) {
    const auto container = directory.As<IStdDirectoryCustomControllerContainer>();
    const auto generator = MakeObject<CardGenerator>(false);
    EXPECT_EQ(container->RegisterController(MakeObject<CardGenerator>(true).Get()), S_OK);
    EXPECT_EQ(container->RegisterController(generator.Get()), S_OK);
    EXPECT_EQ(container->RegisterController(generator.Get()), S_FALSE);
    EXPECT_EQ(container->RegisterController(container.Get()), S_FALSE);

    EXPECT_THAT(Cards({{L"vesk_sight:idx", kPlaque}}),
                ElementsAre(L"before 1", HasSubstr(L"Табличка &quot;Чай &amp; кофе&quot; &lt;1913&gt;"), L"after 1"));
    EXPECT_THAT(Cards({{L"vesk_rub:idx", 1}}), ElementsAre(L"before 0", L"after 0", HasSubstr(L"ничего не найдено")));
    EXPECT_THAT(Cards({{L"vesk_initial", true}}), ElementsAre(HasSubstr(L"Справочник Объекты Карты")));
    EXPECT_THAT(Cards({}), IsEmpty());

    EXPECT_EQ(container->UnregisterController(generator.Get()), S_OK);
    EXPECT_EQ(container->UnregisterController(generator.Get()), S_FALSE);
    EXPECT_THAT(Cards({{L"vesk_sight:idx", kPlaque}}), testing::SizeIs(1));
}

TEST_F(DirectoryMapObjTest, ALoneObjectIsShownOnTheMap) {
    context->GetMapView().ShowWholeMap();
    const jqMap::GeoRect pond = FindMapObjGeometry(context->GetCity(), {&GetPlaceKind("territory"), 3})->GetBounds();
    const jqMap::GeoRect before = context->GetMapView().GetVisibleExtent();

    Search({{L"vesk_terr:idx", 3}});
    drive.Advance(3000);
    const jqMap::GeoRect after = context->GetMapView().GetVisibleExtent();
    EXPECT_TRUE(after.BoundsCover(pond));
    EXPECT_LT(after.SpanX(), before.SpanX());
    EXPECT_EQ(ActivePage().GetTag(), DirectoryCollection::kMapObjPageTag);
}

TEST_F(DirectoryMapObjTest, ACellThatOutlivesItsViewFails) {
    const auto cell = FirstCell({{L"vesk_city:idx", 1}});
    EXPECT_EQ(cell->OnLink(nullptr), E_INVALIDARG);
    EXPECT_EQ(cell->OnLink(Bstr(L"other").Get()), S_FALSE);

    context.reset();
    EXPECT_EQ(cell->OnLink(Bstr(L"vesk_goto_obj").Get()), E_FAIL);
    EXPECT_THROW(Ask(cell, &IDirectoryHTMLViewCellController::MakeContent), _com_error);
}

} // namespace
