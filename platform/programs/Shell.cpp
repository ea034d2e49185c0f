#include "platform/programs/Shell.h"

#include "platform/files/Files.h"
#include "platform/files/Paths.h"
#include "platform/programs/DesktopTools.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"
#include "platform/text/LetterCase.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <glib.h>
#include <regex>
#include <sstream>
#include <unistd.h>

using namespace Platform;

namespace {

constexpr UINT_PTR kStarted = 33;
constexpr UINT_PTR kNotFound = 2;
constexpr UINT_PTR kRefused = 5;
constexpr UINT_PTR kNoHandler = 31;

HINSTANCE Result(UINT_PTR code, DWORD error) {
    SetLastError(error);
    return reinterpret_cast<HINSTANCE>(code);
}

// These stay as they are, all others are escaped.
constexpr const char* kAddressSigns = "!#$%&()*+,/:;=?@[]";
// Without those at which some mail programs begin the next field.
constexpr const char* kRecipientsSigns = "!#$()*+,/:=@[]";
constexpr const char* kLetterTextSigns = "!#$%()*+/:=@[]";

/// Handlers are often scripts, which might split an address at its blanks or read its quotes.
std::string Escaped(const std::string& address, const char* signs) {
    g_autofree char* escaped = g_uri_escape_string(address.c_str(), signs, TRUE);
    return escaped;
}

/// Some desktops decode them and go on with "to='...',cc='...'", where an apostrophe before a comma ends a field. Their
/// scripts drop some signs and read "\047" as one. Empty for what can't be decoded.
std::string EscapedRecipients(const std::string& recipients) {
    g_autofree char* decoded = g_uri_unescape_string(recipients.c_str(), nullptr);
    std::string plain = decoded ? decoded : "";
    std::erase_if(plain, [](unsigned char sign) { return sign < ' ' || sign == '\\'; });
    return Escaped(std::regex_replace(plain, std::regex("'(?=,|$)"), "' "), kRecipientsSigns);
}

/// Empty for all but the recipients and the texts: by other fields, mail programs attach files of the user's.
std::string LetterField(const std::string& field) {
    const std::size_t sign = std::min(field.find('='), field.size());
    const std::string name = field.substr(0, sign), value = field.substr(sign);
    const auto is = [&](const char* known) { return g_ascii_strcasecmp(name.c_str(), known) == 0; };
    if (is("to") || is("cc") || is("bcc"))
        return name + EscapedRecipients(value);
    return is("subject") || is("body") || is("in-reply-to") ? name + Escaped(value, kLetterTextSigns) : "";
}

std::string LetterAddress(const std::string& address) {
    const std::size_t start = address.find(':') + 1, end = std::min(address.find('?'), address.size());
    std::string letter = address.substr(0, start) + EscapedRecipients(address.substr(start, end - start));
    std::istringstream fields(address.substr(std::min(end + 1, address.size())));
    char sign = '?';
    for (std::string field; std::getline(fields, field, '&');) {
        // Some pages have "&amp;" even in the address itself.
        const std::string safe = LetterField(field.starts_with("amp;") ? field.substr(4) : field);
        if (!safe.empty())
            letter.append(1, std::exchange(sign, '&')).append(safe);
    }
    return letter;
}

HINSTANCE Open(const std::string& argument) {
    return StartDesktopTool({"xdg-open", argument}).valid() ? Result(kStarted, ERROR_SUCCESS)
                                                            : Result(kNoHandler, ERROR_NO_ASSOCIATION);
}

} // namespace

HINSTANCE ShellExecuteW(HWND, const wchar_t* verb, const wchar_t* target, const wchar_t* parameters,
                        const wchar_t* directory, int) {
    if (!target || (verb && verb != std::wstring_view(L"open")) || parameters || directory)
        return Result(kNoHandler, ERROR_NOT_SUPPORTED);
    if (EqualInAnyCase(SchemeOf(target), L"mailto"))
        return Open(LetterAddress(ToUtf8(target)));
    if (!SchemeOf(target).empty())
        return Open(Escaped(ToUtf8(target), kAddressSigns));
    if (!PathFileExistsW(target))
        return Result(kNotFound, GetLastError());
    if (IsExecutableFile(target))
        return Result(kRefused, ERROR_ACCESS_DENIED);
    // A full path cannot be taken for an option.
    return Open(
        ToUtf8(AskText([&](DWORD size, wchar_t* path) { return GetFullPathNameW(target, size, path, nullptr); })));
}

std::wstring_view Platform::SchemeOf(std::wstring_view address) {
    const std::string narrow = ToUtf8(address);
    g_autofree char* scheme = g_uri_parse_scheme(narrow.c_str());
    const std::size_t length = scheme ? std::string_view(scheme).size() : 0;
    return address.substr(0, length > 1 ? length : 0);
}

std::wstring Platform::WebAddress(std::wstring_view text) {
    while (!text.empty() && g_unichar_isspace(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && g_unichar_isspace(text.back()))
        text.remove_suffix(1);
    constexpr std::wstring_view kSchemes[] = {L"http", L"https", L"ftp", L"mailto"};
    const std::wstring_view scheme = SchemeOf(text);
    if (std::ranges::any_of(kSchemes, [&](std::wstring_view known) { return EqualInAnyCase(scheme, known); }))
        return std::wstring(text);
    if (text.starts_with(L"//"))
        text.remove_prefix(2);
    // "example.ru:8080" only looks as if it had a scheme.
    const std::size_t colon = text.substr(0, text.find(L'/')).find(L':');
    const bool hasPortOrNothing = colon == text.npos || (colon + 1 < text.size() && g_unichar_isdigit(text[colon + 1]));
    return !text.empty() && g_unichar_isalnum(text[0]) && hasPortOrNothing ? L"http://" + std::wstring(text) : L"";
}

bool Platform::IsExecutableFile(std::wstring_view path) {
    const std::string native = NativePath(path);
    std::error_code ignored;
    return std::filesystem::is_regular_file(native, ignored) &&
           faccessat(AT_FDCWD, native.c_str(), X_OK, AT_EACCESS) == 0;
}
