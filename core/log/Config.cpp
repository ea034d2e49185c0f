#include "core/log/Config.h"

#include "core/system/Module.h"
#include "platform/files/Files.h"
#include "platform/files/Paths.h"
#include "platform/files/ShellFolders.h"
#include "platform/programs/Process.h"
#include "platform/sync/Time.h"

#include <cwchar>
#include <fstream>

namespace VeskLog {
namespace {

/// With a separator at its end; empty when there is none.
std::wstring LogFolder() try {
    wchar_t desktop[MAX_PATH];
    if (FAILED(SHGetFolderPathW(nullptr, CSIDL_DESKTOPDIRECTORY, nullptr, SHGFP_TYPE_CURRENT, desktop)))
        return {};
    const std::wstring folder = desktop + (L'/' + ExeFileName()) + L"_Log/";
    return PathFileExistsW(folder.c_str()) ? folder : L"";
} catch (const std::exception&) {
    return {};
}

/// Each byte of the file is one character.
std::wstring ConfigText(const std::wstring& folder) {
    std::ifstream file(Platform::NativePath(folder + L"log.cfg"), std::ios::binary);
    if (!file)
        return L"{*}";
    std::wstring text;
    for (char byte; file.get(byte);)
        text += static_cast<unsigned char>(byte);
    return text;
}

Config& Loaded(Config& config) {
    if (const std::wstring folder = LogFolder(); !folder.empty())
        config.Apply(ParsedConfig(ConfigText(folder)));
    return config;
}

} // namespace

LevelSet Config::Levels(std::wstring_view category) const {
    std::lock_guard lock(m_mutex);
    return Find(category);
}

bool Config::Allows(lvl level, std::wstring_view category) const {
    std::lock_guard lock(m_mutex);
    return Find(category).contains(level);
}

void Config::SetLevels(const std::wstring& category, const LevelSet& levels) {
    std::lock_guard lock(m_mutex);
    m_levels[category] = levels;
}

void Config::Apply(const ParsedConfig& parsed) {
    if (parsed.failed)
        return;
    LevelMap levels{{L"", {}}};
    for (const category_levels& entry : parsed.entries)
        levels[entry.name] = entry.levels;
    std::lock_guard lock(m_mutex);
    m_levels.swap(levels);
}

const LevelSet& Config::Find(std::wstring_view category) const {
    const auto found = m_levels.find(category);
    return found == m_levels.end() ? m_levels.at(L"") : found->second;
}

Config& GetConfig() {
    static Config& config = Loaded(*new Config(LogFilePath())); // never freed: static objects log while they end
    return config;
}

std::wstring LogFilePath() {
    const std::wstring folder = LogFolder();
    if (folder.empty())
        return {};
    SYSTEMTIME now;
    GetLocalTime(&now);
    wchar_t name[64];
    std::swprintf(name, std::size(name), L"%02d.%02d.%04d_%u.log", now.wDay, now.wMonth, now.wYear,
                  GetCurrentProcessId());
    return folder + name;
}

void LoadConfig() {
    Loaded(GetConfig());
}

void ApplyConfig(const ParsedConfig& parsed) {
    GetConfig().Apply(parsed);
}

void ResetConfig() {
    ApplyConfig(ParsedConfig(L""));
}

void SetCategoryLevels(const std::wstring& category, const LevelSet& levels) {
    GetConfig().SetLevels(category, levels);
}

LevelSet CategoryLevels(std::wstring_view category) {
    return GetConfig().Levels(category);
}

} // namespace VeskLog
