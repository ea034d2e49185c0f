#include "api/host/plugins/ProhibitedPlugins.h"

#include "core/Exceptions.h"
#include "core/registry/SettingsKeys.h"
#include "core/text/ParseUnsigned.h"

using namespace VeskCommon;

namespace {

constexpr const wchar_t* kListKey = L"plugins\\prohibit_by_path";
constexpr std::wstring_view kItemPrefix = L"item";
constexpr const wchar_t* kPathValue = L"path";

/// By the names of their keys.
std::map<std::wstring, std::wstring> ReadEntries() {
    std::map<std::wstring, std::wstring> entries;
    try {
        const RegistryRead list(OpenSettingsKeyRead()->Key(), kListKey);
        wchar_t name[256];
        for (DWORD index = 0; RegEnumKeyW(list.Key(), index, name, std::size(name)) == ERROR_SUCCESS; ++index)
            entries[name] = RegistryRead(list.Key(), name).GetString(kPathValue, L"");
    } catch (const std::runtime_error&) {
        // There is no list until a plug-in is disabled.
    }
    return entries;
}

void RequireSuccess(LSTATUS status) {
    if (status != ERROR_SUCCESS)
        throw Tesvil::exception("can't change the list of disabled plug-ins");
}

} // namespace

bool ProhibitedPlugins::Contains(const std::wstring& descriptorPath) {
    if (!m_loaded)
        Load(false);
    return m_keysByPath.contains(descriptorPath);
}

void ProhibitedPlugins::Load(bool renumber) {
    if (renumber)
        m_highestNumber = 0;
    m_keysByPath.clear();

    for (const auto& [key, path] : ReadEntries()) {
        if (renumber && key.starts_with(kItemPrefix)) {
            const std::optional<std::uint32_t> number = ParseUnsigned(key.substr(kItemPrefix.size()));
            if (!number)
                continue;
            m_highestNumber = std::max<std::uint64_t>(m_highestNumber, *number);
        }
        m_keysByPath[path].insert(key);
    }
    m_loaded = true;
}

void ProhibitedPlugins::Save(const std::wstring& descriptorPath, bool enabled) {
    Load(!enabled);
    const auto entries = m_keysByPath.find(descriptorPath);
    if (enabled == (entries == m_keysByPath.end()))
        return;

    const RegistryWrite list(OpenSettingsKeyWrite()->Key(), kListKey);
    if (enabled) {
        for (const std::wstring& key : entries->second)
            RequireSuccess(RegDeleteTreeW(list.Key(), key.c_str()));
    } else {
        RegistryWrite entry(list.Key(), std::wstring(kItemPrefix) + std::to_wstring(m_highestNumber + 1));
        RequireSuccess(entry.SetString(kPathValue, descriptorPath));
    }
}
