#include "app/shell/Switches.h"

#include "core/log/Config.h"
#include "core/text/RussianCase.h"
#include "ui/frame/VeskPaintManager.h"

#include <atomic>

namespace {

constexpr std::pair<std::wstring_view, Switch> kSwitchNames[] = {
    {L"Automation", Switch::Embedding},
    {L"Behind", Switch::Behind},
    {L"Embedding", Switch::Embedding},
    {L"ForceFeedback", Switch::ForceFeedback},
    {L"install_updates", Switch::InstallUpdates},
    {L"NoMTA", Switch::Separate},
    {L"NoSkin", Switch::NoSkin},
    {L"NoTheme", Switch::NoSkin},
    {L"NoUpdate", Switch::NoUpdate},
    {L"Register", Switch::RegServer},
    {L"RegServer", Switch::RegServer},
    {L"retry_updates", Switch::RetryUpdates},
    {L"Separate", Switch::Separate},
    {L"show_updates", Switch::ShowUpdates},
    {L"Unregister", Switch::UnregServer},
    {L"UnregServer", Switch::UnregServer},
};

constexpr std::wstring_view kLogName = L"Log";
constexpr std::wstring_view kLogPrefix = L"Log:";
constexpr const wchar_t* kLogEverything = L"{*}";

/// Whether the skin is settled, be it that there is none.
std::atomic<bool> skinSettled;
std::atomic<bool> forceFeedback, separateMode;

} // namespace

std::optional<GivenSwitch> ParseSwitch(std::wstring_view word) {
    if (!word.starts_with(L'-') && !word.starts_with(L'/'))
        return std::nullopt;
    word.remove_prefix(1);

    if (EqualNoCase(word, kLogName))
        return GivenSwitch{Switch::Log, kLogEverything};
    if (EqualNoCase(word.substr(0, kLogPrefix.size()), kLogPrefix))
        return GivenSwitch{Switch::Log, std::wstring(word.substr(kLogPrefix.size()))};
    for (const auto& [text, name] : kSwitchNames)
        if (EqualNoCase(word, text))
            return GivenSwitch{name, {}};
    return std::nullopt;
}

void ApplySwitch(const GivenSwitch& given) {
    if (given.name == Switch::Log && !given.value.empty())
        VeskLog::ApplyConfig(VeskLog::ParsedConfig(given.value));
    else if (given.name == Switch::NoSkin)
        SetNoSkinSwitch();
    else if (given.name == Switch::ForceFeedback)
        SetForceFeedbackSwitch();
}

void SetNoSkinSwitch() {
    skinSettled = true;
}

void ApplySkin() {
    if (!skinSettled.exchange(true))
        ApplyThemeToControls();
}

void SetForceFeedbackSwitch() {
    forceFeedback = true;
}

bool IsForceFeedbackSwitch() {
    return forceFeedback;
}

void SetSeparateMode() {
    separateMode = true;
}

bool IsSeparateMode() {
    return separateMode;
}
