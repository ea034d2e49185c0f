#include "plugins/notes/model/CollectionElement.h"

#include "plugins/notes/model/TextConversions.h"
#include "plugins/notes/model/XmlElements.h"

#include <algorithm>
#include <tinyxml.h>

namespace LumoNotes {
namespace {

void AppendCdata(TiXmlElement& parent, std::string_view content) {
    const auto text = new TiXmlText(std::string(content));
    text->SetCDATA(true);
    parent.LinkEndChild(text);
}

void SaveText(TiXmlElement& parent, const std::string& text) {
    constexpr std::string_view kEnd = "]]>";
    TiXmlElement& element = AppendElement(AppendElement(parent, "comment"), "text");
    std::size_t done = 0;
    for (std::size_t end; (end = text.find(kEnd, done)) != text.npos; done = end + kEnd.size() - 1)
        AppendCdata(element, std::string_view(text).substr(done, end + kEnd.size() - 1 - done));
    AppendCdata(element, std::string_view(text).substr(done));
}

std::wstring LoadText(const TiXmlElement& element) {
    std::string text;
    for (const TiXmlNode* child = element.FirstChild(); child; child = child->NextSibling())
        if (child->ToText())
            text += child->Value();
    return Utf8ToUtf16(text);
}

} // namespace

void CollectionElement::SetText(std::wstring text) {
    text.erase(text.find_last_not_of(L" \r\n\t") + 1);
    m_text = std::move(text);
}

bool CollectionElement::HasCategory(int category) const {
    return std::ranges::find(m_categories, category) != m_categories.end();
}

void CollectionElement::AddCategory(int category) {
    if (!HasCategory(category))
        m_categories.push_back(category);
}

bool CollectionElement::RemoveCategory(int category) {
    return std::erase(m_categories, category) != 0;
}

void CollectionElement::KeepCategoriesInRange(int low, int high) {
    std::erase_if(m_categories, [&](int category) { return category < low || category > high; });
}

void CollectionElement::Save(TiXmlElement& parent) const {
    AppendText(parent, "id", std::to_string(m_id));
    if (!m_text.empty())
        SaveText(parent, Utf16ToUtf8(m_text));
    if (m_categories.empty())
        return;
    TiXmlElement& marker = AppendElement(parent, "marker");
    for (const int category : m_categories)
        AppendText(marker, "color", std::to_string(category));
}

void CollectionElement::Load(const TiXmlElement& parent) {
    TiXmlHandle children(const_cast<TiXmlElement*>(&parent));
    if (const char* id = TextOf(children.FirstChildElement("id").ToElement()))
        m_id = ParseNumber(id);
    if (const TiXmlElement* text = children.FirstChildElement("comment").FirstChildElement("text").ToElement())
        SetText(LoadText(*text));
    const TiXmlElement* colour = children.FirstChildElement("marker").FirstChildElement("color").ToElement();
    for (; colour; colour = colour->NextSiblingElement())
        if (const char* category = TextOf(colour))
            AddCategory(ParseNumber(category));
}

bool operator==(const CollectionElement& one, const CollectionElement& other) {
    return one.m_text == other.m_text && std::ranges::is_permutation(one.m_categories, other.m_categories);
}

} // namespace LumoNotes
