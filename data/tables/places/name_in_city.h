#pragma once

#include "data/tables/srv_dictionary_impl.h"

#include <cstdint>
#include <memory>
#include <string>

namespace VeskData {

/// The name of a street, district, station or route, with the city that it lies in.
struct name_in_city {
    std::uint32_t row = 0;
    std::wstring name;
    std::uint32_t city_row = 0;
    std::wstring city_name; ///< Empty when it is not to be shown.

    /// "city, name", or the one of them that there is.
    std::wstring full_name() const;

    bool operator==(const name_in_city&) const = default;
};

/// The rule for when a city is named along with a thing in it.
class city_naming {
public:
    explicit city_naming(const table_set& tables);

    bool has_cities() const { return m_names != nullptr; }

    /// Empty for the default city, for none, and without a city table.
    const std::wstring& shown_name(std::uint32_t city_row);

private:
    std::unique_ptr<srv_dictionary_impl::i_query> m_names;
    std::int64_t m_default_row = 0;
};

/// Reads streets or districts. Their city is left out also when it is named like the place itself.
class place_name_query : public row_query {
public:
    using row_query::row_query;

    /// An empty record for a row that does not exist. The reference is good until the next call.
    const name_in_city& get(std::uint32_t row);

private:
    text_reader m_name{table(), "name"};
    number_reader m_city{table(), "city"};
    city_naming m_cities{table().tables()};
    name_in_city m_record;
};

} // namespace VeskData
