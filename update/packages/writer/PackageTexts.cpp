#include "update/packages/writer/PackageTexts.h"

#include "core/text/Conversion.h"
#include "update/packages/PackageCategory.h"
#include "update/packages/text/XmlElement.h"

namespace UpdateServerLib {
namespace {

using namespace V3;

std::string Line(const std::string& element) {
    return "  " + element + '\n';
}

/// The writer makes an item's element, or nothing. A list without elements is left out.
template <class Item, class Writer>
std::string List(const std::string& name, const std::vector<Item>& items, Writer write) {
    std::string elements;
    for (const Item& item : items)
        elements += write(item);
    return elements.empty() ? elements : Line('<' + name + '>' + elements + "</" + name + '>');
}

std::string CommonFields(const PackageInfo& package, DescriptionForm form) {
    std::string xml = Line(XmlElement("full_name", AnsiToWide(package.fullName)));
    xml += Line(XmlElement("title", package.title));
    xml += Line(XmlElement("issue", package.issue));
    if (!package.issueDate.empty())
        xml += Line(XmlElement("issue_date", package.issueDate));
    xml += Line(XmlElement("author", package.author));
    if (form != DescriptionForm::Mark)
        xml += Line(XmlElement("data_size", IntToWString(package.dataSize)));
    xml += Line(XmlElement("description", package.description));
    return xml + List("features", package.features, [](const auto& name) { return XmlElement("feature", name); });
}

std::string Requirements(const PackageInfo& package, std::string_view itemName) {
    return List("requirements", package.requirements, [&](const PackageRequirement& item) {
        return XmlElement(itemName, item.fullName, {{"op", item.op}, {"fwd", item.fwd ? L"true" : L"false"}});
    });
}

std::string Format2Fields(const PackageInfo& package) {
    return Requirements(package, "package") + List("categories", package.categories, [](const TitledId& category) {
               const std::wstring key = ComponentKey(CategoryFromName(category.id));
               return key.empty() ? std::string() : XmlElement("category", category.title, {{"catid", key}});
           });
}

std::string Format3Fields(const PackageInfo& package) {
    std::string xml = Line(XmlElement("file_name", package.fileName));
    xml += Requirements(package, "requirement");
    xml += List("categories", package.categories, [](const TitledId& category) {
        return XmlElement("category", {}, {{"id", category.id}, {"description", category.title}});
    });
    xml += List("package_platforms", package.platforms, [](const std::wstring& id) {
        return XmlElement("package_platform", {}, {{"id", id}});
    });
    xml += List("package_languages", package.languages, [](const TitledId& language) {
        return XmlElement("package_language", language.title, {{"id", language.id}});
    });
    return xml;
}

std::string HashAttributes(const FileHashInfo& file) {
    return "size=\"" + std::to_string(file.size) + "\" hash=\"" + file.hashType + "\" hash_value=\"" + file.hashValue +
           '"';
}

} // namespace

std::string MakeDescription(const PackageInfo& package, DescriptionForm form) {
    const bool isOld = form == DescriptionForm::Format2;
    std::string xml = isOld ? "<package_info version=\"2\">\n" : "<package_info version=\"3\">\n";
    xml += CommonFields(package, form);
    xml += isOld ? Format2Fields(package) : Format3Fields(package);
    return xml + "</package_info>\n";
}

std::string MakeSignFileText(const FileHashInfo& package) {
    return "<data_file " + HashAttributes(package) + " />\n";
}

std::string MakeDeltaHead(const PackageParsedName& delta, const FileHashInfo& source, const FileHashInfo& target) {
    const PackageParsedName sourceName(delta.name, delta.description, delta.sourceVersion);
    std::string xml = "<package_delta>\n";
    xml += Line(XmlElement("full_name", delta.GetFullNameW()));
    xml += Line(XmlElement("src_package", sourceName.GetFullNameW()));
    xml += Line("<src_file " + HashAttributes(source) + "/>");
    xml += Line("<dst_file " + HashAttributes(target) + "/>");
    return xml + "</package_delta>\n";
}

} // namespace UpdateServerLib
