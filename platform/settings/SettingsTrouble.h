#pragma once

#include "platform/Types.h"

#include <filesystem>
#include <optional>
#include <string>

namespace Platform {

/// What the user should know of the settings.
struct SettingsTrouble {
    bool wasDamaged;   ///< Otherwise they could not be saved.
    std::wstring file; ///< Where the damaged file lies now, or the one that could not be written.
    DWORD error;       ///< Why it could not.
};

/// Damage is told to one caller in all processes, also if another one has found it; that nothing can be saved to one in
/// each process. Also saves what had to wait for another process. Quick when there is no news. Any thread may call.
std::optional<SettingsTrouble> TakeSettingsTrouble();

/// Tries once more to save what the user's file has not taken yet. Nothing when all is saved; TakeSettingsTrouble
/// doesn't tell of it any more.
std::optional<SettingsTrouble> SaveUnsavedSettings();

// For the registry itself, and for the user's file only. The second writes to the new file.
void NoteUnsavedSettings(const std::filesystem::path& file, DWORD error);
void NoteDamagedSettings(const std::filesystem::path& putAside);

} // namespace Platform
