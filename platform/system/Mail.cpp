#include "platform/system/Mail.h"

#include "platform/system/CodePages.h"
#include "platform/system/DesktopTools.h"
#include "platform/system/Paths.h"

using namespace Platform;

// A mail program that isn't running yet may keep the tool until the user closes it.
static constexpr std::chrono::seconds kLongestWait{3};

ULONG MAPISendMail(const MapiMessage& message) {
    std::future<int> result = StartDesktopTool({"xdg-email", "--utf8", "--subject", ToUtf8(message.subject), "--body",
                                                ToUtf8(message.noteText), "--attach", NativePath(message.attachment)});
    if (!result.valid())
        return MAPI_E_NOT_SUPPORTED;
    const bool failed = result.wait_for(kLongestWait) == std::future_status::ready && result.get() != 0;
    return failed ? MAPI_E_FAILURE : SUCCESS_SUCCESS;
}
