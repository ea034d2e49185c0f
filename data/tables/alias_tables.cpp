#include "data/tables/alias_tables.h"

namespace VeskData {
namespace {

std::uint32_t enumerate_texts(const table_base& table, std::string_view link_column, std::string_view text_column,
                              const alias_visitor& visit, std::wstring_view wanted) {
    qit_table_filter scan(table);
    text_field& text = scan.add_substring_filter(text_column, wanted);
    number_field& link = scan.add_number(link_column);
    return scan.visit_rows([&] { return visit(link.value(), text.value().c_str()); });
}

} // namespace

srv_alias_table_impl::srv_alias_table_impl(const table_part& part)
    : table_base(part), m_link_column(find_table_schema(part.name)->columns.front().name) {}

std::uint32_t srv_alias_table_impl::enumerate(const alias_visitor& visit, std::wstring_view text) const {
    return enumerate_texts(*this, m_link_column, "alias", visit, text);
}

std::uint32_t tbl_rub3_keyword::enumerate(const alias_visitor& visit, std::wstring_view text) const {
    return enumerate_texts(*this, "rub3", "kwd", visit, text);
}

} // namespace VeskData
