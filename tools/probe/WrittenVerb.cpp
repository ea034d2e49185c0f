#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "core/text/Escaping.h"
#include "core/text/RussianCase.h"
#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/places/tbl_building.h"
#include "directory/mapobj/MapObjRecord.h"
#include "map/ui/actions/RowValues.h"
#include "search/interpreter/PutWrittenFirst.h"
#include "tools/probe/Verb.h"
#include "ui/search/fields/FieldClient.h"
#include "ui/search/items/MainGroupItems.h"

#include <regex>
#include <set>
#include <stdexcept>

namespace Probe {
namespace {

using VeskData::tbl_address_elem, VeskData::tbl_city;
using Hit = UniSearch::Interpreter::TranslatedSearchResult;

struct BeforeInAnyCase {
    bool operator()(const std::wstring& a, const std::wstring& b) const { return CompareNoCase(a, b) < 0; }
};
using Texts = std::set<std::wstring, BeforeInAnyCase>;

/// A place that is typed as the program writes it must come first in each field.
class WrittenPlaces {
public:
    WrittenPlaces(City& city, std::ostream& out) : m_city(city), m_out(out) {
        if (const auto* cities = Tables().get<tbl_city>(); cities && cities->has_default_city())
            m_town = cities->get_name(VeskData::kFirstRow);
    }

    void CheckField(const char* name, const std::vector<std::string_view>& tables, const UniSearchData& data,
                    bool wordForms) {
        m_field = name;
        m_client = CreateFieldClient(data, tables, wordForms);
        if (!m_client)
            return;
        for (const std::string_view table : tables) {
            const PlaceKind& kind = GetPlaceKind(table);
            const auto* rows = Tables().get<VeskData::table_base>(table);
            if (!rows || !kind.isPlace)
                continue;
            for (std::uint32_t row = 1; row <= rows->table_row_count(); ++row)
                if (const PlaceOfKind place{&kind, row}; IsShown(place))
                    CheckPlace(place);
        }
    }

    int Checked() const { return m_checked; }
    int Missed() const { return m_missed; }

private:
    const VeskData::table_set& Tables() const { return m_city.GetDataFile().get_tables(); }

    /// Fields leave out what the map lacks.
    bool IsShown(PlaceOfKind place) {
        return !UseOf(*place.kind).isOnlyOnMap || !FindPlaceOnMap(m_city, place).objects.empty();
    }

    std::uint32_t HouseOf(PlaceOfKind place) {
        return place.kind->IsOf<tbl_address_elem>() ? m_city.GetQueryCache().address_query()->map_oid(place.row) : 0;
    }

    /// Of the place, or of a house's street.
    VeskData::name_in_city NameOf(PlaceOfKind place) {
        if (place.kind->IsOf<tbl_address_elem>())
            return m_city.GetQueryCache().address_query()->get(place.row)->street;
        const auto& names = *Tables().get<VeskData::srv_dictionary_impl>(place.kind->table);
        if (place.kind->parent == tbl_city::part_name())
            return VeskData::place_name_query(names).get(place.row);
        return {.name = names.get_name(place.row)};
    }

    std::wstring TitleOf(PlaceOfKind place) {
        UniSearchContext& context = *m_client->GetContext();
        const UniSearch::SearchHit hit{.table = context.GetTable(MakeResultKindKey(place.kind->table)),
                                       .row = place.row};
        return context.GetResultTranslator().Translate({hit}).front().GetTitle();
    }

    /// In lists, cards, callouts and criteria, with and without its town.
    Texts WritingsOf(PlaceOfKind place) {
        static const std::wregex kTags(L"<[^>]*>");
        const std::wstring title = TitleOf(place);
        Texts texts{title, GetMapObjectFullName(m_city, place),
                    HtmlUnescape(std::regex_replace(FormatCriterionText(*place.kind, title), kTags, L""))};
        const VeskData::name_in_city name = NameOf(place);
        if (name.city_row == VeskData::kFirstRow && !m_town.empty())
            texts.insert(m_town + L", " + title);
        if (const std::uint32_t house = HouseOf(place); house != 0) {
            texts.insert(PlainAddressOfBuilding(Tables(), house));
        } else {
            texts.insert(name.name);
            if (!name.city_name.empty())
                texts.insert(name.name + L" (" + name.city_name + L")");
        }
        return texts;
    }

    /// The name of a stop is also short for that of a street: "Садовая". What lacks its town may be a street of the
    /// main one, whose words stand in another order.
    bool IsWrittenLike(PlaceOfKind found, const std::wstring& text, PlaceOfKind place) {
        const Texts writings = WritingsOf(found);
        const VeskData::name_in_city name = NameOf(place);
        const bool mayBeOther =
            place.kind->IsOf<VeskData::tbl_ctr_station>() || (text == name.name && !name.city_name.empty());
        const auto isCalled = [&](const std::wstring& writing) {
            return UniSearch::Interpreter::IsCalled(text, writing, L"улица");
        };
        return writings.contains(text) || (mayBeOther && std::ranges::any_of(writings, isCalled));
    }

    void CheckPlace(PlaceOfKind place) {
        for (const std::wstring& text : WritingsOf(place))
            CheckText(text, text, place);
        const std::uint32_t house = HouseOf(place);
        if (const auto* buildings = Tables().get<VeskData::tbl_building>(); buildings && house != 0) {
            const std::wstring address = PlainAddressOfBuilding(Tables(), house);
            CheckText(buildings->building_info(house).post_index + L", " + address, address, place);
        }
    }

    /// Namesakes, which may stand before the place, are written like the text. A postal code tells none apart.
    void CheckText(const std::wstring& typed, const std::wstring& text, PlaceOfKind place) {
        ++m_checked;
        const auto hits = m_client->SearchWithTableLimit(typed);
        for (const Hit& hit : hits) {
            const PlaceOfKind found{FindPlaceKind(hit.GetTable()->GetKey()), hit.GetRowId()};
            if (found.kind == place.kind &&
                (found.row == place.row || (HouseOf(place) != 0 && HouseOf(found) == HouseOf(place))))
                return;
            if (IsShown(found) && (hit.GetHit().lacksHouse || !IsWrittenLike(found, text, place)))
                return Report(typed, place, &hit);
        }
        Report(typed, place, nullptr);
    }

    void Report(const std::wstring& text, PlaceOfKind place, const Hit* first) {
        ++m_missed;
        m_out << m_field << '\t' << place.kind->table << '\t' << WideToUtf8(text) << '\t'
              << (first ? WideToUtf8(first->GetTitle()) : "-")
              << (first && first->GetHit().lacksHouse ? " (no such house)" : "") << '\n';
    }

    City& m_city;
    std::ostream& m_out;
    std::wstring m_town; ///< The default one, which titles leave out.
    const char* m_field = "";
    std::shared_ptr<UniSearchClientCustomized> m_client;
    int m_checked = 0;
    int m_missed = 0;
};

/// Prints "FIELD TAB TABLE TAB TEXT TAB FIRST" for each text by which the program writes a place, and which finds
/// something else first. The last line is "ok" when there is none; else the verb fails.
void PrintMissed(const Arguments& arguments, std::ostream& out) {
    City city(Utf8ToWide(arguments.City()));
    WrittenPlaces places(city, out);
    places.CheckField("what", TablesOfKinds(), city.GetUniSearchData(), true);
    places.CheckField("where", TablesOfPlaces(), city.GetUniSearchData(), false);
    places.CheckField("route", TablesOfPlaces(), city.GetRouteUniSearchData(), false);
    if (places.Missed() != 0)
        throw std::runtime_error(std::to_string(places.Missed()) + " of " + std::to_string(places.Checked()) +
                                 " missed");
    out << "ok\n";
}

const Verb kWritten("written", "", PrintMissed);

} // namespace
} // namespace Probe
