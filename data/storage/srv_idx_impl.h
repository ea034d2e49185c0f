#pragma once

#include "data/storage/srv_data_file_gen.h"
#include "data/storage/table_base.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace VeskData {

/// An index: a list of numbers for each key. A key with an empty list counts as absent.
class srv_idx_impl : public table_base {
public:
    /// A copyable position in the index, for one thread at a time. Rising keys are the cheapest to seek.
    class cursor {
    public:
        explicit cursor(const srv_idx_data_file_gen& entries) : m_entries(&entries) {}

        /// Moves to the first value of the key.
        bool seek(std::uint32_t key);

        /// Moves to the key's next value; at the end `value` stays. A list that ends inside a number raises
        /// "data corrupted".
        bool next() {
            if (m_position >= m_list_end)
                return false;
            data_cursor data(m_position, m_entries->data().end());
            const std::uint32_t number = data.read_number();
            m_position = data.position();
            if (m_position > m_list_end)
                throw_data_corrupted();
            value = number;
            return true;
        }

        /// For ascending lists: moves on to the first value that is not below the given one, if need be.
        bool skip_values_below(std::uint32_t lowest);

        /// Moves to the first value of the lowest key that is not below the given one, which `key` then tells.
        bool seek_at_least(std::uint32_t lowest_key);
        std::uint32_t key() const { return m_key; }

        std::uint32_t value = 0;

    private:
        bool find_entry(std::uint32_t key);
        bool locate_block(std::uint32_t key);

        const srv_idx_data_file_gen* m_entries;
        const std::uint8_t* m_entry = nullptr; ///< All entries before it have keys below m_sought_key.
        std::uint32_t m_sought_key = 0;
        std::uint32_t m_block = 0;
        std::uint32_t m_block_end_key = 0;
        std::uint32_t m_key = 0;
        const std::uint8_t* m_position = nullptr;
        const std::uint8_t* m_list_end = nullptr;
    };

    explicit srv_idx_impl(const table_part& part) : table_base(part), m_entries(part.parts) {}

    const srv_idx_data_file_gen& entries() const { return m_entries; }
    cursor make_cursor() const { return cursor(m_entries); }

    /// The key's values in stored order; null when it is absent.
    std::unique_ptr<std::vector<std::uint32_t>> lookup(std::uint32_t key) const;
    std::uint32_t count(std::uint32_t key) const;
    /// 0 when the key is absent.
    std::uint32_t first_value(std::uint32_t key) const;

private:
    srv_idx_data_file_gen m_entries;
};

} // namespace VeskData
