#include "stat/files/fields/Schema.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "core/text/RussianCase.h"
#include "stat/files/fields/XmlText.h"

#include <array>
#include <set>
#include <tinyxml.h>

namespace Stat::ExtStat {
namespace {

constexpr std::array<std::string_view, 3> kSections = {"table_id", "record_id", "record_content"};

FieldAttributes ReadField(const TiXmlElement& element) {
    if (element.ValueStr() != "field")
        throw std::runtime_error("Unknown field inside table_id");

    const char* description = element.GetText();
    FieldAttributes field{.description = AnsiToWide(Condensed(description ? description : ""))};
    for (const TiXmlAttribute* attribute = element.FirstAttribute(); attribute; attribute = attribute->Next()) {
        const std::string_view name = attribute->Name();
        if (name == "type")
            field.type = FieldTypeOf(attribute->Value());
        else if (name == "tag")
            field.tag = AnsiToWide(attribute->Value());
        else if (name == "agg")
            field.aggregation = AggregationOf(attribute->Value());
        else
            throw std::runtime_error("Unknown attribute in field description");
    }
    return field;
}

void CheckCountedField(const FieldAttributes& field) {
    if (field.aggregation == Aggregation::None)
        throw Tesvil::exception("Cannot use nonfunctional field in record_content fields");
    if (field.type == FieldType::String)
        throw Tesvil::exception("Cannot use string field in record_content fields");
    if (field.type >= FieldType::Date && field.aggregation == Aggregation::Sum)
        throw Tesvil::exception("Cannot use sum as function of date field");
}

SharedAttributes ReadSection(const TiXmlNode& section, std::set<std::wstring>& usedTags) {
    AttributeFieldSet fields;
    for (const TiXmlElement* element = section.FirstChildElement(); element; element = element->NextSiblingElement()) {
        const FieldAttributes& field = fields.emplace_back(ReadField(*element));
        if (!usedTags.insert(field.tag).second)
            throw Tesvil::exception("Non unique tag present");
        if (section.ValueStr() == kSections.back())
            CheckCountedField(field);
        else if (field.aggregation != Aggregation::None)
            throw Tesvil::exception("Cannot use functions in " + section.ValueStr() + " fields");
        if (field.type == FieldType::Unknown)
            throw std::runtime_error("Invalid stat field description");
    }
    return std::make_shared<const AttributeFieldSet>(std::move(fields));
}

CommonAttributeFieldSet ReadStructure(const TiXmlNode& structure) {
    std::array<SharedAttributes, kSections.size()> sections;
    std::set<std::wstring> usedTags;
    for (const TiXmlNode* node = structure.FirstChild(); node; node = node->NextSibling()) {
        const std::size_t index = std::ranges::find(kSections, node->ValueStr()) - kSections.begin();
        if (index == sections.size() || sections[index])
            throw std::runtime_error("Unknown node inside data_structure");
        sections[index] = ReadSection(*node, usedTags);
    }
    std::ranges::replace(sections, SharedAttributes(), std::make_shared<const AttributeFieldSet>());
    return {sections[0], sections[1], sections[2]};
}

std::wstring SectionXml(std::string_view name, const AttributeFieldSet& fields) {
    std::wstring xml;
    for (const FieldAttributes& field : fields)
        xml += field.ToXml();
    return xml.empty() ? xml : L'<' + AnsiToWide(name) + L'>' + xml + L"</" + AnsiToWide(name) + L'>';
}

} // namespace

bool CommonAttributeFieldSet::operator==(const CommonAttributeFieldSet& other) const {
    return *tableId == *other.tableId && *recordId == *other.recordId && *recordContent == *other.recordContent;
}

std::wstring CommonAttributeFieldSet::ToXml() const {
    return L"<data_structure>" + SectionXml(kSections[0], *tableId) + SectionXml(kSections[1], *recordId) +
           SectionXml(kSections[2], *recordContent) + L"</data_structure>";
}

CommonAttributeFieldSet XML2StatCollectorSchema(std::wstring_view text) {
    TiXmlDocument document;
    if (!ParseXml(document, text))
        throw std::runtime_error("Error in XML2StatCollectorSchema during XML parsing");

    const TiXmlNode* metadata = document.FirstChild("metadata");
    const TiXmlNode* structure = (metadata ? metadata : &document)->FirstChild("data_structure");
    if (!structure)
        throw Tesvil::exception("not found node: data_structure");
    return ReadStructure(*structure);
}

bool IsValidFormatId(std::string_view id) {
    return FoldedFormatId(id).find_first_not_of("abcdefghijklmnopqrstuvwxyz._") == std::string::npos;
}

std::string FoldedFormatId(std::string_view id) {
    return WideToAnsi(ToLowerRu(AnsiToWide(id)));
}

} // namespace Stat::ExtStat
