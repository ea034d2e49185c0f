#include "stat/files/fields/FieldSet.h"

#include "core/Exceptions.h"

namespace Stat::ExtStat {

FieldSet::FieldSet(SharedAttributes attributes) : m_attributes(std::move(attributes)) {
    m_fields.reserve(m_attributes->size());
    for (const FieldAttributes& field : *m_attributes)
        m_fields.push_back(field.CreateField());
}

FieldSet::FieldSet(SharedAttributes attributes, Tesvil::memory_cursor& bytes) : m_attributes(std::move(attributes)) {
    m_fields.reserve(m_attributes->size());
    for (const FieldAttributes& field : *m_attributes)
        m_fields.push_back(field.Read(bytes));
}

Variant FieldSet::GetValue(std::wstring_view tag) const {
    const std::size_t index = IndexOf(tag);
    return (*m_attributes)[index].ToVariant(m_fields[index]);
}

void FieldSet::SetValue(std::wstring_view tag, const VARIANT& value) {
    const std::size_t index = IndexOf(tag);
    m_fields[index] = (*m_attributes)[index].FromVariant(value);
}

const FieldSet* FieldSet::FindSection(const SharedAttributes& attributes) const {
    return IsOfAttributes(attributes) ? this : nullptr;
}

bool FieldSet::HasTag(std::wstring_view tag) const {
    return std::ranges::find(*m_attributes, tag, &FieldAttributes::tag) != m_attributes->end();
}

bool FieldSet::IsOfAttributes(const SharedAttributes& attributes) const {
    return attributes == m_attributes || *attributes == *m_attributes;
}

void FieldSet::Aggregate(const FieldSet& other) {
    if (!other.IsOfAttributes(m_attributes))
        throw Tesvil::exception("Different field sets");
    for (std::size_t index = 0; index < m_fields.size(); ++index)
        (*m_attributes)[index].Aggregate(m_fields[index], other.m_fields[index]);
}

void FieldSet::Write(std::string& bytes) const {
    for (std::size_t index = 0; index < m_fields.size(); ++index)
        (*m_attributes)[index].Write(bytes, m_fields[index]);
}

std::size_t FieldSet::IndexOf(std::wstring_view tag) const {
    const auto found = std::ranges::find(*m_attributes, tag, &FieldAttributes::tag);
    if (found == m_attributes->end())
        throw std::runtime_error("invalid field tag");
    return found - m_attributes->begin();
}

Variant DoubleFieldSet::GetValue(std::wstring_view tag) const {
    return (m_first.HasTag(tag) ? m_first : m_second).GetValue(tag);
}

void DoubleFieldSet::SetValue(std::wstring_view tag, const VARIANT& value) {
    (m_first.HasTag(tag) ? m_first : m_second).SetValue(tag, value);
}

const FieldSet* DoubleFieldSet::FindSection(const SharedAttributes& attributes) const {
    return m_first.IsOfAttributes(attributes) ? &m_first : m_second.FindSection(attributes);
}

} // namespace Stat::ExtStat
