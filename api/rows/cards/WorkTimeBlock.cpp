#include "api/rows/cards/WorkTimeBlock.h"

#include "api/idl/Directory.h"
#include "api/rows/OrgRows.h"
#include "api/rows/cards/WorkTimeHtml.h"
#include "core/text/Escaping.h"

#include <ostream>

using namespace VeskCore;

namespace {

constexpr std::wstring_view kScreenWidth = L"244px";
constexpr std::wstring_view kPrintWidth = L"6.46cm";
constexpr std::wstring_view kLinkColour = L"#222222";
constexpr std::wstring_view kUnderlineColour = L"#555555";

bool HasIcons(CardContent content) {
    return content == CellAdditionalContentTypeViewHTML || content == CellAdditionalContentTypePrintHTML;
}

std::wstring_view ClockPicture(CardContent content, bool expanded) {
    if (content == CellAdditionalContentTypePrintHTML)
        return CardPicture::kTime;
    return expanded ? CardPicture::kTimeExpanded : CardPicture::kTimeCollapsed;
}

void WriteId(std::wostream& out, const std::wstring& id) {
    if (!id.empty())
        out << L" id=\"" << HtmlEscape(id) << L'"';
}

void OpenTable(std::wostream& out, CardContent content, CardListWidth width, const WorkTimeBlockIds& ids) {
    const bool isOnPaper =
        content == CellAdditionalContentTypePrintHTML || content == CellAdditionalContentTypeClipboardHTML;
    out << L"<div style=\"" << (isOnPaper ? L"margin-left:10mm;" : L"margin-left:0px;margin-top:3px;") << L'"';
    WriteId(out, ids.block);

    out << L"><table";
    WriteId(out, ids.table);
    out << L" border=\"0\" cellspacing=\"0\" cellpadding=\"0\" style=\"width:" << GetCardListWidth(width, content)
        << L"\">";
}

void WriteTodayRow(std::wostream& out, CardContent content, const WorkTimeWeek& week, const std::wstring& linkKey) {
    const auto openLink = [&] {
        out << L"<a style=\"color:" << kLinkColour << L"; text-decoration:none;\" "
            << WorkTimeLinkAttributes(linkKey, false) << L'>';
    };

    out << L"<tr><td width=\"1\" align=\"left\" valign=\"top\">";
    openLink();
    out << L"<img align=\"middle\" src=\"" << ClockPicture(content, false) << L"\"></a></td>";

    out << L"<td><nobr>";
    openLink();
    out << L"<span style=\"margin-left:6px;border-bottom:1px dotted " << kUnderlineColour << L";\">";
    BuildHtmlSummary(week, out);
    out << L"</span></a></nobr></td></tr>";
}

void WriteWeekRows(std::wostream& out, CardContent content, const WorkTimeWeek& week, const std::wstring& linkKey) {
    out << L"<tr><td width=\"1\" align=\"left\" valign=\"top\" rowspan=\"2\">";
    if (HasIcons(content))
        out << L"<a " << WorkTimeLinkAttributes(linkKey, true) << L"><img align=\"middle\" src=\""
            << ClockPicture(content, true) << L"\"></a>";
    out << L"</td>";
    BuildHtmlTable(week, out, HasIcons(content) ? linkKey : L"", HasIcons(content));
}

void WriteCommentRows(std::wostream& out, CardContent content, const std::wstring& comment) {
    if (comment.empty())
        return;

    WriteWorkTimeRule(out, L"#c9d1e4");
    out << L"<tr><td width=\"1\" align=\"left\" valign=\"top\"><nobr>";
    if (HasIcons(content))
        out << L"<img src=\"" << CardPicture::kWorkComment << L"\">&nbsp;";
    out << L"</nobr></td><td align=\"left\" colspan=\"13\">" << comment << L"</td></tr>";
}

void WritePlainText(std::wostream& out, const WorkTimeWeek& week, const std::wstring& comment) {
    BuildText(week, out);
    if (!comment.empty())
        out << L"\r\n" << HtmlUnescape(comment);
}

} // namespace

void WriteWorkTimeBlock(std::wostream& out, CardContent content, IVeskCOMDataRowOrgFilInternal& branch, bool expanded,
                        CardListWidth width, const WorkTimeBlockIds& ids) {
    const auto week = expanded || HasIcons(content) ? branch.GetWorkTime() : nullptr;
    if (!week)
        return;
    if (content == CellAdditionalContentTypeClipboardRawText)
        return WritePlainText(out, *week, branch.GetWorkTimeComment());

    OpenTable(out, content, width, ids);
    if (expanded) {
        WriteWeekRows(out, content, *week, ids.linkKey);
        WriteCommentRows(out, content, branch.GetWorkTimeComment());
    } else {
        WriteTodayRow(out, content, *week, ids.linkKey);
    }
    out << L"</table></div>";
}

void WriteWorkTimeBlockScreen(std::wostream& out, IVeskCOMDataRowOrgFilInternal& branch, bool expanded,
                              const WorkTimeBlockIds& ids) {
    WriteWorkTimeBlock(out, CellAdditionalContentTypeViewHTML, branch, expanded, CardListWidth::Screen, ids);
}

void WriteWorkTimeBlockForFilial(std::wostream& out, CardContent content, IVeskCOMDataRowOrgFilInternal& branch,
                                 bool expanded, const std::wstring& blockId, const std::wstring& tableId) {
    WriteWorkTimeBlock(out, content, branch, expanded, CardListWidth::OfContent,
                       {std::to_wstring(branch.GetIndex()), blockId, tableId});
}

std::wstring_view GetCardListWidth(CardListWidth width, CardContent content) {
    return width == CardListWidth::Screen || content == CellAdditionalContentTypeViewHTML ? kScreenWidth : kPrintWidth;
}

std::wstring MakeCardSeparatorHtml() {
    std::wstring html = L"<div style=\"margin-left:40px; height:1px;\">"
                        L"<table border=\"0\" cellspacing=\"0\" cellpadding=\"0\" style=\"width:";
    return html.append(kScreenWidth).append(L"; height:1px;\"></table></div>");
}
