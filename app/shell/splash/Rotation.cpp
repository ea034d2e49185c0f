#include "app/shell/splash/Rotation.h"

#include "core/log/Log.h"
#include "core/registry/SettingsKeys.h"
#include "platform/sync/Clock.h"

std::uint32_t NextRowInTurn(const std::wstring& city, const wchar_t* setting, std::uint32_t rows) {
    std::uint32_t last = 0;
    try {
        last = VeskCommon::OpenSettingsKeyRead(city)->GetDword(setting);
    } catch (const std::exception&) {
        last = MakeRandomSource()() % rows;
    }
    return last < rows ? last + 1 : 1;
}

void RememberRowShown(const std::wstring& city, const wchar_t* setting, std::uint32_t row) try {
    VeskCommon::OpenSettingsKeyWrite(city)->SetDword(setting, row);
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"Splash") << "Can't remember the picture shown: " << error.what();
}

std::mt19937 MakeRandomSource() {
    return std::mt19937(GetTickCount());
}
