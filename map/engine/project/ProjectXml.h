#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace jqMap {

/// An element of a project description (ProjectSchema.h). Texts keep the bytes that they have in the map data.
struct XmlNode {
    std::string name;
    std::map<std::string, std::string, std::less<>> attributes;
    std::vector<XmlNode> children;
};

/// The root element. Raises jqcmp::JqException when the text is not well-formed or is nested absurdly deep.
XmlNode ParseProjectXml(const std::string& text);
/// The text that parses as the given element.
std::string FormatProjectXml(const XmlNode& root);

/// The value of the attribute with exactly that name, or null.
const std::string* FindAttributeNode(const XmlNode& node, std::string_view name);

std::string GetTextAttribute(const XmlNode& node, std::string_view name, std::string_view absent = {});
/// "true", "yes" and "1" are true, in any case; every other value is false.
bool GetBoolAttribute(const XmlNode& node, std::string_view name, bool absent);
/// For these two a value that is no number counts as absent.
int GetIntAttribute(const XmlNode& node, std::string_view name, int absent, int base = 10);
double GetDoubleAttribute(const XmlNode& node, std::string_view name, double absent);

} // namespace jqMap
