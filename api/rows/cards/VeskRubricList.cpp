#include "api/rows/cards/VeskRubricList.h"

#include "api/idl/Directory.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/VeskCOMTableRub.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/FilledText.h"
#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "data/tables/rubrics/rubric_links.h"
#include "strings/CardText.h"

#include <ostream>

using namespace VeskCore;

namespace {

constexpr std::wstring_view kColour = L"#555555";

std::wstring LinkOf(const IVeskCOMDataRowRub3Internal& rubric) {
    return std::wstring(CardLink::kRubric) + std::to_wstring(rubric.GetIndex());
}

/// For an attribute between apostrophes.
std::wstring TooltipOf(IVeskCOMDataRowRub3Internal& rubric) {
    std::wstring tooltip = StringResourceWithName(CardText::kShowRubricTip, rubric.GetHtmlName());
    ReplaceAll(tooltip, L"'", L"&#39;");
    return tooltip;
}

std::wstring Heading(bool isBranch, std::size_t count) {
    if (isBranch)
        return LoadStringResource(count > 1 ? CardText::kBranchRubricsHeading : CardText::kBranchRubricHeading);
    return LoadStringResource(count > 1 ? CardText::kRubricsHeading : CardText::kRubricHeading);
}

} // namespace

VeskRubricList::VeskRubricList(VeskCOMDatabase& database, VeskData::itf_rub::i_query_rub* query, std::uint32_t owner) {
    VeskCOMTableRub& table = database.GetRubTable();
    for (bool found = query && query->find(owner); found; found = query->next()) {
        // A link to a rubric that the file lacks must not cost the owner its card.
        if (!database.GetCity().GetQueryCache().rub3_query_name()->get(query->rub()).empty())
            m_rubrics.push_back(table.GetRub3(query->rub()));
    }
}

std::vector<VeskRubricList::LinkEntry> VeskRubricList::GetLinkEntries() const {
    std::vector<LinkEntry> entries;
    for (const Rubric& rubric : m_rubrics)
        entries.push_back({rubric->GetHtmlName(), LinkOf(*rubric.Get())});
    return entries;
}

void VeskRubricList::FormatRubricListHtml(std::wostream& out, CardContent content, bool isBranch) const {
    if (m_rubrics.empty())
        return;

    const std::wstring heading = Heading(isBranch, m_rubrics.size());
    const wchar_t* end = L"</div>";
    switch (content) {
    case CellAdditionalContentTypeViewHTML:
        out << L"<div style=\"font: 0.9em sans-serif Arial; color:" << kColour << L";margin-top:" << (isBranch ? 0 : 3)
            << L"px; margin-left:25px\">" << heading << L"<br>";
        break;
    case CellAdditionalContentTypePrintHTML:
        out << L"<div style=\"margin-left:" << (isBranch ? 10 : 4) << L"mm\">" << heading << L"<br>";
        break;
    case CellAdditionalContentTypeClipboardHTML:
        out << L"<p style=\"margin:0mm 0mm 0mm " << (isBranch ? 10 : 4) << L"mm\">" << heading << L"<br>";
        end = L"</p>";
        break;
    case CellAdditionalContentTypeClipboardRawText:
        out << L">> " << heading << L"\r\n   ";
        end = L"\r\n";
        break;
    default: return;
    }

    FormatRubrics(out, content);
    out << end;
}

void VeskRubricList::FormatRubricListInline(std::wostream& out) const {
    FormatRubrics(out, CellAdditionalContentTypeViewHTML);
}

void VeskRubricList::FormatRubrics(std::wostream& out, CardContent content) const {
    for (const wchar_t* separator = L""; const Rubric& rubric : m_rubrics) {
        out << std::exchange(separator, L", ");
        FormatRubricHtml(*rubric.Get(), out, content);
    }
}

void FormatRubricHtml(IVeskCOMDataRowRub3Internal& rubric, std::wostream& out, CardContent content) {
    switch (content) {
    case CellAdditionalContentTypeViewHTML:
        out << L"<a style=\"color:" << kColour << L"; font: 1em sans-serif Arial;\" href=\"" << LinkOf(rubric)
            << L"\" tooltip_caption='" << TooltipOf(rubric) << L"'>" << rubric.GetHtmlName() << L"</a>";
        break;
    case CellAdditionalContentTypePrintHTML:
    case CellAdditionalContentTypeClipboardHTML:
        out << L"<u style=\"color:" << kColour << L"\">" << rubric.GetHtmlName() << L"</u>";
        break;
    case CellAdditionalContentTypeClipboardRawText: out << rubric.GetTrimmedName(); break;
    default: break;
    }
}
