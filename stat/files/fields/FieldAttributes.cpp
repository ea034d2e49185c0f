#include "stat/files/fields/FieldAttributes.h"

#include "core/Exceptions.h"
#include "core/file/Compressed.h"
#include "core/file/CompressedWriter.h"
#include "core/text/Conversion.h"
#include "core/text/Escaping.h"

#include <cmath>

using namespace Tesvil;

namespace Stat::ExtStat {
namespace {

// By the values of the enumerations.
constexpr std::string_view kTypeNames[] = {"", "string", "uint", "int", "date", "time", "datetime"};
constexpr std::string_view kAggregationNames[] = {"", "min", "max", "sum"};

constexpr std::uint32_t kSecondsPerDay = 24 * 60 * 60;
/// What a file's day numbers can hold.
constexpr DATE kMostDays = 0xFFFFFFFF;

template <class Enum>
Enum Named(std::span<const std::string_view> names, std::string_view name) {
    const auto found = std::ranges::find(names, name);
    return found == names.end() ? Enum{} : static_cast<Enum>(found - names.begin());
}

std::wstring Attribute(const std::wstring& name, std::wstring_view value) {
    return L' ' + name + L"=\"" + XmlEscape(value) + L'"';
}

void RequireType(bool isRight) {
    if (!isRight)
        throw Tesvil::exception("Type mismatch");
}

DATE DateOf(const VARIANT& value) {
    RequireType(value.vt == VT_DATE && std::abs(value.date) <= kMostDays);
    return value.date;
}

DATE FractionOf(DATE date) {
    return date - std::trunc(date);
}

std::uint32_t DaysOf(DATE date) {
    return static_cast<std::uint32_t>(static_cast<std::int64_t>(date));
}

/// The last half second of a day stays in it.
std::uint32_t SecondsOf(DATE time) {
    const auto seconds = static_cast<std::uint32_t>(std::llround(std::abs(time) * kSecondsPerDay));
    return std::abs(time) < 1 ? std::min(seconds, kSecondsPerDay - 1) : seconds;
}

DATE TimeOf(std::uint32_t seconds) {
    return static_cast<DATE>(seconds) / kSecondsPerDay;
}

} // namespace

FieldType FieldTypeOf(std::string_view name) {
    return Named<FieldType>(kTypeNames, name);
}

Aggregation AggregationOf(std::string_view name) {
    return Named<Aggregation>(kAggregationNames, name);
}

std::wstring FieldAttributes::ToXml() const {
    std::wstring xml = L"<field" + Attribute(L"type", AnsiToWide(kTypeNames[static_cast<int>(type)]));
    xml += Attribute(L"tag", tag);
    if (aggregation != Aggregation::None)
        xml += Attribute(L"agg", AnsiToWide(kAggregationNames[static_cast<int>(aggregation)]));
    return xml + L'>' + XmlEscape(description) + L"</field>";
}

StatField FieldAttributes::CreateField() const {
    switch (type) {
    case FieldType::String: return std::wstring();
    case FieldType::Uint: return std::uint32_t{0};
    case FieldType::Int: return std::int32_t{0};
    default: return DATE{0};
    }
}

StatField FieldAttributes::FromVariant(const VARIANT& value) const {
    switch (type) {
    case FieldType::String:
        RequireType(value.vt == VT_BSTR && value.bstrVal);
        return std::wstring(BstrView(value.bstrVal));
    case FieldType::Uint: return Variant(value).As(VT_UINT).uintVal;
    case FieldType::Int: return Variant(value).As(VT_INT).intVal;
    case FieldType::Date: return std::trunc(DateOf(value));
    case FieldType::Time: return FractionOf(DateOf(value));
    default: return DateOf(value);
    }
}

Variant FieldAttributes::ToVariant(const StatField& field) const {
    switch (type) {
    case FieldType::String: return std::get<std::wstring>(field);
    case FieldType::Uint: return VARIANT{.vt = VT_UINT, .uintVal = std::get<std::uint32_t>(field)};
    case FieldType::Int: return VARIANT{.vt = VT_INT, .intVal = std::get<std::int32_t>(field)};
    default: return VARIANT{.vt = VT_DATE, .date = std::get<DATE>(field)};
    }
}

void FieldAttributes::Aggregate(StatField& field, const StatField& other) const {
    switch (aggregation) {
    case Aggregation::None: return;
    case Aggregation::Min: field = std::min(field, other); return;
    case Aggregation::Max: field = std::max(field, other); return;
    case Aggregation::Sum: break;
    }
    if (type == FieldType::Uint)
        std::get<std::uint32_t>(field) += std::get<std::uint32_t>(other);
    else if (type == FieldType::Int)
        field = static_cast<std::int32_t>(std::int64_t{std::get<std::int32_t>(field)} + std::get<std::int32_t>(other));
    else
        throw std::runtime_error("invalid operation");
}

void FieldAttributes::Write(std::string& bytes, const StatField& field) const {
    switch (type) {
    case FieldType::String: return append_wide_string(bytes, std::get<std::wstring>(field));
    case FieldType::Uint: return append_compressed_integral(bytes, std::get<std::uint32_t>(field));
    case FieldType::Int: return append_little_endian<std::int32_t>(bytes, std::get<std::int32_t>(field));
    case FieldType::Date: return append_compressed_integral(bytes, DaysOf(std::get<DATE>(field)));
    case FieldType::Time: return append_compressed_integral(bytes, SecondsOf(std::get<DATE>(field)));
    default:
        append_compressed_integral(bytes, DaysOf(std::get<DATE>(field)));
        append_compressed_integral(bytes, SecondsOf(FractionOf(std::get<DATE>(field))));
    }
}

StatField FieldAttributes::Read(memory_cursor& bytes) const {
    switch (type) {
    case FieldType::String: return read_wide_string(bytes);
    case FieldType::Uint: return read_compressed_integral(bytes);
    case FieldType::Int: return read_little_endian<std::int32_t>(bytes);
    case FieldType::Date: return static_cast<DATE>(read_compressed_integral(bytes));
    case FieldType::Time: return TimeOf(read_compressed_integral(bytes));
    default:
        const DATE day = read_compressed_integral(bytes);
        return day + TimeOf(read_compressed_integral(bytes) % kSecondsPerDay);
    }
}

} // namespace Stat::ExtStat
