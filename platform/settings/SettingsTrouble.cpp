#include "platform/settings/SettingsTrouble.h"

#include "platform/settings/Hive.h"
#include "platform/settings/Registry.h"
#include "platform/text/CodePages.h"

#include <atomic>
#include <mutex>

namespace Platform {
namespace {

/// In the top key until the user has been told: the name under which the damaged file was put aside.
constexpr const wchar_t* kPutAside = L"PutAside";

struct State {
    std::atomic<bool> hasNews = true; ///< Another process may have left word in the file.
    std::mutex mutex;                 ///< Guards the rest.
    std::optional<SettingsTrouble> unsaved;
    bool wasUnsaved = false;
};

State& TheState() {
    static auto& state = *new State; // threads may still write at exit
    return state;
}

/// Only one program tells it.
bool IsTakenHere(const Hive& hive, State& state) try {
    return state.hasNews = hive.DeleteValue({}, kPutAside);
} catch (const RegistryFailure&) {
    return true; // the word goes along with a later change, and would never be told
}

} // namespace

std::optional<SettingsTrouble> TakeSettingsTrouble() try {
    Hive::SaveDelayed();
    State& state = TheState();
    if (!state.hasNews.exchange(false))
        return std::nullopt;

    const Hive hive = Hive::OfUser();
    if (const auto putAside = hive.Value({}, kPutAside); putAside && IsTakenHere(hive, state))
        return SettingsTrouble{true, FromUtf16Bytes(putAside->data), ERROR_SUCCESS};
    const std::lock_guard lock(state.mutex);
    return std::exchange(state.unsaved, std::nullopt);
} catch (const RegistryFailure&) {
    return std::nullopt;
}

std::optional<SettingsTrouble> SaveUnsavedSettings() {
    std::optional<SettingsTrouble> trouble;
    try {
        Hive::SaveUnsaved();
    } catch (const RegistryFailure& failure) {
        trouble = {false, FromUtf8(Hive::OfUser().File().native()), failure.error};
    }
    const std::lock_guard lock(TheState().mutex);
    TheState().unsaved.reset();
    return trouble;
}

void NoteUnsavedSettings(const std::filesystem::path& file, DWORD error) {
    State& state = TheState();
    const std::lock_guard lock(state.mutex);
    if (std::exchange(state.wasUnsaved, true))
        return;
    state.unsaved = {false, FromUtf8(file.native()), error};
    state.hasNews = true;
}

void NoteDamagedSettings(const std::filesystem::path& putAside) try {
    Hive::OfUser().SetValue({}, {kPutAside, REG_SZ, ToUtf16Bytes(FromUtf8(putAside.native()))});
    TheState().hasNews = true;
} catch (const RegistryFailure&) {
    // The user is told that nothing can be saved.
}

} // namespace Platform
