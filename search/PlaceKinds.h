#pragma once

#include "platform/Types.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace UniSearch::Interpreter {
class ITableTranslator;
class MetadataShell;
} // namespace UniSearch::Interpreter

namespace VeskData {
class vesk_data_file;
}

/// How the title of a row is made of its name and of what it lies in.
enum class TitleForm { Name, Place, Station, Route, Address };

/// What counts as "in" or "at" such a place.
enum class PlaceExtent {
    None,  ///< Rubrics, organisations and routes are no places.
    Point, ///< What lies around it.
    Line,  ///< What lies along it.
    Area,  ///< What lies in it.
};

/// The fields and lists that offer the rows of a kind.
enum OfferedIn : unsigned {
    kInWhat = 1,        ///< "Что"
    kInWhere = 2,       ///< "Где"
    kInAdvanced = 4,    ///< The place of "Расширенный поиск".
    kInRoutePoints = 8, ///< "От" and "До", and the points between them.
    kInMapObjects = 16, ///< The cards of map objects.
    kInAllLists = 31,
    kInAllButAdvanced = kInAllLists & ~kInAdvanced,
};

/// What the program knows of all rows of one table of the city file that the text search finds. Fields, cards, filters,
/// the map and the checks of a city go by it, so a new kind of place is a new row of the table in PlaceKinds.cpp.
struct PlaceKind {
    using Translator = std::shared_ptr<UniSearch::Interpreter::ITableTranslator>;
    using TranslatorFactory = Translator (*)(VeskData::vesk_data_file& data,
                                             const UniSearch::Interpreter::MetadataShell& metadata,
                                             const PlaceKind& kind, int weight);

    std::string_view table;
    UINT title = 0; ///< What such a thing is called.

    // In the dictionary of the text search.
    std::string_view nameColumn = "name";
    std::string_view aliases = {}; ///< The table of the rows' other names.
    std::string_view parent = {};  ///< A table in which they lie, and the column that holds its rows.
    std::string_view types = {};   ///< The table that names the values of the column "type", for people who type those.
    TitleForm titleForm = TitleForm::Name;
    int weight = 0; ///< Among hits of equal match score, the smaller comes first.
    TranslatorFactory createTranslator = nullptr;

    // In the search fields.
    unsigned offeredIn = 0;         ///< Of OfferedIn.
    const wchar_t* criterion = L""; ///< Of SearchKeywords; its value is the row.
    UINT caption = 0;
    UINT criterionText = 0;
    UINT ownWords = 0;        ///< With one of these in its name, the criterion's text needs no word for the kind.
    bool isOnlyOnMap = false; ///< Rows that the map doesn't show are left out.
    bool isToldApart = false; ///< Rows that read the same get their surroundings.

    // On the map.
    std::string_view layer = {}; ///< The column "map_oid" holds its objects, unless PlacesOnMap.cpp knows better.
    PlaceExtent extent = PlaceExtent::None;
    int size = 0;              ///< From 1, a sight, to 9, a city: within a place, smaller ones are searched for.
    bool isZoomedTo = true;    ///< When it is shown. What is large enough to be seen from afar never changes the scale.
    const wchar_t* icon = L""; ///< Of its card: common/Directory/MapObj.

    template <class Table>
    bool IsOf() const {
        return table == Table::part_name();
    }
};

/// Parents first.
std::span<const PlaceKind> PlaceKinds();

/// Throws std::out_of_range for a table that is no kind.
const PlaceKind& GetPlaceKind(std::string_view table);
/// By the key of a dictionary table; null for one that is no kind.
const PlaceKind* FindPlaceKind(std::string_view key);

/// The tables of the kinds that are offered in all of these.
std::vector<std::string_view> TablesOfferedIn(unsigned lists);
