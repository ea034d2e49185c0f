#include "api/host/plugins/PluginDescription.h"

#include "core/Exceptions.h"
#include "core/fs/Path.h"
#include "core/text/Conversion.h"
#include "core/text/ParseXml.h"
#include "core/text/Utf8.h"
#include "map/engine/device/JQRaster.h"
#include "platform/files/FileContent.h"
#include "platform/objects/ClassObjects.h"

#include <tinyxml.h>

namespace {

constexpr std::wstring_view kSupportedApis[] = {L"API-1.0", L"API-1.1",  L"API-1.1a",
                                                L"API-1.2", L"API-1.2a", L"API-1.3"};

/// Runs a reader, whose errors get the heading; those of COM stay as they are.
void ReadAs(const wchar_t* heading, const std::function<void()>& read) {
    try {
        read();
    } catch (const _com_error&) {
        throw;
    } catch (const std::exception& error) {
        throw tstd::umsgexception(heading + AnsiToWide(error.what()));
    }
}

const TiXmlElement& ParseRoot(TiXmlDocument& document, const std::string& text) {
    if (!TryParseXml(document, text))
        throw Tesvil::exception("неправильный синтаксис");
    return RequiredChild(document, "vesk_plugin_info", "не найден базовый элемент - vesk_plugin_info");
}

/// Null for a missing element too.
const char* RawTextOf(const TiXmlElement* element) {
    return element ? element->GetText() : nullptr;
}

std::wstring TextOf(const TiXmlElement& element) {
    return element.GetText() ? Utf8ToWide(element.GetText()) : L"";
}

/// Skips what is not of the alphabet, and ends at the first "=".
std::vector<BYTE> DecodeBase64(std::string_view text) {
    constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::vector<BYTE> bytes;
    std::size_t bits = 0;
    int count = 0;
    for (const char letter : text.substr(0, text.find('='))) {
        const std::size_t value = kAlphabet.find(letter);
        if (value == kAlphabet.npos)
            continue;
        bits = bits << 6 | value;
        if ((count += 6) >= 8)
            bytes.push_back(static_cast<BYTE>(bits >> (count -= 8)));
    }
    return bytes;
}

void ReadIcon(const TiXmlElement* element, std::shared_ptr<jqMap::JQRaster>& icon) {
    if (const char* text = RawTextOf(element ? element->FirstChildElement("icon_data") : nullptr)) {
        const std::vector<BYTE> bytes = DecodeBase64(text);
        icon = std::make_shared<jqMap::JQRaster>(bytes.data(), static_cast<int>(bytes.size()));
    }
}

} // namespace

PluginDescription::PluginDescription(std::wstring descriptorPath) : m_descriptorPath(std::move(descriptorPath)) {
    ReadAs(L"Ошибка при разборе XML-файла плагина: ", [this] { Parse(); });
}

void PluginDescription::Parse() {
    TiXmlDocument document;
    const TiXmlElement& root = ParseRoot(document, Platform::ReadFileContent(m_descriptorPath).value_or(""));
    ParseModule(root);
    ParseCommon(root, true);
}

void PluginDescription::ParseModule(const TiXmlElement& root) {
    if (const TiXmlElement* library = root.FirstChildElement("module_dll")) {
        const char* path = library->Attribute("path");
        if (!path)
            throw Tesvil::exception("не найден атрибут path в элементе module_dll");
        m_modulePath = BesideDescriptor(Utf8ToWide(path));
        return;
    }

    const TiXmlElement& module = RequiredChild(root, "module_com", "не найден элемент module_dll или module_com");
    if (const char* classId = module.Attribute("clsid")) {
        m_moduleKind = ModuleKind::ClassId;
        ThrowIfFailed(CLSIDFromString(Utf8ToWide(classId).c_str(), &m_classId));
    } else if (const char* progId = module.Attribute("progid")) {
        m_moduleKind = ModuleKind::ProgId;
        m_progId = Utf8ToWide(progId);
    } else {
        throw Tesvil::exception("не найден атрибут clsid или progid в элементе module_com");
    }
}

void PluginDescription::ParseCommon(const TiXmlElement& root, bool required) {
    if (required) {
        if (TextOf(RequiredChild(root, "tag", "не найден тэг плагина - tag")).empty())
            throw Tesvil::exception("пустой тэг");
        RequiredChild(root, "name", "не найдено название плагина - name");
    }
    if (const TiXmlElement* tag = root.FirstChildElement("tag"))
        m_tag = TextOf(*tag);
    if (const TiXmlElement* name = root.FirstChildElement("name"))
        m_name = TextOf(*name);

    if (const char* text = RawTextOf(root.FirstChildElement("description")))
        m_description = Utf8ToWide(text);
    if (const char* text = RawTextOf(root.FirstChildElement("copyright")))
        m_copyright = Utf8ToWide(text);
    if (const TiXmlElement* help = root.FirstChildElement("helpfile"); const char* text = RawTextOf(help)) {
        m_helpFile = BesideDescriptor(Utf8ToWide(text));
        if (const char* page = help->Attribute("page"))
            m_helpFile += L"::/" + Utf8ToWide(page);
    }

    ReadIcon(root.FirstChildElement("icon"), m_icon);
    ReadIcon(root.FirstChildElement("small_icon"), m_smallIcon);
}

void PluginDescription::ParseRequirements(std::wstring_view info) {
    ReadAs(L"Ошибка при разборе XML-Info плагина: ", [&] {
        TiXmlDocument document;
        const TiXmlElement& root = ParseRoot(document, WideToUtf8(info));
        ParseRequirementList(RequiredChild(root, "requirements", "не найден список требований - requirements"));
        ParseCommon(root, false);
    });
}

void PluginDescription::ParseRequirementList(const TiXmlElement& requirements) {
    for (const TiXmlElement* item = requirements.FirstChildElement(); item; item = item->NextSiblingElement()) {
        const char* optional = item->Attribute("optional");
        if (item->ValueStr() == "requirement_api")
            m_requiredApis.push_back(TextOf(*item));
        else if (item->ValueStr() == "requirement_plugin")
            m_requiredPlugins.push_back({TextOf(*item), !optional || std::string_view(optional) != "true"});
    }
    m_apiSupported = AreRequiredApisSupported();
}

bool PluginDescription::AreRequiredApisSupported() const {
    const auto isSupported = [](std::wstring_view version) { return std::ranges::count(kSupportedApis, version) > 0; };
    return !m_requiredApis.empty() && std::ranges::all_of(m_requiredApis, isSupported);
}

std::wstring PluginDescription::BesideDescriptor(const std::wstring& path) const {
    namespace fs = Tesvil::fs;
    const fs::path named(path, fs::WindowsNameCheck);
    return (named.is_complete() ? named : fs::path(m_descriptorPath, fs::NoNameCheck).parent_path() / named).string();
}
