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
    const wchar_t* placeEnd;  ///< After what stays with a branch's title and address.
    const wchar_t* restStart; ///< Before the last contact, which stays with all below it.
    const wchar_t* restEnd;
    const wchar_t* hoursStart;
    const wchar_t* hoursEnd;
    const wchar_t* blockEnd;
    const wchar_t* lineStart;
    const wchar_t* firstHeadingStart; ///< Of a branch.
    const wchar_t* headingStart;
    const wchar_t* contactStart;
    const wchar_t* lineEnd;
    const wchar_t* leftOutStart;
    UINT leftOutText; ///< Of the branches that are not shown.
    std::wstring (*fromHtml)(std::wstring_view html);
};

/// Spreadsheets give each paragraph a cell of its own, but let divisions run together. Word processors want a unit
/// after 0, too, and know no margins of a division but those of its paragraphs.
constexpr Form kHtml{.cardStart = L"<div style=\"margin-bottom:3mm\">",
                     .titleStart = L"<p style=\"margin:0mm; font-size:1.1em\">",
                     .headStart = L"<div>",
                     .headEnd = L"</div>",
                     .firstBranchStart = L"<div style=\"margin-top:2mm\">",
                     .branchStart = L"<div style=\"margin-top:2mm\">",
                     .placeEnd = L"",
                     .restStart = L"",
                     .restEnd = L"",
                     .hoursStart = L"<div>",
                     .hoursEnd = L"</div>",
                     .blockEnd = L"</div>",
                     .lineStart = L"<p style=\"margin:0mm 0mm 0mm 10mm\">",
                     .firstHeadingStart = L"<p style=\"margin:2mm 0mm 0mm 4mm; font-weight:bold\">",
                     .headingStart = L"<p style=\"margin:0mm 0mm 0mm 4mm; font-weight:bold\">",
                     .contactStart = L"<p style=\"margin:0mm 0mm 0mm 10mm\">",
                     .lineEnd = L"</p>",
                     .leftOutStart = L"<p style=\"margin:2mm 0mm 0mm\">",
                     .leftOutText = PrintElementText::kBranchesNotCopied,
                     .fromHtml = [](std::wstring_view html) { return std::wstring(html); }};

/// No line ends after a number or a very short word, or before the dash that may follow.
std::wstring KeepShortWords(std::wstring_view html) {
    static const std::wregex kShortWord(LR"((^|[ ;])((?:\d[^ <>;]{0,9}|[А-яЁё]{1,2}) [^ <>]{1,20}(?: —)?)(?= |$))");
    return std::regex_replace(std::wstring(html), kShortWord, L"$1<nobr>$2</nobr>");
}

/// With icons, which the cards' style sheet puts in their places. A page does not end amid a branch if another has room
/// for all of it, nor ever amid the hours or between the headings, the address and the first contact. No page begins
/// with mere hours or a remark.
constexpr Form kPaper = [] {
    Form form = kHtml;
    form.cardStart = L"<div class=\"org-printed\">";
    form.titleStart = L"<div class=\"org-printed-title\">";
    form.headStart = L"<div class=\"org-printed-branch\" vesk_full_h_print=\"1\"><div vesk_full_h_print=\"1\">";
    form.headEnd = L"";
    form.firstBranchStart = L"<div class=\"org-printed-first\">";
    form.branchStart = L"<div class=\"org-printed-branch\" vesk_full_h_print=\"1\"><div vesk_full_h_print=\"1\"><div>";
    form.placeEnd = L"</div></div>";
    form.restStart = L"<div vesk_full_h_print=\"1\">";
    form.restEnd = L"</div>";
    form.lineStart = L"<div class=\"org-printed-group\">";
    form.firstHeadingStart = form.headingStart = L"<div style=\"margin-left:4mm; font-weight:bold\">";
    form.contactStart = L"<div class=\"org-contact\">";
    form.hoursStart = L"<div class=\"org-hours\" vesk_full_h_print=\"1\">";
    form.lineEnd = L"</div>";
    form.leftOutStart = L"<div class=\"org-printed-first\" vesk_full_h_print=\"1\">";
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
                     .restStart = L"",
                     .restEnd = L"",
                     .hoursStart = L"",
                     .hoursEnd = L"\r\n",
                     .blockEnd = L"",
                     .lineStart = L"",
                     .firstHeadingStart = L"",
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

/// One after the other, the first of a group with the title above it.
std::vector<std::wstring> MakeContacts(const Form& form, CardContent content, Branch& branch) {
    std::vector<std::wstring> contacts;
    for (const VeskContactGroup& group : branch.GetContactList().GetGroups()) {
        for (std::size_t position = 0; position < group.entries.size(); ++position) {
            std::wostringstream out;
            if (position == 0)
                WriteLine(out, form, form.lineStart, HtmlEscape(group.title));
            out << form.contactStart;
            FormatFilialContactsHtml(group, position, out, content);
            out << form.lineEnd;
            contacts.push_back(out.str());
        }
    }
    return contacts;
}

std::wstring MakeHours(const Form& form, CardContent content, Branch& branch) {
    std::wostringstream hours;
    WriteWorkTimeBlockForFilial(hours, content, branch, true, {}, {});
    return hours.view().empty() ? std::wstring() : form.hoursStart + hours.str() + form.hoursEnd;
}

void WriteBranch(std::wostream& out, const Form& form, CardContent content, Branch& branch,
                 const std::wstring& addition) {
    const std::wstring title = branch.GetTitle();
    WriteLine(out, form, form.firstHeadingStart, title);
    WriteLine(out, form, title.empty() ? form.firstHeadingStart : form.headingStart, MakePlaceHtml(branch));
    branch.GetRubricList().FormatRubricListHtml(out, content, true);

    const std::vector<std::wstring> contacts = MakeContacts(form, content, branch);
    const std::size_t last = contacts.empty() ? 0 : contacts.size() - 1;
    for (std::size_t index = 0; index < last; ++index)
        out << contacts[index] << (index == 0 ? form.placeEnd : L"");
    out << (last == 0 ? form.placeEnd : L"") << form.restStart << (contacts.empty() ? L"" : contacts.back())
        << MakeHours(form, content, branch) << addition << form.restEnd;
}

/// Empty when all are shown.
std::wstring MakeRemark(const Form& form, std::size_t shown, std::size_t all) {
    std::wostringstream out;
    if (shown < all)
        WriteLine(out, form, form.leftOutStart,
                  FillStringResource(form.leftOutText,
                                     {{L"{shown}", std::to_wstring(shown)}, {L"{all}", std::to_wstring(all)}}));
    return out.str();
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
        out << form.titleStart << titleAddition << L"<b>" << org.GetNameHtml() << L"</b>" << form.lineEnd;

    org.GetRubricList().FormatRubricListHtml(out, content, false);
    const std::wstring end = MakeRemark(form, branches.size(), org.GetBranchCount()) + bodyAddition;
    for (const auto& branch : branches) {
        const bool isFirst = &branch == &branches.front();
        out << (isFirst ? form.firstBranchStart : form.branchStart);
        WriteBranch(out, form, content, *branch.Get(), &branch == &branches.back() ? end : std::wstring());
        out << form.blockEnd << (isFirst ? form.headEnd : L"");
    }
    out << (branches.empty() ? bodyAddition : L"") << form.blockEnd;
    return out.str();
}
