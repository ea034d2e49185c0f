#pragma once

#include "data/storage/field_reader.h"

#include <cstdint>
#include <memory>

namespace VeskData {

/// The identifier of a row outside the data file: the kind of object, and its key within that kind.
struct row_uid {
    std::uint32_t gtk = 0;
    std::uint32_t pk = 0;

    bool operator==(const row_uid&) const = default;
};

/// A component of the tables whose rows may carry uids.
class table_with_uid {
public:
    /// Answers 0 for a row or a column that does not exist.
    class query_uid : public row_query {
    public:
        using row_query::row_query;

        std::uint32_t gtk(std::uint32_t row) { return m_gtk.at(row); }
        std::uint32_t pk(std::uint32_t row) { return m_pk.at(row); }
        /// Both halves or neither.
        row_uid uid(std::uint32_t row) {
            return m_gtk.seek(row) && m_pk.seek(row) ? row_uid{gtk(row), pk(row)} : row_uid{};
        }

    private:
        number_reader m_gtk{table(), "uid_gtk"};
        number_reader m_pk{table(), "uid_pk"};
    };
    using i_query_uid = query_uid;

    explicit table_with_uid(const table_base& table) : m_table(table) {}

    std::unique_ptr<i_query_uid> make_query_uid() const { return std::make_unique<query_uid>(m_table); }

private:
    const table_base& m_table;
};

} // namespace VeskData
