#pragma once

#include "api/rows/cards/CardContent.h"
#include "api/rows/cards/VeskContactList.h"

#include <iosfwd>

// A contact as one line of a card, without a line break: icon, link, comment. They escape what they write.

/// One entry of a group, as befits its kind and the programs that the machine had at the first call.
void FormatFilialContactsHtml(const VeskContactGroup& group, std::size_t position, std::wostream& out,
                              CardContent content);

/// How the line of one kind of electronic address is written.
struct ContactLineStyle {
    /// Of the link on the screen.
    std::wstring_view scheme;
    std::wstring_view icon;
    /// What goes before the address in the clipboard's link, and in its plain text.
    std::wstring_view hrefPrefix;
    std::wstring textPrefix;
    bool clickable;
    bool copyButton;
};

void WriteContactLine(std::wostream& out, CardContent content, const VeskCOMDataRowOrgFilContactEaddr& contact,
                      const ContactLineStyle& style);
void WritePhoneContactLine(std::wostream& out, CardContent content, const VeskCOMDataRowOrgFilContactPhone& contact,
                           std::wstring_view icon, const std::wstring& label, bool clickable);

void AppendContactComment(const VeskCOMDataRowOrgFilContactEntry& contact, CardContent content, std::wostream& out);
std::wstring MakeContactLinkOpenTag(const VeskCOMDataRowOrgFilContactEaddr& contact, std::wstring_view scheme,
                                    std::wstring_view colour);

/// The id of a copy button's image is this, followed by what follows CardLink::kCopyContact in its link.
constexpr std::wstring_view kCopyImageIdPrefix = L"vesk_mimg_copyaddr:";

/// The plain id of the one image that is written as pressed; empty for none. For the UI thread.
std::wstring& PressedCopyImageId();
