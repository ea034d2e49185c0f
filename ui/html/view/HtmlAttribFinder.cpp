#include "ui/html/view/HtmlAttribFinder.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "ui/html/view/ElementHTMLite.h"

namespace VeskUtil {
namespace {

const std::map<unsigned, const char*> kAttributeNames{
    {HtmlAttribFinder::kId, "id"},
    {HtmlAttribFinder::kHref, "href"},
    {HtmlAttribFinder::kTooltipCaption, "tooltip_caption"},
    {HtmlAttribFinder::kTooltipDescription, "tooltip_description"},
    {HtmlAttribFinder::kTooltipIcon, "tooltip_icon"},
};

std::wstring NearestAttribute(HtmlElement element, const char* name) {
    for (; element; element = element.Parent()) {
        if (const auto value = element.Attribute(name))
            return AnsiToWide(*value);
    }
    return {};
}

} // namespace

HtmlAttribFinder::HtmlAttribFinder(const ElementHTMLite* element, POINT point, unsigned kinds) {
    if (!element)
        throw Tesvil::exception("Invalid ElementHTMLite instance");
    for (const auto& [kind, name] : kAttributeNames) {
        if (kinds & kind)
            m_results[kind] = {};
    }
    if (!m_results.empty())
        Search(*element, point);
}

std::wstring HtmlAttribFinder::Get(unsigned kind) const {
    const auto found = m_results.find(kind);
    if (found == m_results.end())
        throw Tesvil::exception("Attribute was not assigned with search");
    return found->second;
}

void HtmlAttribFinder::Search(const ElementHTMLite& element, POINT point) {
    const HtmlElement pointed = element.FindElementAtPoint(point.x, point.y);
    for (auto& [kind, value] : m_results)
        value = NearestAttribute(pointed, kAttributeNames.at(kind));
}

} // namespace VeskUtil
