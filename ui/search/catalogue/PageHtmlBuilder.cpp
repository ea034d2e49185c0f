#include "ui/search/catalogue/PageHtmlBuilder.h"

#include "core/text/Characters.h"
#include "core/text/Counts.h"
#include "core/text/Escaping.h"
#include "core/text/Replace.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"
#include "core/text/Utf8.h"
#include "strings/CatalogueText.h"
#include "strings/EngineText.h"
#include "ui/html/pages/HostList.h"
#include "ui/search/catalogue/RubricatorModel.h"

namespace CoolRubricator {

using namespace RubricatorModelStates;
using HtmlGen::HostList;

namespace {

/// Numbers of texts: the noun after 1, after 2 and after 5.
struct NounForms {
    UINT one;
    UINT few;
    UINT many;
};

constexpr NounForms kFirms{EngineText::kFirm, CatalogueText::kTwoFirms, CatalogueText::kFiveFirms};
constexpr NounForms kInRubrics{CatalogueText::kInOneRubric, CatalogueText::kInTwoRubrics,
                               CatalogueText::kInFiveRubrics};

std::wstring CountText(std::uint32_t count, NounForms noun) {
    return PluralCountText(static_cast<int>(count), LoadStringResource(noun.one), LoadStringResource(noun.few),
                           LoadStringResource(noun.many), false);
}

std::string Escaped(std::wstring_view name) {
    return WideToUtf8(HtmlEscape(std::wstring(TrimmedLeft(name))));
}

/// The query is sought in the plain text, so that it never matches inside an entity.
std::string Marked(std::wstring text, const std::wstring& query) {
    constexpr std::wstring_view kBegin = L"\uFDD0", kEnd = L"\uFDD1"; // no characters, so no name holds them
    WrapOccurrences(text, query, kBegin, kEnd);
    std::wstring html = HtmlEscape(std::wstring(TrimmedLeft(text)));
    TextReplacer(html).Replace(kBegin, L"<b>").Replace(kEnd, L"</b>");
    return WideToUtf8(html);
}

std::string Link(std::wstring_view action, std::uint32_t rubric) {
    return WideToUtf8(action) + std::to_string(rubric);
}

std::string FieldOf(const Rubric3Info& rubric, const std::string& field) {
    if (field == "rub_name")
        return Escaped(rubric.name);
    return field == "link" ? Link(kOpenRubricAction, rubric.id) : std::string();
}

std::string FieldOf(const MainRubricInfo& rubric, const std::string& field) {
    if (field == "rub_name")
        return Escaped(rubric.name);
    if (field == "img_name")
        return WideToUtf8(rubric.imageName);
    if (field == "id")
        return std::to_string(rubric.id);
    if (field == "link")
        return Link(kRubricScreenAction, rubric.id);
    return field == "sub_rubs" ? field : std::string();
}

template <class T>
std::string FieldOf(const PairVal<T>& pair, const std::string& field) {
    constexpr std::string_view kLeft = "left.", kRight = "right.";
    if (field.starts_with(kLeft))
        return FieldOf(pair.left, field.substr(kLeft.size()));
    return field.starts_with(kRight) && pair.right ? FieldOf(*pair.right, field.substr(kRight.size())) : std::string();
}

template <class T>
void AddList(HostList& hosts, std::string name, std::vector<T> elements) {
    const auto fieldOf = [](const T& element, const std::string& field) { return FieldOf(element, field); };
    hosts.Add<HtmlGen::SimpleArrayHost<T>>(std::move(name), std::move(elements), fieldOf);
}

std::string NodeName(std::string list, std::size_t index, std::string_view field) {
    return list.append(".").append(std::to_string(index)).append(".").append(field);
}

void AddTopSubRubrics(HostList& hosts, const std::vector<MainRubricInfo>& column, const std::string& columnName,
                      const std::string& side) {
    for (std::size_t row = 0; row < column.size(); ++row) {
        AddList(hosts, NodeName(columnName, row, "sub_rubs"), column[row].topSubRubrics);
        AddList(hosts, NodeName("MainRubricPairs", row, side + ".sub_rubs"), column[row].topSubRubrics);
    }
}

} // namespace

std::string BasicValues::Value(const std::string& name) {
    if (name != "firms_info")
        return {};
    return WideToUtf8(CountText(m_model.FirmCount(), kFirms) + L' ' + LoadStringResource(CatalogueText::kIn) + L' ' +
                      CountText(m_model.RubricCount(), kInRubrics));
}

std::wstring PageHtmlBuilder::Render(const Screen& screen) {
    if (const auto* main = std::get_if<MainScreen>(&screen))
        return RenderMainScreen(*main);
    if (const auto* rubric = std::get_if<RubricScreen>(&screen))
        return RenderRubricScreen(*rubric);
    return RenderFoundScreen(std::get<FoundScreen>(screen));
}

std::wstring PageHtmlBuilder::RenderMainScreen(const MainScreen& screen) {
    // The lists inside the rows come first, so that they answer for their own lengths.
    HostList hosts;
    AddTopSubRubrics(hosts, screen.rubrics.left, "MainRubricsLeft", "left");
    AddTopSubRubrics(hosts, screen.rubrics.right, "MainRubricsRight", "right");
    AddList(hosts, "MainRubricPairs", screen.rubrics.Pairs());
    AddList(hosts, "MainRubricsLeft", screen.rubrics.left);
    AddList(hosts, "MainRubricsRight", screen.rubrics.right);
    return RenderPage(HtmlUi::PageId::Categories, hosts);
}

std::wstring PageHtmlBuilder::RenderRubricScreen(const RubricScreen& screen) {
    const Columns<Rubric3Info> halves = screen.Halves();
    HostList hosts;
    AddList(hosts, "SubRubrics", screen.subRubrics);
    AddList(hosts, "SubRubricsPairs", halves.Pairs());
    AddList(hosts, "SubRubricsLeft", halves.left);
    AddList(hosts, "SubRubricsRight", halves.right);
    hosts.AddValue("RubricName", Escaped(screen.rubricName));
    hosts.AddValue("ImageName", WideToUtf8(screen.imageName));
    return RenderPage(HtmlUi::PageId::Rubrics, hosts);
}

std::wstring PageHtmlBuilder::RenderFoundScreen(const FoundScreen& screen) {
    const auto rubricField = [&](const FoundedRubricInfo& rubric, const std::string& field) {
        if (field == "name")
            return Marked(rubric.name, screen.query);
        return field == "link" ? Link(kOpenRubricAction, rubric.id) : std::string();
    };
    const auto keyWordField = [&](const KeyWord& word, const std::string& field) {
        return field == "name" ? Marked(word.text, screen.query) : std::string();
    };

    HostList hosts;
    hosts.AddList("FoundRubrics", screen.rubrics, rubricField);
    hosts.AddValue("FoundRubricsEmpty", screen.rubrics.empty() ? "1" : "");
    for (std::size_t i = 0; i < screen.rubrics.size(); ++i)
        hosts.AddList(NodeName("FoundRubrics", i, "key_words"), screen.rubrics[i].keyWords, keyWordField);
    return RenderPage(HtmlUi::PageId::Search, hosts);
}

std::wstring PageHtmlBuilder::RenderPage(HtmlUi::PageId page, HostList& hosts) {
    hosts.Add<BasicValues>(m_basicValues);
    return hosts.Render(m_templates.ReadPage(page));
}

} // namespace CoolRubricator
