#include "update/installer/Msiexec.h"

#include "core/file/UniqueHandle.h"
#include "core/text/Replace.h"
#include "platform/programs/Programs.h"
#include "platform/sync/Sync.h"
#include "platform/windows/Windows.h"

void RunMsiexecWith(const std::wstring& parameters) {
    SHELLEXECUTEINFOW execution{.cbSize = sizeof execution,
                                .fMask = SEE_MASK_NOCLOSEPROCESS,
                                .lpVerb = L"open",
                                .lpFile = L"msiexec",
                                .lpParameters = parameters.c_str(),
                                .nShow = SW_SHOWDEFAULT};
    if (!ShellExecuteExW(&execution))
        return;
    const Tesvil::unique_handle process(execution.hProcess);
    WaitForSingleObject(process.get(), INFINITE);
}

std::wstring QuotedPath(std::wstring path) {
    // Both separate folders, but a backslash could also change what the quote after it means.
    ReplaceAll(path, L"\\", L"/");
    ReplaceAll(path, L"\"", L"\\\"");
    return L'"' + path + L'"';
}
