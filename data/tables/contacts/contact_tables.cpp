#include "data/tables/contacts/contact_tables.h"

#include "data/storage/table_set.h"
#include "data/tables/contacts/old_contact_query.h"
#include "data/tables/contacts/phone_column_filter.h"

namespace VeskData {
namespace {

constexpr std::wstring_view kOldPhoneLayout = L"0-000-000-00-00";

} // namespace

class tbl_fil_contact::query_cardscan : public i_query_cardscan {
public:
    explicit query_cardscan(const table_base& table) : m_scan(table, "fil") {}

    bool find(std::uint32_t fil) override { return m_scan.seek_key(fil); }
    bool next() override { return m_scan.next(); }

    const wchar_t* grpname() override { return m_grpname.value().c_str(); }
    std::uint32_t type() override { return m_type.value(); }
    std::wstring phone() override { return m_phone.value(); }
    const wchar_t* ph_ext() override { return m_ph_ext.value().c_str(); }
    std::uint32_t ph_format() override { return m_ph_format.value(); }
    const wchar_t* eaddr() override { return m_eaddr.value().c_str(); }
    const wchar_t* eaddr_name() override { return m_eaddr_name.value().c_str(); }
    const wchar_t* comment() override { return m_comment.value().c_str(); }

private:
    qit_table_idxfilter m_scan;
    text_field& m_grpname = m_scan.add_text("grpname");
    number_field& m_type = m_scan.add_number("type");
    text_field& m_phone = m_scan.add_text("phone");
    text_field& m_ph_ext = m_scan.add_text("ph_ext");
    number_field& m_ph_format = m_scan.add_number("ph_format");
    text_field& m_eaddr = m_scan.add_text("eaddr");
    text_field& m_eaddr_name = m_scan.add_text("eaddr_name");
    text_field& m_comment = m_scan.add_text("comment");
};

std::unique_ptr<tbl_fil_contact::i_query_cardscan> tbl_fil_contact::open_query_cardscan() const {
    return std::make_unique<query_cardscan>(*this);
}

void tbl_fil_contact::add_contact_phone_filter(qit_table_filter& scan, std::wstring_view text) const {
    const auto* formats = tables().get<tbl_phone_format>();
    auto layout_of = [keys = number_reader(*this, "ph_format"),
                      layouts = tbl_phone_format::query_phone_format(formats)](std::uint32_t row) mutable {
        return std::wstring_view(layouts.format(keys.at(row)));
    };
    scan.add_free_filter(phone_column_filter(*this, tables().get<contact_phone_digest>(), text, std::move(layout_of),
                                             formats && formats->has_literal_digits()));
}

void tbl_fil_phone::add_phone_filter(qit_table_filter& scan, std::wstring_view text) const {
    const auto layout_of = [](std::uint32_t) { return kOldPhoneLayout; };
    scan.add_free_filter(phone_column_filter(*this, tables().get<old_phone_digest>(), text, layout_of, false));
}

tbl_phone_format::query_phone_format::query_phone_format(const tbl_phone_format* table) {
    if (table)
        m_formats.emplace(*table, "format");
}

const std::wstring& tbl_phone_format::query_phone_format::format(std::uint32_t key) {
    if (const auto found = m_cache.find(key); found != m_cache.end())
        return found->second;
    if (key == 0 || !m_formats || !m_formats->seek(key))
        return empty_text();
    return m_cache.emplace(key, m_formats->value()).first->second;
}

bool tbl_phone_format::has_literal_digits() const {
    text_reader formats(*this, "format");
    for (bool found = formats.seek(kFirstRow); found; found = formats.skip(1))
        if (formats.value().find_first_of(L"123456789") != std::wstring::npos)
            return true;
    return false;
}

std::unique_ptr<tbl_fil_contact::i_query_cardscan> open_contact_query(const table_set& tables) {
    if (const auto* contacts = tables.get<tbl_fil_contact>())
        return contacts->open_query_cardscan();
    const auto* filials = tables.get<tbl_fil>();
    return filials ? std::make_unique<old_contact_query>(*filials, tables.get<tbl_fil_phone>()) : nullptr;
}

} // namespace VeskData
