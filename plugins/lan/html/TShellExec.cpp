#include "plugins/lan/html/TShellExec.h"

#include "platform/system/Shell.h"
#include "platform/windows/Windows.h"
#include "plugins/shared/text/LatinCase.h"

namespace LumoLan {
namespace {

bool StartsWith(std::wstring_view address, std::wstring_view scheme) {
    return EqualNoLatinCase(address.substr(0, scheme.size()), scheme);
}

void Open(const std::wstring& address) {
    ShellExecuteW(nullptr, L"open", address.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
}

} // namespace

void TShellExec::CallEMail(const TBranchRec& office) {
    Open(StartsWith(office.EMail, L"mailto:") ? office.EMail : L"mailto:" + office.EMail);
}

void TShellExec::CallWebsite(const TBranchRec& office) {
    const bool isComplete = StartsWith(office.Website, L"http://") || StartsWith(office.Website, L"https://");
    Open(isComplete ? office.Website : L"http://" + office.Website);
}

} // namespace LumoLan
