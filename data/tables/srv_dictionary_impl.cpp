#include "data/tables/srv_dictionary_impl.h"

#include <unordered_map>

namespace VeskData {

class srv_dictionary_impl::query : public i_query {
public:
    explicit query(const table_base& table) : m_name(table, "name") {}

    const std::wstring& get(std::uint32_t row) override { return m_name.at(row); }

private:
    text_reader m_name;
};

class srv_dictionary_impl::query_cached : public i_query {
public:
    explicit query_cached(const table_base& table) : m_name(table, "name") {}

    const std::wstring& get(std::uint32_t row) override {
        if (const auto found = m_cache.find(row); found != m_cache.end())
            return found->second;
        if (row == 0 || !m_name.seek(row))
            return empty_text();
        return m_cache.emplace(row, m_name.value()).first->second;
    }

private:
    text_reader m_name;
    std::unordered_map<std::uint32_t, std::wstring> m_cache;
};

std::unique_ptr<srv_dictionary_impl::i_query> srv_dictionary_impl::open_query() const {
    return std::make_unique<query>(*this);
}

std::unique_ptr<srv_dictionary_impl::i_query> srv_dictionary_impl::open_query_cached() const {
    return std::make_unique<query_cached>(*this);
}

std::wstring srv_dictionary_impl::get_name(std::uint32_t row) const {
    return query(*this).get(row);
}

std::unique_ptr<srv_dictionary_impl::name_scan> srv_dictionary_impl::find_names(std::wstring_view text) const {
    return std::make_unique<name_scan>(*this, text);
}

std::uint32_t srv_dictionary_impl::enumerate_names(const name_visitor& visit, std::wstring_view text) const {
    name_scan scan(*this, text);
    return scan.visit_rows([&] { return visit(scan.row(), scan.name()); });
}

std::uint32_t srv_map_dictionary_impl::map_oid(std::uint32_t row) const {
    return number_reader(*this, "map_oid").at(row);
}

std::uint32_t srv_map_dictionary_impl::enumerate_map_names(const map_name_visitor& visit,
                                                           std::wstring_view text) const {
    name_scan scan(*this, text);
    number_field& map_oid = scan.add_number("map_oid");
    return scan.visit_rows([&] { return visit(scan.row(), scan.name(), map_oid.value()); });
}

} // namespace VeskData
