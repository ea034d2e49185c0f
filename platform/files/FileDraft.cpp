#include "platform/files/FileDraft.h"

#include "platform/files/Abandoned.h"
#include "platform/files/Drives.h"
#include "platform/files/FileContent.h"
#include "platform/files/FileInformation.h"
#include "platform/files/FileObject.h"
#include "platform/files/Paths.h"
#include "platform/text/CodePages.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Platform {
namespace {

constexpr int kAttempts = 100;
/// In the names of drafts, and of the files that libraries make beside them.
constexpr std::string_view kMark = ".vesk-new";

/// Where the user's own link leads; empty for anything else. Another one's could have him overwrite any of his files.
fs::path TargetOf(const fs::path& link) {
    struct stat status {};
    std::error_code isNoLink;
    const bool isOwn = lstat(link.c_str(), &status) == 0 && status.st_uid == geteuid();
    return isOwn ? fs::read_symlink(link, isNoLink) : fs::path();
}

/// The path itself if no file can be put where its links lead, or a device or pipe would go for it.
std::wstring FollowLinks(std::wstring path) {
    constexpr int kMost = 40;
    fs::path place = NativePath(path), target = TargetOf(place);
    for (int links = 0; links < kMost && !target.empty(); ++links) {
        place = place.parent_path() / target;
        target = TargetOf(place);
    }
    const fs::path folder = place.parent_path() / ".";
    const std::wstring found = FromUtf8(place.native());
    std::error_code isUnknown;
    const bool isUsable = target.empty() && NativePath(found) == place && !fs::is_other(place, isUnknown) &&
                          faccessat(AT_FDCWD, folder.c_str(), W_OK | X_OK, AT_EACCESS) == 0;
    return isUsable ? found : path;
}

void DeleteUnused(const fs::path& path) {
    const std::wstring draft = FromUtf8(path.native());
    const HANDLE file =
        CreateFileW(draft.c_str(), GENERIC_WRITE, 0, nullptr, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr);
    if (file == INVALID_HANDLE_VALUE)
        return;
    DeleteFileW(draft.c_str());
    CloseHandle(file);
}

/// The name is no longer than FileNameOf makes them, which leaves room for those that libraries make beside it.
std::wstring DraftOf(const std::wstring& path, int attempt) {
    const std::size_t name = path.find_last_of(L"/\\") + 1;
    const std::wstring ending = FromUtf8(kMark) + (attempt > 1 ? std::to_wstring(attempt) : L"");
    return path.substr(0, name) + FileNameOf(path.substr(name), ending);
}

/// At once, where it can: a stick may be pulled out. FAT keeps in the folder where a file's content lies, and only the
/// file writes that there. With a journal nothing would be lost, but hundreds of pictures take twice as long.
void PutNameOnDisk(const std::wstring& path) {
    if (HasJournal(path))
        return;
    const fs::path file = NativePath(path);
    for (const fs::path& each : {file, file.parent_path() / "."})
        fsync(Descriptor(open(each.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)).Get());
}

HANDLE OpenShared(const std::wstring& path, DWORD access, DWORD disposition) {
    return CreateFileW(path.c_str(), access, FILE_SHARE_READ | FILE_SHARE_WRITE, nullptr, disposition,
                       FILE_ATTRIBUTE_NORMAL, nullptr);
}

} // namespace

FileDraft::FileDraft(std::wstring path) : m_path(FollowLinks(std::move(path))) {
    const bool isLink = !TargetOf(NativePath(m_path)).empty(); // it goes, and what it leads to stays
    if (m_path.empty() ? !Fail(ERROR_PATH_NOT_FOUND) : !isLink && !MayReplaceFile(m_path))
        return;
    ForEachAbandoned(fs::path(NativePath(m_path)).parent_path(), kMark, DeleteUnused);
    for (int attempt = 1; attempt <= kAttempts; ++attempt) {
        const std::wstring draft = DraftOf(m_path, attempt);
        m_claim = OpenShared(draft, GENERIC_READ, CREATE_NEW);
        if (m_claim != INVALID_HANDLE_VALUE)
            m_draft = draft;
        if (m_claim != INVALID_HANDLE_VALUE || GetLastError() != ERROR_FILE_EXISTS)
            return;
    }
}

FileDraft::~FileDraft() {
    const DWORD error = GetLastError(); // the caller asks for that of Commit
    if (!m_draft.empty())
        DeleteFileW(m_draft.c_str());
    if (m_claim != INVALID_HANDLE_VALUE)
        CloseHandle(m_claim);
    SetLastError(error);
}

bool FileDraft::Commit() {
    return MoveIntoPlace(MOVEFILE_REPLACE_EXISTING);
}

bool FileDraft::CommitAsNew() {
    return MoveIntoPlace(0);
}

bool FileDraft::MoveIntoPlace(DWORD flags) {
    const HANDLE file = m_draft.empty() ? INVALID_HANDLE_VALUE : OpenShared(m_draft, GENERIC_WRITE, OPEN_EXISTING);
    if (file == INVALID_HANDLE_VALUE)
        return false;
    const bool onDisk = FlushFileBuffers(file);
    CloseHandle(file);
    CloseHandle(std::exchange(m_claim, INVALID_HANDLE_VALUE)); // or it would go on to the file
    if (!onDisk || !MoveFileExW(m_draft.c_str(), m_path.c_str(), flags))
        return false;
    m_draft.clear();
    PutNameOnDisk(m_path);
    return true;
}

} // namespace Platform
