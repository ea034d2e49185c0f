#pragma once

#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/pages/Generator.h"
#include "ui/search/catalogue/RubricatorModelStates.h"

namespace HtmlGen {
class HostList;
}

namespace CoolRubricator {

class RubricatorModel;

/// What every page may show: "firms_info".
class BasicValues final : public HtmlGen::Generator::ICallback {
public:
    explicit BasicValues(const RubricatorModel& model) : m_model(model) {}

    std::string Value(const std::string& name) override;
    std::vector<std::string> Children(const std::string&) override { return {}; }

private:
    const RubricatorModel& m_model;
};

/// Fills the catalogue's templates, which a city may replace, with the values of a screen. Every text of the city is
/// escaped; the only markup in a value is the bold around the query. Throws for a template that does not parse.
class PageHtmlBuilder {
public:
    PageHtmlBuilder(const HtmlUi::ZipArchivePathAdapter& templates, const RubricatorModel& model)
        : m_templates(templates), m_basicValues(model) {}

    std::wstring Render(const RubricatorModelStates::Screen& screen);

private:
    std::wstring RenderMainScreen(const RubricatorModelStates::MainScreen& screen);
    std::wstring RenderRubricScreen(const RubricatorModelStates::RubricScreen& screen);
    std::wstring RenderFoundScreen(const RubricatorModelStates::FoundScreen& screen);
    std::wstring RenderPage(HtmlUi::PageId page, HtmlGen::HostList& hosts);

    const HtmlUi::ZipArchivePathAdapter& m_templates;
    BasicValues m_basicValues;
};

} // namespace CoolRubricator
