#pragma once

#include "data/query/qit_table_idxfilter.h"

#include <cstdint>
#include <memory>

/// How a branch takes payment, and when it is open.
namespace VeskData {

class tbl_fil_payment : public stored_as<"fil_payment"> {
public:
    /// Walks the payment types of one branch: `find`, then `next`.
    class query_cardscan : public qit_table_idxfilter {
    public:
        explicit query_cardscan(const table_base& table) : qit_table_idxfilter(table, "fil") {}

        bool find(std::uint32_t fil) { return seek_key(fil); }
        /// A row of tbl_payment_type.
        std::uint32_t payment() { return m_payment.value(); }

    private:
        number_field& m_payment = add_number("payment");
    };
    using i_query_cardscan = query_cardscan;

    using stored_as::stored_as;

    std::unique_ptr<i_query_cardscan> open_query_cardscan() const { return std::make_unique<query_cardscan>(*this); }
};

class tbl_payment_type : public stored_as<"payment_type"> {
public:
    /// Reads the row of the last successful `go_to` or `next`.
    class query_payment_type : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        bool go_to(std::uint32_t row) { return seek(row); }
        const wchar_t* code() { return m_code.value().c_str(); }
        const wchar_t* name() { return m_name.value().c_str(); }
        const byte_string& pict() { return m_pict.value(); }

    private:
        text_field& m_code = add_text("code");
        text_field& m_name = add_text("name");
        bytes_field& m_pict = add_bytes("pict");
    };
    using i_query_payment_type = query_payment_type;

    using stored_as::stored_as;

    std::unique_ptr<i_query_payment_type> open_query_payment_type() const {
        return std::make_unique<query_payment_type>(*this);
    }
};

class tbl_wrk_time : public stored_as<"wrk_time"> {
public:
    class query : public row_query {
    public:
        using row_query::row_query;

        /// The text that WorkTimeWeek parses; null for a row that does not exist.
        const wchar_t* schedule(std::uint32_t key) { return m_schedule.at_or_null(key); }

    private:
        text_reader m_schedule{table(), "schedule"};
    };
    using i_query = query;

    using stored_as::stored_as;

    std::unique_ptr<i_query> open_query() const { return std::make_unique<query>(*this); }
};

} // namespace VeskData
