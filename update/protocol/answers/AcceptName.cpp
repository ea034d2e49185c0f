#include "update/protocol/answers/AcceptName.h"

#include "core/log/Log.h"
#include "update/packages/PackageParsedName.h"

namespace UpdateServerLib {

bool AcceptName(std::string_view text) {
    if (V3::IsSafeInFileName(text))
        return true;

    // The server is not to write lines of its own into the log.
    std::string shown(text);
    std::ranges::replace_if(
        shown, [](unsigned char byte) { return byte < ' '; }, '?');
    VeskLog::Log<VeskLog::lvl::ERROR>(L"UpdateServerLib") << "Unsafe package name skipped: " << shown;
    return false;
}

} // namespace UpdateServerLib
