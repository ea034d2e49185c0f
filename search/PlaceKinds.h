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

/// What the text search knows of all rows of one table of the city file. A new kind of place is a new row of the table
/// in PlaceKinds.cpp.
struct PlaceKind {
    using Translator = std::shared_ptr<UniSearch::Interpreter::ITableTranslator>;
    using TranslatorFactory = Translator (*)(VeskData::vesk_data_file& data,
                                             const UniSearch::Interpreter::MetadataShell& metadata,
                                             const PlaceKind& kind, int weight);

    std::string_view table;
    UINT title = 0; ///< What such a thing is called.
    std::string_view nameColumn = "name";
    std::string_view aliases = {}; ///< The table of the rows' other names.
    std::string_view parent = {};  ///< A table in which they lie, and the column that holds its rows.
    std::string_view types = {};   ///< The table that names the values of the column "type", for people who type those.
    TitleForm titleForm = TitleForm::Name;
    int weight = 0; ///< Among hits of equal match score, the smaller comes first.
    TranslatorFactory createTranslator = nullptr;
    UINT criterionText = 0; ///< How a sentence names one, and people type it: "ул. Вербная".
    bool isPlace = true;    ///< Rubrics, organisations and routes are none.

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

std::vector<std::string_view> TablesOfKinds();
std::vector<std::string_view> TablesOfPlaces();
