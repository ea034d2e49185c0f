#include "plugins/layers/kml/TKMLMapping.h"

#include <boost/algorithm/string/trim.hpp>

namespace LumoLayer {

TKMLMapping::TKMLMapping(TKMLMapping& outer, std::wstring_view name)
    : m_object(outer.m_object), m_writer(outer.m_writer), m_outer(&outer), m_name(name) {
    if (IsLoading())
        m_own = outer.FindChild(name);
    m_element = m_own.get();
}

namespace {

/// Some programs write a value on lines of its own.
std::wstring WithoutLinesAround(std::wstring text) {
    const auto isLineEnd = [](wchar_t unit) { return unit == L'\n' || unit == L'\r'; };
    if (!text.empty() && (isLineEnd(text.front()) || isLineEnd(text.back())))
        boost::trim(text);
    return text;
}

} // namespace

void TKMLMapping::Texts(std::initializer_list<Named> texts) {
    for (const auto& [name, value] : texts) {
        if (IsLoading())
            value = m_element ? WithoutLinesAround(m_element->GetFieldValueEx(name)) : std::wstring();
        else if (!value.empty())
            Target().AddField(name, value);
    }
}

void TKMLMapping::Text(std::wstring_view name, SharedText& value) {
    std::wstring text;
    if (IsLoading()) {
        Text(name, text);
        value = std::move(text);
    } else if (!value.empty()) {
        Target().AddField(name, value);
    }
}

void TKMLMapping::RareText(std::wstring_view name, std::unique_ptr<std::wstring>& value) {
    std::wstring text = value ? std::move(*value) : std::wstring();
    Text(name, text);
    value = text.empty() ? nullptr : std::make_unique<std::wstring>(std::move(text));
}

void TKMLMapping::LastText(std::wstring_view name, std::wstring& value) {
    if (!IsLoading())
        return Text(name, value);
    value.clear();
    ForEachChild([&](TXMLObject* child) {
        if (child && Platform::EqualInAnyCase(child->NodeName(), name))
            value = child->AsString();
    });
}

void TKMLMapping::CData(std::wstring_view name, std::wstring& value) {
    if (IsLoading())
        return Text(name, value);
    XmlWriter& target = Target();
    target.Begin(name);
    target.AddCData(value);
    target.End();
}

void TKMLMapping::Attributes(std::initializer_list<Named> attributes) {
    constexpr std::size_t kLongest = 16 << 10; // as of strangers' values
    for (const auto& [name, value] : attributes) {
        if (IsLoading())
            value = m_element ? m_element->GetAttributeValueEx(name).substr(0, kLongest) : std::wstring();
        else if (!value.empty())
            Target().AddAttribute(name, value);
    }
}

void TKMLMapping::Content(std::wstring& value) {
    if (IsLoading())
        value = m_element ? m_element->AsString() : std::wstring();
    else if (!value.empty())
        Target().AddText(value);
}

void TKMLMapping::Content(std::vector<TKMLCoordinate>& tuples) {
    if (IsLoading())
        tuples = m_element ? TextToCoordinates(m_element->Utf8Text()) : std::vector<TKMLCoordinate>();
    else if (!tuples.empty())
        Target().AddPlainText(CoordinatesToText(tuples));
}

void TKMLMapping::Group(std::wstring_view name, const std::function<void(TKMLMapping&)>& content, bool isAlways) {
    TKMLMapping group(*this, name);
    if (isAlways && !IsLoading())
        group.Target();
    content(group);
    if (group.m_isBegun)
        m_writer->End();
}

void TKMLMapping::ForEachChild(const std::function<void(TXMLObject*)>& visit) {
    if (!m_element)
        return;
    m_element->ResetIterator();
    while (const std::unique_ptr<TXMLItem> child = m_element->Next())
        visit(dynamic_cast<TXMLObject*>(child.get()));
}

std::unique_ptr<TXMLObject> TKMLMapping::FindChild(std::wstring_view name) const {
    return m_element ? m_element->FindChild(name) : nullptr;
}

void TKMLMapping::Write(TKMLObject* object, std::wstring_view name) {
    if (object)
        object->WriteNode(Target(), name);
}

XmlWriter& TKMLMapping::Target() {
    if (m_outer && !std::exchange(m_isBegun, true))
        m_outer->Target().Begin(m_name);
    return *m_writer;
}

} // namespace LumoLayer
