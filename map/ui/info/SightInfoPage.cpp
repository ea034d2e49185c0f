#include "map/ui/info/SightInfoPage.h"

#include "city/City.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/ParseXml.h"
#include "core/text/Utf8.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"

#include <tinyxml.h>

namespace {

std::wstring PartOf(const TiXmlElement& info, const char* name) {
    const TiXmlElement* part = info.FirstChildElement(name);
    const char* text = part ? part->GetText() : nullptr;
    return text ? HtmlUnescape(Utf8ToWide(text)) : std::wstring();
}

} // namespace

SightInfoPage::SightInfoPage(City& city, const std::wstring& xml) : m_city(city) {
    if (ParseXml(xml))
        simpleHtml = Render(L"simple/");
}

bool SightInfoPage::ParseXml(const std::wstring& xml) {
    TiXmlDocument document;
    const TiXmlElement* info =
        TryParseXml(document, WideToUtf8(xml)) ? document.FirstChildElement("sight_info") : nullptr;
    if (!info)
        return false;

    author = PartOf(*info, "author");
    dates = PartOf(*info, "dates");
    description = PartOf(*info, "description");
    return true;
}

std::wstring SightInfoPage::Render(const std::wstring& folder) const {
    const auto block = [&](const wchar_t* file, const Placeholder& part) {
        return part.value.empty() ? std::wstring() : FillText(ReadSightTemplate(m_city, folder + file), {part});
    };

    return FillText(ReadSightTemplate(m_city, folder + L"main.html"),
                    {{L"$$AUTHORS_BLOCK$$", block(L"authors.html", {L"$$AUTHORS$$", author})},
                     {L"$$DATES_BLOCK$$", block(L"dates.html", {L"$$DATES$$", dates})},
                     {L"$$DESCRIPTION_BLOCK$$", block(L"description.html", {L"$$DESCRIPTION$$", description})}});
}

std::wstring ReadSightTemplate(City& city, const std::wstring& name) {
    return HtmlUi::GetResourceArchive().GetAdapter(L"SightHtml/", &city)->ReadWideText(name);
}
