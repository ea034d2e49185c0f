#pragma once

#include "data/query/qit_table_idxfilter.h"

#include <cstdint>
#include <memory>

/// The level-3 rubrics that organisations and branches are listed under.
namespace VeskData {

namespace itf_rub {

/// Walks the rubrics of one organisation or branch: `find`, then `next`.
class i_query_rub : public qit_table_idxfilter {
public:
    using qit_table_idxfilter::qit_table_idxfilter;

    bool find(std::uint32_t key) { return seek_key(key); }
    std::uint32_t rub() { return m_rub.value(); }

private:
    number_field& m_rub = add_number("rub");
};

} // namespace itf_rub

class tbl_org_rub : public stored_as<"org_rub"> {
public:
    using query = itf_rub::i_query_rub;

    using stored_as::stored_as;

    std::unique_ptr<query> open_query() const { return std::make_unique<query>(*this, "org"); }
};

/// What a branch has besides the rubrics of its organisation.
class tbl_fil_rub : public stored_as<"fil_rub"> {
public:
    using query = itf_rub::i_query_rub;

    using stored_as::stored_as;

    std::unique_ptr<query> open_query() const { return std::make_unique<query>(*this, "fil"); }
};

} // namespace VeskData
