#pragma once

#include <string>

class TiXmlDocument;

/// Parses UTF-8 from outside, up to its first zero byte. False when it is malformed, or has more than 5,000 elements
/// or 20,000 attributes.
bool TryParseXml(TiXmlDocument& document, const std::string& text);
