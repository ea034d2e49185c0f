#include "core/links/COpenURLThread.h"

#include "core/links/CDDEMsgWindow.h"
#include "core/registry/RegistryRead.h"
#include "core/system/VersionInfo.h"
#include "core/text/RussianCase.h"
#include "platform/files/Files.h"
#include "platform/programs/Shell.h"

namespace {

constexpr wchar_t kOldBrowser[] = L"iexplore"; // also the name of its service
constexpr WORD kLastOldVersion = 6;

VeskCommon::RegistryRead OpenWebCommandKey() {
    constexpr wchar_t kPath[] = L"http\\shell\\open\\command";
    try {
        return {HKEY_CURRENT_USER, kPath};
    } catch (const std::runtime_error&) {
        return {HKEY_CLASSES_ROOT, kPath};
    }
}

/// Empty when the closing quote is missing.
std::wstring ProgramOf(std::wstring_view command) {
    if (!command.starts_with(L'"'))
        return std::wstring(command.substr(0, command.find(L' ')));
    const std::size_t end = command.find(L'"', 1);
    return end == command.npos ? L"" : std::wstring(command.substr(1, end - 1));
}

} // namespace

void COpenURLThread::operator()() const {
    if (!AskOldBrowser())
        ShellExecuteW(nullptr, L"open", m_address.c_str(), nullptr, nullptr, SW_SHOWDEFAULT);
}

bool COpenURLThread::StartsOldBrowser(std::wstring_view command) {
    if (FindNoCase(command, kOldBrowser) < 0)
        return false;
    const std::wstring program = ProgramOf(command);
    return PathFileExistsW(program.c_str()) &&
           VeskCommon::SplitVersion(VeskCommon::CVersionInfo(program).FileVersion()).major <= kLastOldVersion;
}

bool COpenURLThread::AskOldBrowser() const try {
    return StartsOldBrowser(OpenWebCommandKey().GetString(L"")) && CDDEMsgWindow().OpenUrlByDde(kOldBrowser, m_address);
} catch (...) {
    return false; // the desktop opens it
}
