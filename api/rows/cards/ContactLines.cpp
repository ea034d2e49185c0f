#include "api/rows/cards/ContactLines.h"

#include "api/idl/Directory.h"
#include "core/links/ContactLinks.h"
#include "core/text/Escaping.h"
#include "core/text/StringResource.h"
#include "platform/programs/Shell.h"
#include "strings/CardText.h"

#include <map>
#include <ostream>

using namespace VeskCore;

namespace {

using Eaddr = VeskCOMDataRowOrgFilContactEaddr;
using Kind = VeskCOMDataRowOrgFilContactEntry::Kind;

constexpr std::wstring_view kLinkColour = L"#1f91a2";
constexpr std::size_t kLongestJabberText = 32;

const ContactLineStyle& StyleOf(Kind kind) {
    using namespace CardLink;
    const auto text = [](UINT id) { return LoadStringResource(id); };
    static const std::map<Kind, ContactLineStyle> styles = {
        {Kind::contact_skype,
         {kSkype, CardPicture::kSkype, L"skype:", text(CardText::kSkypePrefix), SkypeHandlerInstalled(), true}},
        {Kind::contact_jabber, {kJabber, CardPicture::kJabber, L"xmpp:", text(CardText::kJabberPrefix), false, true}},
        {Kind::contact_icq,
         {kIcq, CardPicture::kIcq, L"icq:", text(CardText::kIcqPrefix), IcqHandlerInstalled(), true}},
        {Kind::contact_mail, {kMail, CardPicture::kMail, L"mailto:", text(CardText::kMailPrefix), true, false}},
        {Kind::contact_web, {kWeb, CardPicture::kWeb, L"http://", text(CardText::kWebPrefix), true, false}},
    };
    return styles.at(kind);
}

std::wstring TooltipOf(const Eaddr& contact) {
    switch (contact.GetKind()) {
    case Kind::contact_icq: return LoadStringResource(CardText::kIcqTip);
    case Kind::contact_skype: return LoadStringResource(CardText::kSkypeTip);
    case Kind::contact_mail:
    case Kind::contact_web: return contact.GetLink() == contact.GetDisplayText() ? L"" : contact.GetLink();
    default: return {};
    }
}

/// A site that the data give with its scheme keeps that one.
std::wstring WithPrefix(std::wstring_view prefix, const Eaddr& contact) {
    const std::wstring& link = contact.GetLink();
    const std::wstring site = contact.GetKind() == Kind::contact_web ? Platform::WebAddress(link) : L"";
    return site.empty() ? std::wstring(prefix) + link : site;
}

bool IsShortened(const Eaddr& contact) {
    return contact.GetKind() == Kind::contact_jabber && contact.GetDisplayText().size() > kLongestJabberText;
}

std::wstring ShownTextHtml(const Eaddr& contact) {
    const std::wstring& text = contact.GetDisplayText();
    return HtmlEscape(IsShortened(contact) ? text.substr(0, kLongestJabberText) + L"..." : text);
}

void WriteScreenLine(std::wostream& out, const Eaddr& contact, const ContactLineStyle& style) {
    const std::wstring open = style.clickable ? MakeContactLinkOpenTag(contact, style.scheme, kLinkColour) : L"";
    const wchar_t* close = style.clickable ? L"</a>" : L"";
    out << open << L"<img style=\"margin-top:1px;\" align=\"middle\" src=\"" << style.icon << L"\">" << close
        << L"&nbsp;" << open;

    if (IsShortened(contact))
        out << L"<span tooltip_description=\"" << HtmlEscape(contact.GetDisplayText()) << L"\">"
            << ShownTextHtml(contact) << L"</span>";
    else
        out << ShownTextHtml(contact);
    out << close;
}

void WriteCopyButton(std::wostream& out, const std::wstring& target) {
    const std::wstring imageId = std::wstring(kCopyImageIdPrefix) + target;
    out << L"&nbsp;<a vesk_purpose=\"display-only\" href=\"" << CardLink::kCopyContact << HtmlEscape(target)
        << L"\" tooltip_caption=\"" << LoadStringResource(CardText::kCopyTip) << L"\"><img id=\"" << HtmlEscape(imageId)
        << L"\" src=\"" << (imageId == PressedCopyImageId() ? CardPicture::kCopyPressed : CardPicture::kCopy)
        << L"\"></a>";
}

} // namespace

void FormatFilialContactsHtml(const VeskContactGroup& group, std::size_t position, std::wostream& out,
                              CardContent content) {
    const VeskCOMDataRowOrgFilContactEntry& entry = *group.entries.at(position);
    if (const auto* address = dynamic_cast<const Eaddr*>(&entry))
        return WriteContactLine(out, content, *address, StyleOf(entry.GetKind()));

    static const bool canCall = CallToInstalled();
    const bool isFax = entry.GetKind() == Kind::contact_fax;
    WritePhoneContactLine(out, content, dynamic_cast<const VeskCOMDataRowOrgFilContactPhone&>(entry),
                          isFax ? CardPicture::kFax : CardPicture::kPhone,
                          LoadStringResource(isFax ? CardText::kFax : CardText::kPhone), canCall);
}

void WriteContactLine(std::wostream& out, CardContent content, const Eaddr& contact, const ContactLineStyle& style) {
    switch (content) {
    case CellAdditionalContentTypeViewHTML: WriteScreenLine(out, contact, style); break;
    case CellAdditionalContentTypePrintHTML:
        out << L"<img align=\"middle\" src=\"" << style.icon << L"\">&nbsp;<u style=\"color:" << kLinkColour << L"\">"
            << ShownTextHtml(contact) << L"</u>";
        break;
    case CellAdditionalContentTypeClipboardHTML:
        out << L"<a style=\"color:" << kLinkColour << L"\" href=\"" << HtmlEscape(WithPrefix(style.hrefPrefix, contact))
            << L"\">" << HtmlEscape(contact.GetDisplayText()) << L"</a>";
        break;
    case CellAdditionalContentTypeClipboardRawText: out << WithPrefix(style.textPrefix, contact); break;
    default: break;
    }

    AppendContactComment(contact, content, out);
    if (content == CellAdditionalContentTypeViewHTML && style.copyButton)
        WriteCopyButton(out, contact.GetLink());
}

void WritePhoneContactLine(std::wostream& out, CardContent content, const VeskCOMDataRowOrgFilContactPhone& contact,
                           std::wstring_view icon, const std::wstring& label, bool clickable) {
    const bool isHtml = content != CellAdditionalContentTypeClipboardRawText;
    const bool isLink = clickable && content != CellAdditionalContentTypePrintHTML;
    const bool hasIcon = isHtml && content != CellAdditionalContentTypeClipboardHTML;
    ContactLinkWriter{isLink, isHtml, hasIcon, std::wstring(icon), label, contact.GetTexts(), out}.Write();
    AppendContactComment(contact, content, out);
}

void AppendContactComment(const VeskCOMDataRowOrgFilContactEntry& contact, CardContent content, std::wostream& out) {
    const std::wstring& comment = contact.GetComment();
    if (comment.empty())
        return;

    switch (content) {
    case CellAdditionalContentTypeViewHTML:
        out << L"<span style=\"font-size:11px; color:#7c7c7d;\">&nbsp;&mdash; " << comment << L"</span>";
        break;
    case CellAdditionalContentTypeClipboardRawText: out << L" (" << HtmlUnescape(comment) << L")"; break;
    case CellAdditionalContentTypePrintHTML:
    case CellAdditionalContentTypeClipboardHTML:
    case CellAdditionalContentTypePinInfoCardHTML: out << L" &mdash; " << comment; break;
    }
}

std::wstring MakeContactLinkOpenTag(const Eaddr& contact, std::wstring_view scheme, std::wstring_view colour) {
    std::wstring tag = L"<a style=\"color:";
    tag.append(colour).append(L";\" href=\"").append(scheme).append(HtmlEscape(contact.GetValue()));
    if (const std::wstring tooltip = TooltipOf(contact); !tooltip.empty())
        tag.append(L"\" tooltip_caption=\"").append(HtmlEscape(tooltip));
    return tag + L"\">";
}

std::wstring& PressedCopyImageId() {
    static std::wstring id;
    return id;
}
