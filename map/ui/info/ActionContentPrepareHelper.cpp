#include "map/ui/info/ActionContentPrepareHelper.h"

#include "api/util/ApiCall.h"
#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "core/text/ParseXml.h"
#include "core/text/RussianCase.h"
#include "core/text/Utf8.h"

#include <tinyxml.h>

using VeskCore::IMapInfoActionsCustomizer;

namespace {

constexpr const wchar_t* kFirstPlaceOfPlugins = L"1000";
constexpr const wchar_t* kLastPlaceOfPlugins = L"8999";

// Whatever could end the attribute or the text into which a value goes unchanged.
constexpr const wchar_t* kNotInAttributes = L" '\"<>";
constexpr const wchar_t* kNotInTexts = L"<>";

void Report(const std::exception& error) {
    VeskLog::Log<VeskLog::ERROR>(L"ActionList") << error.what();
}

std::wstring Decoded(const char* text) {
    return text ? Utf8ToWide(text) : std::wstring();
}

bool HasAnyOf(const std::wstring& text, const wchar_t* characters) {
    return text.find_first_of(characters) != text.npos;
}

std::wstring ImageHtml(const TiXmlElement& part, const std::wstring& actionCode) {
    const std::wstring key = Decoded(part.Attribute("src"));
    if (key.empty() || HasAnyOf(key, kNotInAttributes))
        throw Tesvil::exception("bad image key attribute");

    const std::wstring image = L"<img src=\"" + key + L"\">";
    return actionCode.empty() ? image : L"<a href=\"" + actionCode + L"\">" + image + L"</a>";
}

std::wstring TextHtml(const TiXmlElement& part, const std::wstring& actionCode) {
    const std::wstring text = Decoded(part.GetText());
    if (text.empty() || HasAnyOf(text, kNotInTexts))
        throw Tesvil::exception("bad text attribute");
    return actionCode.empty() ? text : L"<a style=\"color:#0066cc;\" href=\"" + actionCode + L"\">" + text + L"</a>";
}

std::wstring PartsHtml(const TiXmlElement& item) {
    std::wstring html;
    for (const TiXmlElement* part = item.FirstChildElement(); part; part = part->NextSiblingElement()) {
        const std::wstring actionCode = Decoded(part->Attribute("action_code"));
        if (HasAnyOf(actionCode, kNotInAttributes))
            throw Tesvil::exception("bad action code");

        if (part->ValueStr() == "img")
            html += ImageHtml(*part, actionCode);
        else if (part->ValueStr() == "text")
            html += TextHtml(*part, actionCode);
    }
    return html;
}

std::wstring PlacementCodeOf(const TiXmlElement& item) {
    std::wstring code = Decoded(item.Attribute("placement_code"));
    if (code.empty())
        throw Tesvil::exception("bad placement attribute");
    return code;
}

bool IsPlaceOfPlugins(std::wstring_view code) {
    return CompareNatural(code, kFirstPlaceOfPlugins) >= 0 && CompareNatural(code, kLastPlaceOfPlugins) <= 0;
}

} // namespace

void ActionContentPrepareHelper::CollectFromCustomizer(IMapInfoActionsCustomizer& customizer) {
    try {
        const std::wstring actions = Ask(&customizer, &IMapInfoActionsCustomizer::MakeActions, &m_feature);
        if (!actions.empty() && ParseActionList(actions))
            if (auto images = Ask(&customizer, &IMapInfoActionsCustomizer::get_Images))
                m_images.Add(std::move(images));
    } catch (const std::exception& error) {
        Report(error);
    }

    if (m_builtInRemaining > 0)
        --m_builtInRemaining;
}

bool ActionContentPrepareHelper::ParseActionList(const std::wstring& xml) {
    TiXmlDocument document;
    if (!TryParseXml(document, WideToUtf8(xml)) || !document.RootElement())
        throw Tesvil::exception("ActionList: invalid xml");

    const std::size_t countBefore = m_items.size();
    for (const TiXmlElement* element = document.RootElement()->FirstChildElement("action_item"); element;
         element = element->NextSiblingElement("action_item")) {
        try {
            Item item{PlacementCodeOf(*element), PartsHtml(*element)};
            if (m_builtInRemaining > 0 || IsPlaceOfPlugins(item.placementCode))
                m_items.push_back(std::move(item));
        } catch (const std::exception& error) {
            Report(error);
        }
    }
    return m_items.size() > countBefore;
}

std::wstring ActionContentPrepareHelper::MakeHtml() const {
    std::vector<Item> items = m_items;
    std::ranges::stable_sort(
        items, [](const Item& a, const Item& b) { return CompareNatural(a.placementCode, b.placementCode) < 0; });

    std::wstring html;
    for (const Item& item : items)
        html += L"<div>" + item.html + L"</div>";
    return html;
}
