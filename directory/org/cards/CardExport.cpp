#include "directory/org/cards/CardExport.h"

#include "api/idl/Directory.h"
#include "api/rows/cards/ContactLines.h"
#include "api/rows/cards/VeskRubricList.h"
#include "api/rows/cards/WorkTimeBlock.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "strings/PrintElementText.h"

#include <regex>
#include <sstream>

namespace {

using Branch = IVeskCOMDataRowOrgFilInternal;

/// What the forms of a card differ in.
struct Form {
    const wchar_t* cardStart;
    const wchar_t* titleStart;
    const wchar_t* headStart; ///< Up to the end of the first branch.
    const wchar_t* headEnd;
    const wchar_t* firstBranchStart;
    const wchar_t* branchStart;
    const wchar_t* placeEnd; ///< After a branch's title and address.
    const wchar_t* hoursStart;
    const wchar_t* blockEnd;
    const wchar_t* lineStart;
    const wchar_t* headingStart;
    const wchar_t* contactStart;
    const wchar_t* lineEnd;
    const wchar_t* leftOutStart;
    UINT leftOutText; ///< Of the branches that are not shown.
    std::wstring (*fromHtml)(std::wstring_view html);
};

constexpr Form kHtml{.cardStart = L"<div style=\"margin-bottom:3mm\">",
                     .titleStart = L"<div style=\"font-size:1.1em\">",
                     .headStart = L"<div>",
                     .headEnd = L"</div>",
                     .firstBranchStart = L"<div style=\"margin-top:2mm\">",
                     .branchStart = L"<div style=\"margin-top:2mm\">",
                     .placeEnd = L"",
                     .hoursStart = L"<div>",
                     .blockEnd = L"</div>",
                     .lineStart = L"<div style=\"margin-left:10mm\">",
                     .headingStart = L"<div style=\"margin-left:4mm; font-weight:bold\">",
                     .contactStart = L"<div style=\"margin-left:10mm\">",
                     .lineEnd = L"</div>",
                     .leftOutStart = L"<div style=\"margin-top:2mm\">",
                     .leftOutText = PrintElementText::kBranchesNotCopied,
                     .fromHtml = [](std::wstring_view html) { return std::wstring(html); }};

/// No line ends after a number or a very short word, or before the dash that may follow.
std::wstring KeepShortWords(std::wstring_view html) {
    static const std::wregex kShortWord(LR"((^|[ ;])((?:\d[^ <>;]{0,9}|[А-яЁё]{1,2}) [^ <>]{1,20}(?: —)?)(?= |$))");
    return std::regex_replace(std::wstring(html), kShortWord, L"$1<nobr>$2</nobr>");
}

/// With icons, which the cards' style sheet puts in their places. A page does not end amid a branch if another has room
/// for all of it, nor ever amid the hours or between the headings and the address.
constexpr Form kPaper = [] {
    Form form = kHtml;
    form.cardStart = L"<div class=\"org-printed\">";
    form.titleStart = L"<div class=\"org-printed-title\">";
    form.headStart = L"<div class=\"org-printed-branch\" vesk_full_h_print=\"1\"><div vesk_full_h_print=\"1\">";
    form.headEnd = L"";
    form.firstBranchStart = L"<div class=\"org-printed-first\">";
    form.branchStart = L"<div class=\"org-printed-branch\" vesk_full_h_print=\"1\"><div vesk_full_h_print=\"1\"><div>";
    form.placeEnd = L"</div></div>";
    form.lineStart = L"<div class=\"org-printed-group\">";
    form.contactStart = L"<div class=\"org-contact\">";
    form.hoursStart = L"<div class=\"org-hours\" vesk_full_h_print=\"1\">";
    form.leftOutStart = L"<div class=\"org-printed-branch\">";
    form.leftOutText = PrintElementText::kBranchesNotPrinted;
    form.fromHtml = KeepShortWords;
    return form;
}();

constexpr Form kText{.cardStart = L"",
                     .titleStart = L"",
                     .headStart = L"",
                     .headEnd = L"",
                     .firstBranchStart = L"\r\n",
                     .branchStart = L"\r\n",
                     .placeEnd = L"",
                     .hoursStart = L"",
                     .blockEnd = L"",
                     .lineStart = L"",
                     .headingStart = L"",
                     .contactStart = L"",
                     .lineEnd = L"\r\n",
                     .leftOutStart = L"\r\n",
                     .leftOutText = PrintElementText::kBranchesNotCopied,
                     .fromHtml = HtmlUnescape};

std::wstring MakePlaceHtml(Branch& branch) {
    const std::wstring& address = branch.GetAddressText();
    const std::wstring& office = branch.GetOffice();
    return address.empty() || office.empty() ? address + office : address + L" — " + office;
}

void WriteLine(std::wostream& out, const Form& form, const wchar_t* start, const std::wstring& html) {
    if (!html.empty())
        out << start << form.fromHtml(html) << form.lineEnd;
}

void WriteContacts(std::wostream& out, const Form& form, CardContent content, const VeskContactGroup& group) {
    WriteLine(out, form, form.lineStart, HtmlEscape(group.title));
    for (std::size_t position = 0; position < group.entries.size(); ++position) {
        out << form.contactStart;
        FormatFilialContactsHtml(group, position, out, content);
        out << form.lineEnd;
    }
}

void WriteBranch(std::wostream& out, const Form& form, CardContent content, Branch& branch) {
    WriteLine(out, form, form.headingStart, branch.GetTitle());
    WriteLine(out, form, form.headingStart, MakePlaceHtml(branch));
    out << form.placeEnd;
    branch.GetRubricList().FormatRubricListHtml(out, content, true);
    for (const VeskContactGroup& group : branch.GetContactList().GetGroups())
        WriteContacts(out, form, content, group);
    out << form.hoursStart;
    WriteWorkTimeBlockForFilial(out, content, branch, true, {}, {});
    out << form.blockEnd << form.blockEnd;
}

} // namespace

std::wstring CardExport::Write() const {
    const bool isText = content == VeskCore::CellAdditionalContentTypeClipboardRawText;
    const Form& form = isText ? kText : content == VeskCore::CellAdditionalContentTypePrintHTML ? kPaper : kHtml;

    std::wostringstream out;
    out << form.cardStart << (branches.empty() ? L"" : form.headStart);
    if (isText)
        out << titleAddition << HtmlUnescape(org.GetNameHtml()) << form.lineEnd;
    else
        out << form.titleStart << titleAddition << L"<b>" << org.GetNameHtml() << L"</b></div>";

    org.GetRubricList().FormatRubricListHtml(out, content, false);
    for (const auto& branch : branches) {
        const bool isFirst = &branch == &branches.front();
        out << (isFirst ? form.firstBranchStart : form.branchStart);
        WriteBranch(out, form, content, *branch.Get());
        out << (isFirst ? form.headEnd : L"");
    }
    if (!branches.empty() && branches.size() < org.GetBranchCount())
        WriteLine(out, form, form.leftOutStart,
                  FillStringResource(form.leftOutText, {{L"{shown}", std::to_wstring(branches.size())},
                                                        {L"{all}", std::to_wstring(org.GetBranchCount())}}));
    out << bodyAddition << form.blockEnd;
    return out.str();
}
