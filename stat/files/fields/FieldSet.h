#pragma once

#include "stat/files/fields/FieldAttributes.h"

#include <memory>
#include <vector>

namespace Stat::ExtStat {

/// The fields of one section of a schema, in their order.
using AttributeFieldSet = std::vector<FieldAttributes>;
using SharedAttributes = std::shared_ptr<const AttributeFieldSet>;

class FieldSet;

/// Values by their tags: a key or a whole record.
class IFieldSet {
public:
    virtual ~IFieldSet() = default;

    /// Both throw "invalid field tag". A failure changes nothing.
    virtual Variant GetValue(std::wstring_view tag) const = 0;
    virtual void SetValue(std::wstring_view tag, const VARIANT& value) = 0;

    /// The values of the section with these attributes, or equal ones; null when it has none.
    virtual const FieldSet* FindSection(const SharedAttributes& attributes) const = 0;
};

/// The values of one section: a table's key, a record's key, or what a record counts.
class FieldSet final : public IFieldSet {
public:
    /// With empty and zero values.
    explicit FieldSet(SharedAttributes attributes);
    /// With the values that Write has written.
    FieldSet(SharedAttributes attributes, Tesvil::memory_cursor& bytes);

    Variant GetValue(std::wstring_view tag) const override;
    void SetValue(std::wstring_view tag, const VARIANT& value) override;
    const FieldSet* FindSection(const SharedAttributes& attributes) const override;

    bool HasTag(std::wstring_view tag) const;
    bool IsOfAttributes(const SharedAttributes& attributes) const;

    /// Merges each of the other's values in by its field's function. Throws "Different field sets".
    void Aggregate(const FieldSet& other);

    /// Field by field; for sets of the same attributes.
    bool operator<(const FieldSet& other) const { return m_fields < other.m_fields; }

    void Write(std::string& bytes) const;

private:
    std::size_t IndexOf(std::wstring_view tag) const;

    SharedAttributes m_attributes;
    std::vector<StatField> m_fields;
};

/// A whole record: its key and what it counts.
class DoubleFieldSet final : public IFieldSet {
public:
    DoubleFieldSet(FieldSet first, FieldSet second) : m_first(std::move(first)), m_second(std::move(second)) {}

    Variant GetValue(std::wstring_view tag) const override;
    void SetValue(std::wstring_view tag, const VARIANT& value) override;
    const FieldSet* FindSection(const SharedAttributes& attributes) const override;

private:
    FieldSet m_first;
    FieldSet m_second;
};

} // namespace Stat::ExtStat
