#include "api/host/bases/KnownBases.h"

#include "core/registry/SettingsKeys.h"

#include <vector>

using namespace VeskCommon;

namespace {

constexpr const wchar_t* kListKey = L"KnownBases";
constexpr const wchar_t* kCheckTimeSuffix = L"_check_time";
constexpr const wchar_t* kEntryPrefix = L"reg_";
constexpr unsigned kNameAttempts = 16;

struct Entry {
    std::wstring name;
    std::wstring path;
};

std::vector<Entry> ReadEntries(const RegistryRead& list) {
    std::vector<Entry> entries;
    list.FindStringValue([&](const std::wstring& name, const std::wstring& path) {
        if (!name.ends_with(kCheckTimeSuffix))
            entries.push_back({name, path});
        return false;
    });
    return entries;
}

/// The names of the entries that are of no use.
std::vector<std::wstring> Visit(const RegistryRead& list, const KnownBaseVisitor& visit) {
    std::vector<std::wstring> useless;
    for (const auto& [name, path] : ReadEntries(list))
        if (!visit(path, list.GetString(name + kCheckTimeSuffix, L"")))
            useless.push_back(name);
    return useless;
}

void VisitMachineList(const KnownBaseVisitor& visit) try {
    Visit(RegistryRead(OpenMachineSettingsKeyRead()->Key(), kListKey), visit);
} catch (const std::exception&) {
}

void WithUserList(const std::function<void(RegistryWrite&)>& work) try {
    RegistryWrite list(OpenSettingsKeyWrite()->Key(), kListKey);
    work(list);
} catch (const std::exception&) {
}

} // namespace

void VisitKnownBases(const KnownBaseVisitor& visit) {
    VisitMachineList(visit);
    WithUserList([&](RegistryWrite& list) {
        for (const std::wstring& name : Visit(list, visit)) {
            list.DeleteValue(name);
            list.DeleteValue(name + kCheckTimeSuffix);
        }
    });
}

void RegisterKnownBasePath(const std::wstring& path) {
    WithUserList([&](RegistryWrite& list) {
        if (list.FindStringValue([&](const std::wstring&, const std::wstring& known) { return known == path; }))
            return;
        if (const std::wstring name = list.MakeUniqueValueName(kEntryPrefix, false, kNameAttempts); !name.empty())
            list.SetString(name, path);
    });
}

void RegisterCheckedBaseByPath(const std::wstring& path, const std::wstring& checkTime) {
    WithUserList([&](RegistryWrite& list) {
        for (const Entry& entry : ReadEntries(list))
            if (entry.path == path)
                list.SetString(entry.name + kCheckTimeSuffix, checkTime);
    });
}
