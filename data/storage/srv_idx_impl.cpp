#include "data/storage/srv_idx_impl.h"

#include "data/format/constants.h"

namespace VeskData {

bool srv_idx_impl::cursor::seek(std::uint32_t key) {
    if (find_entry(key) && m_key == key)
        return next();
    m_list_end = m_position;
    return false;
}

bool srv_idx_impl::cursor::skip_values_below(std::uint32_t lowest) {
    data_cursor data(m_position, m_entries->data().end());
    std::uint32_t number = value;
    while (number < lowest && data.position() < m_list_end)
        number = data.read_number();
    m_position = data.position();
    if (m_position > m_list_end)
        throw_data_corrupted();
    value = number;
    return number >= lowest;
}

bool srv_idx_impl::cursor::seek_at_least(std::uint32_t lowest_key) {
    for (bool found = find_entry(lowest_key); found; found = m_key < kSentinelKey && find_entry(m_key + 1))
        if (next())
            return true;
    return false;
}

// Stands before the values of the first entry whose key is not below the given one.
bool srv_idx_impl::cursor::find_entry(std::uint32_t key) {
    m_list_end = m_position;
    const bool is_ahead_in_block = key >= m_sought_key && key < m_block_end_key;
    if (!is_ahead_in_block && !locate_block(key))
        return false;
    m_sought_key = key;

    for (data_cursor data(m_entry, m_entries->data().end()); !data.at_end(); m_entry = data.position()) {
        const std::uint32_t entry_key = data.read_number();
        const Tesvil::byte_span list = data.take(data.read_number());
        if (entry_key >= key) {
            m_key = entry_key;
            m_position = list.data();
            m_list_end = data.position();
            return true;
        }
    }
    return false;
}

bool srv_idx_impl::cursor::locate_block(std::uint32_t key) {
    const block_directory& directory = m_entries->directory();
    if (directory.block_count() == 0 || key >= directory.end_key())
        return false;
    m_block = directory.find_block(key, m_block);
    m_entry = m_entries->block_start(m_block);
    m_block_end_key = directory.first_key(m_block + 1);
    return true;
}

std::unique_ptr<std::vector<std::uint32_t>> srv_idx_impl::lookup(std::uint32_t key) const {
    cursor position = make_cursor();
    if (!position.seek(key))
        return nullptr;
    auto values = std::make_unique<std::vector<std::uint32_t>>();
    do
        values->push_back(position.value);
    while (position.next());
    return values;
}

std::uint32_t srv_idx_impl::count(std::uint32_t key) const {
    cursor position = make_cursor();
    std::uint32_t values = 0;
    for (bool found = position.seek(key); found; found = position.next())
        ++values;
    return values;
}

std::uint32_t srv_idx_impl::first_value(std::uint32_t key) const {
    cursor position = make_cursor();
    return position.seek(key) ? position.value : 0;
}

} // namespace VeskData
