#pragma once

#include <string>
#include <string_view>

/// The fragment in UTF-8 inside the header and footer of the clipboard's "HTML Format", with their offsets filled in.
std::string MakeClipboardHtml(std::wstring_view fragment);

/// Replaces the clipboard's contents with those of the two that are not empty. False when one of them could not be put
/// there; the other still is.
bool CopyHtmlToClipboard(std::wstring_view html, std::wstring_view plainText);
