#include "update/protocol/answers/XmlAnswers.h"

#include "core/text/ParseXml.h"
#include "update/packages/text/ParseXml.h"
#include "update/protocol/answers/AcceptName.h"

#include <tinyxml.h>

namespace UpdateServerLib {
namespace {

const TiXmlElement& RootElement(const TiXmlDocument& document, const std::string& name) {
    return RequiredChild(document, name, "не найден базовый элемент " + name);
}

std::string ReadElementText(const TiXmlElement& parent, const char* name) {
    const TiXmlElement* child = parent.FirstChildElement(name);
    if (!child || !child->GetText())
        throw Tesvil::exception(std::string("элемент не найден или пустой: ") + name);
    return child->GetText();
}

} // namespace

std::vector<std::string> ParsePackagesXml(const std::string& text) try {
    TiXmlDocument document;
    ParseXmlOrThrow(document, text);

    std::vector<std::string> names;
    const TiXmlElement* package = RootElement(document, "packages").FirstChildElement("package");
    for (; package; package = package->NextSiblingElement("package"))
        if (const char* name = package->Attribute("full_name"); name && AcceptName(name))
            names.push_back(name);
    return names;
} catch (const Tesvil::exception& error) {
    throw Tesvil::exception(std::string("Ошибка при разборе packages: ") + error.what());
}

ServerInfo ParseServerInfo(const std::string& text) try {
    TiXmlDocument document;
    if (!TryParseXml(document, text))
        throw Tesvil::exception("ошибка при разборе XML: " + text);

    const TiXmlElement& root = RootElement(document, "server_info");
    ServerInfo info;
    info.tag = ReadElementText(root, "tag");
    info.name = ReadElementText(root, "name");
    info.city = ReadElementText(root, "city");
    info.organization = ReadElementText(root, "organization");

    const TiXmlElement& contact = RequiredChild(root, "contact_info", "не найден элемент contact_info");
    info.phone = ReadElementText(contact, "phone");
    info.person = ReadElementText(contact, "person");
    return info;
} catch (const Tesvil::exception& error) {
    throw Tesvil::exception(std::string("Ошибка при разборе server info: ") + error.what());
}

} // namespace UpdateServerLib
