#include "map/engine/project/ProjectXml.h"

#include "core/text/Conversion.h"
#include "map/engine/data/JqException.h"

#include <algorithm>
#include <charconv>
#include <strings.h>
#include <tinyxml.h>

namespace jqMap {
namespace {

constexpr int kMaxDepth = 32;
// The parser recurses once for each open element, so their number is what bounds its stack.
constexpr int kMaxTags = 10000;

[[noreturn]] void Refuse(const char* reason) {
    throw jqcmp::JqException(L"Invalid project description: " + AnsiToWide(reason));
}

XmlNode ToNode(const TiXmlElement& element, int depth) {
    if (depth > kMaxDepth)
        Refuse("nested too deep");
    XmlNode node{element.Value()};
    for (auto* attribute = element.FirstAttribute(); attribute; attribute = attribute->Next())
        node.attributes.emplace(attribute->Name(), attribute->Value());
    for (auto* child = element.FirstChildElement(); child; child = child->NextSiblingElement())
        node.children.push_back(ToNode(*child, depth + 1));
    return node;
}

TiXmlElement ToElement(const XmlNode& node) {
    TiXmlElement element(node.name.c_str());
    for (const auto& [name, value] : node.attributes)
        element.SetAttribute(name.c_str(), value.c_str());
    for (const XmlNode& child : node.children)
        element.InsertEndChild(ToElement(child));
    return element;
}

template <class Number, class... Format>
Number GetNumberAttribute(const XmlNode& node, std::string_view name, Number absent, Format... format) {
    if (const std::string* text = FindAttributeNode(node, name))
        std::from_chars(text->data(), text->data() + text->size(), absent, format...);
    return absent;
}

} // namespace

XmlNode ParseProjectXml(const std::string& text) {
    if (std::ranges::count(text, '<') > kMaxTags)
        Refuse("too many elements");
    TiXmlDocument document;
    document.Parse(text.c_str(), nullptr, TIXML_ENCODING_LEGACY);
    if (document.Error() || !document.RootElement())
        Refuse(document.ErrorDesc());
    return ToNode(*document.RootElement(), 0);
}

std::string FormatProjectXml(const XmlNode& root) {
    TiXmlPrinter printer;
    ToElement(root).Accept(&printer);
    return printer.CStr();
}

const std::string* FindAttributeNode(const XmlNode& node, std::string_view name) {
    const auto found = node.attributes.find(name);
    return found == node.attributes.end() ? nullptr : &found->second;
}

std::string GetTextAttribute(const XmlNode& node, std::string_view name, std::string_view absent) {
    const std::string* text = FindAttributeNode(node, name);
    return text ? *text : std::string(absent);
}

bool GetBoolAttribute(const XmlNode& node, std::string_view name, bool absent) {
    const std::string* text = FindAttributeNode(node, name);
    if (!text)
        return absent;
    return *text == "1" || strcasecmp(text->c_str(), "true") == 0 || strcasecmp(text->c_str(), "yes") == 0;
}

int GetIntAttribute(const XmlNode& node, std::string_view name, int absent, int base) {
    return GetNumberAttribute(node, name, absent, base);
}

double GetDoubleAttribute(const XmlNode& node, std::string_view name, double absent) {
    return GetNumberAttribute(node, name, absent);
}

} // namespace jqMap
