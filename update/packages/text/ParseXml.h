#pragma once

#include <string>

class TiXmlDocument;

namespace UpdateServerLib {

/// TryParseXml of core/text/ParseXml.h; throws Tesvil::exception "Ошибка при разборе XML: " and the text.
void ParseXmlOrThrow(TiXmlDocument& document, const std::string& text);

} // namespace UpdateServerLib
