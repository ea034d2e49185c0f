#include "update/packages/PackageInfo.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "core/text/ParseXml.h"
#include "update/packages/PackageCategory.h"
#include "update/packages/text/Numbers.h"
#include "update/packages/text/ParseXml.h"

#include <tinyxml.h>

namespace UpdateServerLib::V3 {
namespace {

std::wstring Decode(const char* text) {
    return text ? DecodeUtf8Text(text) : std::wstring();
}

const TiXmlElement& RequiredChild(const TiXmlElement& parent, const std::string& name) {
    return ::RequiredChild(parent, name, "В файле описания пакета не найдена секция: " + name);
}

std::wstring TextOfChild(const TiXmlElement& parent, const std::string& name) {
    return Decode(RequiredChild(parent, name).GetText());
}

std::vector<const TiXmlElement*> ItemsOf(const TiXmlElement& root, const char* listName, const char* itemName) {
    std::vector<const TiXmlElement*> items;
    const TiXmlElement* list = root.FirstChildElement(listName);
    for (auto item = list ? list->FirstChildElement(itemName) : nullptr; item;
         item = item->NextSiblingElement(itemName))
        items.push_back(item);
    return items;
}

std::wstring RequiredAttribute(const TiXmlElement& item, const std::string& name) {
    const char* value = item.Attribute(name.c_str());
    if (!value)
        throw Tesvil::exception("Не найден обязательный аттрибут " + name + " в " + item.ValueStr());
    return Decode(value);
}

std::wstring RequiredText(const TiXmlElement& item) {
    if (!item.GetText())
        throw Tesvil::exception("В тэге " + item.ValueStr() + " не найдено значение");
    return Decode(item.GetText());
}

bool IsForward(const TiXmlElement& requirement) {
    return Decode(requirement.Attribute("fwd")) == L"true";
}

void ReadCommon(const TiXmlElement& root, PackageInfo& package, bool lenient) {
    package.fullName = WideToAnsi(TextOfChild(root, "full_name"));
    package.parsedName = ParsePackageFullName(package.fullName);
    package.title = TextOfChild(root, "title");
    package.issue = TextOfChild(root, "issue");
    if (const TiXmlElement* date = root.FirstChildElement("issue_date"))
        package.issueDate = Decode(date->GetText());
    package.author = TextOfChild(root, "author");
    if (!lenient || root.FirstChildElement("data_size"))
        package.dataSize = ParseLeadingInteger(WideToAnsi(TextOfChild(root, "data_size")));
    package.description = TextOfChild(root, "description");

    for (const TiXmlElement* item : ItemsOf(root, "features", "feature")) {
        if (std::wstring feature = Decode(item->GetText()); !feature.empty())
            package.features.push_back(std::move(feature));
    }
}

void ReadOldRequirements(const TiXmlElement& root, const char* itemName, PackageInfo& package) {
    for (const TiXmlElement* item : ItemsOf(root, "requirements", itemName)) {
        const std::wstring name = Decode(item->GetText());
        const std::wstring op = Decode(item->Attribute("op"));
        if (!name.empty())
            package.requirements.push_back({name, op.empty() ? L"eq" : op, IsForward(*item)});
    }
}

void ReadOldCategories(const TiXmlElement& root, const char* itemName, const char* keyName, PackageInfo& package) {
    for (const TiXmlElement* item : ItemsOf(root, "categories", itemName)) {
        const PackageCategory category = CategoryFromComponentKey(RequiredAttribute(*item, keyName));
        if (category != PackageCategory::None)
            package.categories.push_back({CategoryName(category), Decode(item->GetText())});
    }
}

void ReadFormat2(const TiXmlElement& root, PackageInfo& package) {
    ReadOldRequirements(root, "package", package);
    ReadOldRequirements(root, "feature", package);
    ReadOldCategories(root, "category", "catid", package);
    ReadOldCategories(root, "meta_category", "metaid", package);

    if (package.platforms.empty())
        package.platforms.push_back(PlatformName(PackagePlatform::Win32));
    if (package.languages.empty())
        package.languages.push_back({L"ru", L"RU"});
}

void ReadFormat3(const TiXmlElement& root, PackageInfo& package) {
    package.fileName = TextOfChild(root, "file_name");
    for (const TiXmlElement* item : ItemsOf(root, "requirements", "requirement")) {
        const std::wstring op = RequiredAttribute(*item, "op");
        package.requirements.push_back({RequiredText(*item), op, IsForward(*item)});
    }
    for (const TiXmlElement* item : ItemsOf(root, "categories", "category")) {
        const std::wstring id = RequiredAttribute(*item, "id");
        package.categories.push_back({id, RequiredAttribute(*item, "description")});
    }
    for (const TiXmlElement* item : ItemsOf(root, "package_platforms", "package_platform"))
        package.platforms.push_back(RequiredAttribute(*item, "id"));
    for (const TiXmlElement* item : ItemsOf(root, "package_languages", "package_language")) {
        const std::wstring id = RequiredAttribute(*item, "id");
        package.languages.push_back({id, RequiredText(*item)});
    }
}

} // namespace

int ParsePackageInfoXml(const std::string& text, PackageInfo& package, bool lenient) {
    TiXmlDocument document;
    ParseXmlOrThrow(document, text);
    const TiXmlElement* root = document.FirstChildElement("package_info");
    if (!root)
        throw Tesvil::exception("В файле описания пакета не найдена секция package_info");

    int format = 2;
    root->QueryIntAttribute("version", &format);
    if (format != 2 && format != 3)
        throw Tesvil::exception("Не поддерживаемая версия info файла" + std::to_string(format));

    ReadCommon(*root, package, lenient);
    if (format == 2) {
        ReadFormat2(*root, package);
        return 1;
    }
    ReadFormat3(*root, package);
    return 2;
}

} // namespace UpdateServerLib::V3
