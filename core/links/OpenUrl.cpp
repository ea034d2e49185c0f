#include "core/links/OpenUrl.h"

#include "core/file/UniqueHandle.h"
#include "core/links/COpenURLThread.h"
#include "platform/programs/Shell.h"
#include "platform/sync/Sync.h"

#include <system_error>

void OpenUrl(std::wstring_view address) {
    const std::wstring target = Platform::WebAddress(address);
    if (target.empty())
        return;
    const Tesvil::unique_handle thread(CreateThread(COpenURLThread(target)));
    if (!thread)
        throw std::system_error(EAGAIN, std::generic_category(), "can't start a thread");
}

void OpenMailAddress(const std::wstring& address) {
    OpenUrl(L"mailto:" + address);
}
