#pragma once

#include "core/file/MemoryCursor.h"
#include "platform/objects/Variant.h"

#include <compare>
#include <string>
#include <variant>

namespace Stat::ExtStat {

enum class FieldType { Unknown, String, Uint, Int, Date, Time, TimeStamp };
enum class Aggregation { None, Min, Max, Sum };

/// Unknown and None for any other name.
FieldType FieldTypeOf(std::string_view name);
Aggregation AggregationOf(std::string_view name);

/// The value of one field. All three kinds of dates are a DATE, which is never NaN.
using StatField = std::variant<std::wstring, std::uint32_t, std::int32_t, DATE>;

/// What one field of a format is, and all that follows from its type.
struct FieldAttributes {
    Aggregation aggregation = Aggregation::None;
    FieldType type = FieldType::Unknown;
    std::wstring tag;
    std::wstring description;

    auto operator<=>(const FieldAttributes&) const = default;

    /// The element "field" of a schema.
    std::wstring ToXml() const;

    /// Empty or zero.
    StatField CreateField() const;

    /// Numbers are converted, or throw _com_error. Texts and dates must come as such: "Type mismatch".
    StatField FromVariant(const VARIANT& value) const;
    Variant ToVariant(const StatField& field) const;

    /// Sums wrap round.
    void Aggregate(StatField& field, const StatField& other) const;

    /// Times are rounded to seconds.
    void Write(std::string& bytes, const StatField& field) const;
    StatField Read(Tesvil::memory_cursor& bytes) const;
};

} // namespace Stat::ExtStat
