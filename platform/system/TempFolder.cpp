#include "platform/system/TempFolder.h"

#include "platform/system/CodePages.h"
#include "platform/system/Errors.h"
#include "platform/system/Paths.h"

#include <cstdlib>
#include <filesystem>

namespace Platform {

TempFolder::TempFolder() {
    std::string name = NativePath(AskText(GetTempPathW)) + "vesk-XXXXXX";
    if (mkdtemp(name.data()))
        m_path = FromUtf8(name);
    else
        FailWithErrno();
}

TempFolder::~TempFolder() {
    std::error_code ignored;
    if (!m_path.empty())
        std::filesystem::remove_all(NativePath(m_path), ignored);
}

} // namespace Platform
