#include "platform/system/FileDraft.h"

#include "platform/system/FileContent.h"
#include "platform/system/FileInformation.h"

namespace Platform {
namespace {

constexpr int kAttempts = 100;

HANDLE OpenToWrite(const std::wstring& path, DWORD disposition) {
    return CreateFileW(path.c_str(), GENERIC_WRITE, 0, nullptr, disposition, FILE_ATTRIBUTE_NORMAL, nullptr);
}

/// Never takes a file that somebody else has left there.
std::wstring CreateBeside(const std::wstring& path) {
    for (int attempt = 1; attempt <= kAttempts; ++attempt) {
        const std::wstring draft = path + L".new" + (attempt > 1 ? std::to_wstring(attempt) : L"");
        const HANDLE file = OpenToWrite(draft, CREATE_NEW);
        if (file != INVALID_HANDLE_VALUE && CloseHandle(file))
            return draft;
        if (GetLastError() != ERROR_FILE_EXISTS)
            break;
    }
    return {};
}

} // namespace

FileDraft::FileDraft(std::wstring path) : m_path(std::move(path)) {
    if (MayReplaceFile(m_path))
        m_draft = CreateBeside(m_path);
}

FileDraft::~FileDraft() {
    if (!m_draft.empty())
        DeleteFileW(m_draft.c_str());
}

bool FileDraft::Commit() {
    const HANDLE file = m_draft.empty() ? INVALID_HANDLE_VALUE : OpenToWrite(m_draft, OPEN_EXISTING);
    if (file == INVALID_HANDLE_VALUE)
        return false;
    const bool onDisk = FlushFileBuffers(file);
    CloseHandle(file);
    if (!onDisk || !MoveFileExW(m_draft.c_str(), m_path.c_str(), MOVEFILE_REPLACE_EXISTING))
        return false;
    m_draft.clear();
    return true;
}

} // namespace Platform
