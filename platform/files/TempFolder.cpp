#include "platform/files/TempFolder.h"

#include "platform/files/Abandoned.h"
#include "platform/files/Paths.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"

#include <cstdlib>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Platform {

namespace {

constexpr std::string_view kMark = "vesk-temp-";

/// The descriptor, or -1 when it can't be locked.
int Claim(const std::filesystem::path& folder) {
    const int descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    if (descriptor < 0 || flock(descriptor, LOCK_EX | LOCK_NB) == 0)
        return descriptor;
    close(descriptor);
    return -1;
}

void DeleteUnused(const std::filesystem::path& folder) {
    const int claim = Claim(folder);
    std::error_code ignored;
    if (claim < 0)
        return;
    std::filesystem::remove_all(folder, ignored);
    close(claim);
}

} // namespace

const std::wstring& TempFolder::Path() const {
    if (m_path.empty())
        Make(AskText(GetTempPathW));
    return m_path;
}

void TempFolder::Make(const std::wstring& parent) const {
    DeleteAbandoned(parent);
    std::string name = NativePath(parent) + std::string(kMark) + "XXXXXX";
    if (!mkdtemp(name.data())) {
        FailWithErrno();
        return;
    }
    m_claim = Claim(name);
    m_path = FromUtf8(name);
}

void TempFolder::DeleteAbandoned(const std::wstring& parent) {
    ForEachAbandoned(NativePath(parent), kMark, DeleteUnused);
}

TempFolder::~TempFolder() {
    std::error_code ignored;
    if (!m_path.empty())
        std::filesystem::remove_all(NativePath(m_path), ignored);
    if (m_claim >= 0)
        close(m_claim);
}

} // namespace Platform
