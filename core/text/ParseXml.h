#pragma once

#include <string>

class TiXmlDocument;
class TiXmlElement;
class TiXmlNode;

/// Parses UTF-8 from outside, up to its first zero byte. False when it is malformed, or has more than 5,000 elements
/// or 20,000 attributes.
bool TryParseXml(TiXmlDocument& document, const std::string& text);

/// The first child element of that name. Throws Tesvil::exception with the complaint when there is none.
const TiXmlElement& RequiredChild(const TiXmlNode& parent, const std::string& name, const std::string& complaint);
