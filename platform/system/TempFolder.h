#pragma once

#include <string>

namespace Platform {

/// A new folder among the temporary files that only this user can open. It goes with all that is in it; a killed
/// program's is deleted by a later one.
class TempFolder {
public:
    TempFolder();
    ~TempFolder();
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;

    /// Without a separator at its end. Empty, with the last error, when the folder could not be made.
    const std::wstring& Path() const { return m_path; }

private:
    std::wstring m_path;
    /// The open folder, locked to tell others that it is in use.
    int m_claim = -1;
};

} // namespace Platform
