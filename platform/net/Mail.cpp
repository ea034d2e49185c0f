#include "platform/net/Mail.h"

#include "platform/files/Paths.h"
#include "platform/programs/DesktopTools.h"
#include "platform/text/CodePages.h"
#include "platform/windows/AskOthers.h"

using namespace Platform;

// A mail program that isn't running yet may keep the tool until the user closes it.
static constexpr std::chrono::seconds kLongestWait{3};

ULONG MAPISendMail(const MapiMessage& message) {
    std::future<int> result = StartDesktopTool({"xdg-email", "--utf8", "--subject", ToUtf8(message.subject), "--body",
                                                ToUtf8(message.noteText), "--attach", NativePath(message.attachment)});
    if (!result.valid())
        return MAPI_E_NOT_SUPPORTED;
    const auto code = AskOthers([result = std::move(result)]() mutable { return result.get(); }, kLongestWait);
    return code.value_or(0) == 0 ? SUCCESS_SUCCESS : MAPI_E_FAILURE;
}
