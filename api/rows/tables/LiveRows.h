#pragma once

#include "core/com/COMWeakPtr.h"

#include <algorithm>
#include <cstdint>
#include <stdexcept>
#include <unordered_map>

/// The rows of one table that clients hold, by number: a record has at most one row object.
template <class Row>
class LiveRows {
public:
    explicit LiveRows(std::uint32_t count) : m_count(count) {}

    std::uint32_t Count() const { return m_count; }

    /// The live row, or else the one that the function makes. Throws "invalid index" outside 1 to Count.
    template <class Make>
    ComPtr<Row> Get(std::uint32_t number, Make make) {
        if (number < 1 || number > m_count)
            throw std::runtime_error("invalid index");
        if (ComPtr<Row> live = m_rows[number].template Lock<Row>())
            return live;

        DropExpired();
        const ComPtr<Row> row = make();
        m_rows[number].Assign(row.template As<IUnknown>().Get());
        return row;
    }

private:
    /// Searches make a row for each record that they look at. So it waits until most may have gone.
    void DropExpired() {
        if (m_rows.size() < m_mostRows)
            return;
        std::erase_if(m_rows, [](const auto& row) { return row.second.IsExpired(); });
        m_mostRows = std::max(2 * m_rows.size(), kFewRows);
    }

    static constexpr std::size_t kFewRows = 1000;

    std::uint32_t m_count;
    std::unordered_map<std::uint32_t, VeskCOMUtil::COMWeakPtr> m_rows;
    std::size_t m_mostRows = kFewRows;
};
