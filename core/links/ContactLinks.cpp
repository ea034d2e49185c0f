#include "core/links/ContactLinks.h"

#include "core/fs/TempFile.h"
#include "core/registry/RegistryRead.h"
#include "core/text/Characters.h"
#include "core/text/Conversion.h"
#include "platform/files/Paths.h"
#include "platform/programs/Shell.h"
#include "platform/windows/Windows.h"

#include <algorithm>
#include <fstream>

namespace {

bool ContentTypeRegistered(const std::wstring& type) try {
    const VeskCommon::RegistryRead key(HKEY_CLASSES_ROOT, L"MIME\\Database\\Content Type\\" + type);
    return true;
} catch (const std::exception&) {
    return false;
}

void OpenAddress(std::wstring scheme, std::wstring_view rest) {
    ShellExecuteW(nullptr, nullptr, scheme.append(rest).c_str(), nullptr, nullptr, SW_SHOWDEFAULT);
}

} // namespace

bool IcqHandlerInstalled() {
    return ContentTypeRegistered(L"application/x-icq");
}

bool SkypeHandlerInstalled() {
    return ContentTypeRegistered(L"application/x-skype");
}

bool CallToInstalled() try {
    const VeskCommon::RegistryRead key(HKEY_CLASSES_ROOT, L"callto\\shell\\open\\command");
    constexpr std::size_t kLongestCommand = 65'534;
    std::wstring command;
    key.FindStringValueExtended([&](const std::wstring& name, const std::wstring& text) {
        if (name.empty())
            command = text;
        return name.empty();
    });
    return command.size() <= kLongestCommand && Platform::IsExecutableFile(ExtractExePath(command));
} catch (const std::exception&) {
    return false;
}

bool OpenIcqContact(std::wstring_view number) try {
    if (number.empty() || !std::ranges::all_of(number, IsDigit))
        return false;
    const std::wstring path = MakeTempFileInTempDir(L"uin");
    std::ofstream file(Platform::NativePath(path), std::ios::binary);
    file << "[ICQ Message User]\r\nUIN=" << WideToAnsi(number) << "\r\n";
    file.close();
    if (!file)
        return false;
    ShellExecuteW(nullptr, L"open", path.c_str(), nullptr, nullptr, SW_SHOWDEFAULT);
    return true;
} catch (const std::exception&) {
    return false;
}

void OpenSkype(std::wstring_view name) {
    OpenAddress(L"skype:", name);
}

void OpenJabber(std::wstring_view address) {
    OpenAddress(L"xmpp:", address);
}

void OpenCallTo(std::wstring_view number) {
    OpenAddress(L"callto:", number);
}

std::wstring ExtractExePath(std::wstring_view command) {
    command = Trimmed(command);
    const std::size_t closingQuote = command.starts_with(L'"') ? command.find(L'"', 1) : command.npos;
    if (closingQuote != command.npos)
        return std::wstring(Trimmed(command.substr(1, closingQuote - 1)));
    return {command.begin(), std::ranges::find_if(command, IsSpace)};
}
