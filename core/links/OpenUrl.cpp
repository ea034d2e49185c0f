#include "core/links/OpenUrl.h"

#include "core/file/UniqueHandle.h"
#include "core/links/COpenURLThread.h"
#include "core/text/Characters.h"
#include "core/text/RussianCase.h"
#include "platform/sync/Sync.h"
#include "platform/system/Shell.h"

#include <algorithm>
#include <system_error>

namespace {

constexpr std::wstring_view kWebSchemes[] = {L"http", L"https", L"ftp", L"mailto"};

/// Empty for a text that must not be opened.
std::wstring WebAddress(std::wstring_view text) {
    const std::wstring_view scheme = Platform::SchemeOf(text);
    if (std::ranges::count(kWebSchemes, ToLowerRu(scheme)))
        return std::wstring(text);
    // "example.ru:8080" only looks as if it had a scheme.
    const std::size_t colon = text.substr(0, text.find(L'/')).find(L':');
    const bool portOrNothing = colon == text.npos || (colon + 1 < text.size() && IsDigit(text[colon + 1]));
    return !text.empty() && IsLetterOrDigit(text[0]) && portOrNothing ? L"http://" + std::wstring(text) : L"";
}

} // namespace

void OpenUrl(std::wstring_view address) {
    const std::wstring target = WebAddress(Trimmed(address));
    if (target.empty())
        return;
    const Tesvil::unique_handle thread(CreateThread(COpenURLThread(target)));
    if (!thread)
        throw std::system_error(EAGAIN, std::generic_category(), "can't start a thread");
}
