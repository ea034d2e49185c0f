#pragma once

#include "data/storage/srv_data_file_gen.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>

/// A seek to a far row or key waits for memory twice: for the directory, then for the values. Whoever knows the
/// coming keys has both fetched while it works on the earlier ones.
namespace VeskData {

/// Does so for one column or index.
class read_ahead {
public:
    explicit read_ahead(const srv_data_file_gen_base& stored) : m_stored(stored) {}

    /// Called before each seek, with the items whose keys are to be sought from now on.
    template <class Item, class KeyOf>
    void expect(std::span<Item> coming, KeyOf key_of) {
        if (coming.size() > kDirectoryLead)
            m_stored.directory().prefetch(std::invoke(key_of, coming[kDirectoryLead]), m_block);
        if (coming.size() > kValuesLead)
            m_block = m_stored.prefetch(std::invoke(key_of, coming[kValuesLead]), m_block);
    }

private:
    static constexpr std::size_t kValuesLead = 6;
    static constexpr std::size_t kDirectoryLead = 2 * kValuesLead;

    const srv_data_file_gen_base& m_stored;
    std::uint32_t m_block = 0;
};

/// Calls `visit(item)` for each of the items, which is to seek the item's key in that column or index.
template <class Items, class Visitor, class KeyOf = std::identity>
void visit_reading_ahead(const srv_data_file_gen_base& stored, Items& items, Visitor visit, KeyOf key_of = {}) {
    read_ahead ahead(stored);
    for (std::span coming(items); !coming.empty(); coming = coming.subspan(1)) {
        ahead.expect(coming, key_of);
        visit(coming.front());
    }
}

} // namespace VeskData
