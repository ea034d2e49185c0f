#pragma once

#include <string>

namespace Platform {

/// A new folder among the temporary files that only this user can open, made when it is needed. It goes with all that
/// is in it; a killed program's is deleted by a later one there. For one thread at a time.
class TempFolder {
public:
    TempFolder() = default;
    /// Makes it at once in that folder, which has a separator at its end, if that can be.
    explicit TempFolder(const std::wstring& parent) { Make(parent); }
    ~TempFolder();
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;

    /// What killed programs have left in that folder, after a day.
    static void DeleteAbandoned(const std::wstring& parent);

    /// Without a separator at its end. Empty, with the last error, while the folder can't be made.
    const std::wstring& Path() const;

private:
    void Make(const std::wstring& parent) const;

    mutable std::wstring m_path;
    /// The open folder, locked to tell others that it is in use.
    mutable int m_claim = -1;
};

} // namespace Platform
