#include "update/packages/text/ParseXml.h"

#include "core/Exceptions.h"
#include "core/text/ParseXml.h"

void UpdateServerLib::ParseXmlOrThrow(TiXmlDocument& document, const std::string& text) {
    if (!TryParseXml(document, text))
        throw Tesvil::exception("Ошибка при разборе XML: " + text);
}
