#pragma once

#include "platform/system/Handles.h"

#include <string>

namespace Platform {

/// A new file beside an old one, whose place it takes when it is complete. Whoever opens the old name meanwhile, or
/// after a crash, finds the former content. The next one in the folder clears away what killed programs have left
/// there.
class FileDraft {
public:
    /// The file need not exist yet, but its folder must. If it is the user's own link, the file to which that leads is
    /// meant, and the link stays, unless no file can be put there.
    explicit FileDraft(std::wstring path);
    ~FileDraft();
    FileDraft(const FileDraft&) = delete;
    FileDraft& operator=(const FileDraft&) = delete;

    /// An empty file to write to. An empty text, with the last error, when it can't be made or the old one is
    /// protected.
    const std::wstring& Path() const { return m_draft; }

    /// Returns when the content is on the disk and has the old file's name, which a journal may note a moment later.
    /// After a failure, with its last error, the old file is as it was.
    [[nodiscard]] bool Commit();
    /// The same, but a file that has come meanwhile stays, and the error is ERROR_ALREADY_EXISTS.
    [[nodiscard]] bool CommitAsNew();

private:
    bool MoveIntoPlace(DWORD flags);

    const std::wstring m_path;
    std::wstring m_draft;
    /// Tells others that the draft is in use.
    HANDLE m_claim = INVALID_HANDLE_VALUE;
};

} // namespace Platform
