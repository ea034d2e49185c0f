#include "plugins/lan/html/TShellExec.h"

#include "platform/programs/Shell.h"
#include "platform/windows/Windows.h"
#include "plugins/shared/text/LatinCase.h"

namespace LumoLan {
namespace {

void Open(const std::wstring& address) {
    ShellExecuteW(nullptr, L"open", address.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
}

} // namespace

void TShellExec::CallEMail(const TBranchRec& office) {
    const bool isWhole = EqualNoLatinCase(Platform::SchemeOf(office.EMail), L"mailto");
    Open(isWhole ? office.EMail : L"mailto:" + office.EMail);
}

void TShellExec::CallWebsite(const TBranchRec& office) {
    if (const std::wstring address = Platform::WebAddress(office.Website); !address.empty())
        Open(address);
}

} // namespace LumoLan
