#pragma once

#include "feedback/card/CardModel.h"

#include <tuple>

namespace Feedback {

// All fields of a record. Kept drafts have them in this order.

inline auto FieldsOf(Organization& record) {
    return std::tie(record.comment, record.caption, record.stable_id);
}
inline auto FieldsOf(OrganizationRubrics& record) {
    return std::tie(record.comment);
}
inline auto FieldsOf(OrganizationRubric& record) {
    return std::tie(record.stable_id, record.name, record.index);
}
inline auto FieldsOf(Branches&) {
    return std::tie();
}
inline auto FieldsOf(Branch& record) {
    return std::tie(record.comment, record.address, record.office, record.description);
}
inline auto FieldsOf(ContactGroups&) {
    return std::tie();
}
inline auto FieldsOf(ContactGroup& record) {
    return std::tie(record.comment, record.caption);
}
inline auto FieldsOf(Contact& record) {
    return std::tie(record.comment, record.type, record.value, record.additional, record.description);
}
inline auto FieldsOf(Hours& record) {
    return std::tie(record.comment, record.schedule, record.work_comment);
}
inline auto FieldsOf(PaymentTypes& record) {
    return std::tie(record.comment, record.types);
}

/// Calls `visit` with the first field of each record, then with the second of each, and so on.
template <std::size_t I = 0, class Visit, class Record, class... Records>
void VisitFields(const Visit& visit, Record& first, Records&... others) {
    if constexpr (I < std::tuple_size_v<decltype(FieldsOf(first))>) {
        visit(std::get<I>(FieldsOf(first)), std::get<I>(FieldsOf(others))...);
        VisitFields<I + 1>(visit, first, others...);
    }
}

} // namespace Feedback
