#pragma once

#include "data/query/qit_table_idxfilter.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

/// The telephone numbers and electronic addresses of the branches.
namespace VeskData {

class tbl_fil_contact : public stored_as<"fil_contact"> {
public:
    /// A file may hold other codes too; readers ignore those contacts.
    enum contact_type : std::uint32_t {
        contact_phone = 'p',
        contact_fax = 'f',
        contact_mail = 'm',
        contact_web = 'w',
        contact_icq = 'i',
        contact_jabber = 'j',
        contact_skype = 's',
    };

    /// Walks the contacts of one branch: `find`, then `next`. Texts are never null, and good until the query moves.
    class i_query_cardscan {
    public:
        virtual ~i_query_cardscan() = default;

        virtual bool find(std::uint32_t fil) = 0;
        virtual bool next() = 0;

        /// Consecutive contacts of one name form a group.
        virtual const wchar_t* grpname() = 0;
        virtual std::uint32_t type() = 0;
        /// Of a telephone or fax: the number as stored, its extension, and its row in tbl_phone_format or 0.
        virtual std::wstring phone() = 0;
        virtual const wchar_t* ph_ext() = 0;
        virtual std::uint32_t ph_format() = 0;
        /// Of the other types: the address, and the name to show for it.
        virtual const wchar_t* eaddr() = 0;
        virtual const wchar_t* eaddr_name() = 0;
        virtual const wchar_t* comment() = 0;
    };

    using stored_as::stored_as;

    std::unique_ptr<i_query_cardscan> open_query_cardscan() const;

    /// Lets an iterator over this table pass only the numbers that match the text (filter_phone) in their layout.
    void add_contact_phone_filter(qit_table_filter& scan, std::wstring_view text) const;

private:
    class query_cardscan;
};

/// What older files have in place of tbl_fil_contact, beside the web and mail columns of the branches.
class tbl_fil_phone : public stored_as<"fil_phone"> {
public:
    /// Walks the numbers of one branch: `find`, then `next`.
    class query_cardscan : public qit_table_idxfilter {
    public:
        explicit query_cardscan(const table_base& table) : qit_table_idxfilter(table, "fil") {}

        bool find(std::uint32_t fil) { return seek_key(fil); }
        const wchar_t* phone() { return m_phone.value().c_str(); }
        /// 0 for a telephone, anything else for a fax.
        std::uint32_t type() { return m_type.value(); }
        const wchar_t* comment() { return m_comment.value().c_str(); }

    private:
        text_field& m_phone = add_text("phone");
        number_field& m_type = add_number("type");
        text_field& m_comment = add_text("comment");
    };
    using i_query_cardscan = query_cardscan;

    using stored_as::stored_as;

    std::unique_ptr<i_query_cardscan> open_query_cardscan() const { return std::make_unique<query_cardscan>(*this); }

    /// As tbl_fil_contact::add_contact_phone_filter, with one layout for all numbers.
    void add_phone_filter(qit_table_filter& scan, std::wstring_view text) const;
};

/// The layouts of format_phone.
class tbl_phone_format : public stored_as<"phone_format"> {
public:
    class query_phone_format {
    public:
        explicit query_phone_format(const tbl_phone_format* table);

        /// Empty for a key that has no layout. The reference is good as long as the query.
        const std::wstring& format(std::uint32_t key);

    private:
        std::optional<text_reader> m_formats;
        std::map<std::uint32_t, std::wstring> m_cache;
    };
    using i_query_phone_format = query_phone_format;

    using stored_as::stored_as;

    /// Null stands for an empty table.
    static std::unique_ptr<i_query_phone_format> open_query_phone_format(const tbl_phone_format* table) {
        return std::make_unique<query_phone_format>(table);
    }

    /// Whether any layout has digits besides its placeholders.
    bool has_literal_digits() const;
};

/// The contacts of a file of any age; null when it has no branches.
std::unique_ptr<tbl_fil_contact::i_query_cardscan> open_contact_query(const table_set& tables);

} // namespace VeskData
