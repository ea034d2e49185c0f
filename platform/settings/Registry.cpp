#include "platform/settings/Registry.h"

#include "platform/files/Paths.h"
#include "platform/settings/Autostart.h"
#include "platform/settings/DesktopHandlers.h"
#include "platform/system/Handles.h"

#include <algorithm>
#include <ranges>

using namespace Platform;

namespace {

struct KeyObject : KernelObject {
    HKEY root;
    /// Below the root.
    KeyPath path;
    REGSAM access;
    /// Where it is stored. A key that stands for a setting of the desktop has no hive, only values.
    std::optional<Hive> hive;
    std::vector<RegistryValue> desktopValues;

    KeyPath Stored() const {
        KeyPath stored = root == HKEY_CLASSES_ROOT ? KeyPath{L"Software", L"Classes"} : KeyPath{};
        stored.insert(stored.end(), path.begin(), path.end());
        return stored;
    }

    std::vector<RegistryValue> Values() const { return hive ? hive->Values(Stored()) : desktopValues; }

    std::optional<RegistryValue> Value(std::wstring_view name) const {
        if (hive)
            return hive->Value(Stored(), name);
        const auto found = std::ranges::find(desktopValues, name, &RegistryValue::name);
        return found == desktopValues.end() ? std::nullopt : std::optional(*found);
    }
};

template <class Body>
LSTATUS Guarded(Body body) try {
    body();
    return ERROR_SUCCESS;
} catch (const RegistryFailure& failure) {
    return failure.error;
}

void Require(bool condition, DWORD error) {
    if (!condition)
        throw RegistryFailure{error};
}

bool IsRoot(HKEY key) {
    return key == HKEY_CLASSES_ROOT || key == HKEY_CURRENT_USER || key == HKEY_LOCAL_MACHINE;
}

/// Also where the root's new keys go.
Hive HiveOf(HKEY root) {
    return root == HKEY_CURRENT_USER ? Hive::OfUser() : Hive::OfMachine();
}

KeyObject KeyOf(HKEY handle, REGSAM needed) {
    if (IsRoot(handle)) {
        KeyObject root;
        root.root = handle;
        root.access = KEY_READ | KEY_WRITE;
        root.hive = HiveOf(handle);
        return root;
    }
    const auto key = FromHandle<KeyObject>(handle);
    Require(key != nullptr, ERROR_INVALID_HANDLE);
    Require((key->access & needed) == needed, ERROR_ACCESS_DENIED);
    return *key;
}

std::wstring_view TextOf(const wchar_t* text) {
    return text ? text : L"";
}

KeyObject KeyBelow(HKEY parent, const wchar_t* path, REGSAM access) {
    KeyObject key = KeyOf(parent, 0);
    for (const auto name : std::views::split(TextOf(path), L'\\'))
        if (!name.empty())
            key.path.emplace_back(name.begin(), name.end());
    key.access = access;
    key.hive = HiveOf(key.root);
    if (key.root == HKEY_CLASSES_ROOT && Hive::OfUser().HasKey(key.Stored()))
        key.hive = Hive::OfUser();
    return key;
}

bool IsStored(const KeyObject& key) {
    return key.path.empty() || key.hive->HasKey(key.Stored());
}

void AskDesktop(KeyObject& key) {
    const auto values = key.root == HKEY_CLASSES_ROOT ? DesktopHandlerKey(key.path) : std::nullopt;
    Require(values.has_value(), ERROR_FILE_NOT_FOUND);
    key.hive.reset();
    key.desktopValues = *values;
}

HKEY Open(const KeyObject& key) {
    if (key.access & KEY_WRITE) {
        Require(key.hive.has_value(), ERROR_ACCESS_DENIED);
        key.hive->RequireWritable();
    }
    return static_cast<HKEY>(OpenHandle(std::make_shared<KeyObject>(key)));
}

void StoreValue(const RegistryValue& value, DWORD* type, BYTE* data, DWORD* size) {
    Require(!data || size, ERROR_INVALID_PARAMETER);
    const bool fits = !data || value.data.size() <= *size;
    if (type)
        *type = value.type;
    if (size)
        *size = static_cast<DWORD>(value.data.size());
    Require(fits, ERROR_MORE_DATA);
    if (data)
        std::ranges::copy(value.data, data);
}

DWORD StoreName(const std::wstring& name, wchar_t* buffer, DWORD size) {
    Require(name.size() < size, ERROR_MORE_DATA);
    return CopyOut(name, buffer, size);
}

} // namespace

LSTATUS RegOpenKeyExW(HKEY parent, const wchar_t* path, DWORD, REGSAM access, HKEY* result) {
    return Guarded([&] {
        KeyObject key = KeyBelow(parent, path, access);
        if (!IsStored(key))
            AskDesktop(key);
        *result = Open(key);
    });
}

LSTATUS RegCreateKeyExW(HKEY parent, const wchar_t* path, DWORD, const wchar_t*, DWORD options, REGSAM access,
                        SECURITY_ATTRIBUTES*, HKEY* result, DWORD* disposition) {
    return Guarded([&] {
        Require(options == REG_OPTION_NON_VOLATILE, ERROR_NOT_SUPPORTED);
        const KeyObject key = KeyBelow(parent, path, access);
        const bool existed = IsStored(key);
        if (!existed) {
            key.hive->RequireWritable();
            key.hive->CreateKey(key.Stored());
        }
        *result = Open(key);
        if (disposition)
            *disposition = existed ? REG_OPENED_EXISTING_KEY : REG_CREATED_NEW_KEY;
    });
}

LSTATUS RegDeleteTreeW(HKEY parent, const wchar_t* path) {
    return Guarded([&] {
        const KeyObject key = KeyBelow(parent, path, KEY_WRITE);
        Require(!key.path.empty(), ERROR_ACCESS_DENIED);
        Require(IsStored(key), ERROR_FILE_NOT_FOUND);
        key.hive->RequireWritable();
        key.hive->DeleteKey(key.Stored());
    });
}

LSTATUS RegCloseKey(HKEY key) {
    return IsRoot(key) || (FromHandle<KeyObject>(key) && CloseHandle(key)) ? ERROR_SUCCESS : ERROR_INVALID_HANDLE;
}

LSTATUS RegQueryValueExW(HKEY key, const wchar_t* name, DWORD*, DWORD* type, BYTE* data, DWORD* size) {
    return Guarded([&] {
        const auto value = KeyOf(key, KEY_QUERY_VALUE).Value(TextOf(name));
        Require(value.has_value(), ERROR_FILE_NOT_FOUND);
        StoreValue(*value, type, data, size);
    });
}

LSTATUS RegSetValueExW(HKEY handle, const wchar_t* name, DWORD, DWORD type, const BYTE* data, DWORD size) {
    return Guarded([&] {
        Require(data || size == 0, ERROR_INVALID_PARAMETER);
        const KeyObject key = KeyOf(handle, KEY_SET_VALUE);
        const RegistryValue value{std::wstring(TextOf(name)), type, std::string(data, data + size)};
        if (key.root == HKEY_LOCAL_MACHINE)
            WriteAutostartEntry(key.path, value);
        key.hive->SetValue(key.Stored(), value);
    });
}

LSTATUS RegDeleteValueW(HKEY handle, const wchar_t* name) {
    return Guarded([&] {
        const KeyObject key = KeyOf(handle, KEY_SET_VALUE);
        if (key.root == HKEY_LOCAL_MACHINE)
            DeleteAutostartEntry(key.path, TextOf(name));
        Require(key.hive->DeleteValue(key.Stored(), TextOf(name)), ERROR_FILE_NOT_FOUND);
    });
}

LSTATUS RegEnumValueW(HKEY key, DWORD index, wchar_t* name, DWORD* nameLength, DWORD*, DWORD* type, BYTE* data,
                      DWORD* size) {
    return Guarded([&] {
        const auto values = KeyOf(key, KEY_QUERY_VALUE).Values();
        Require(index < values.size(), ERROR_NO_MORE_ITEMS);
        *nameLength = StoreName(values[index].name, name, *nameLength);
        StoreValue(values[index], type, data, size);
    });
}

LSTATUS RegEnumKeyW(HKEY handle, DWORD index, wchar_t* name, DWORD nameSize) {
    return Guarded([&] {
        const KeyObject key = KeyOf(handle, KEY_ENUMERATE_SUB_KEYS);
        const auto names = key.hive ? key.hive->SubKeys(key.Stored()) : KeyPath();
        Require(index < names.size(), ERROR_NO_MORE_ITEMS);
        StoreName(names[index], name, nameSize);
    });
}

LSTATUS RegQueryInfoKeyW(HKEY key, REG_KEY_INFO* info) {
    return Guarded([&] {
        *info = {};
        for (const RegistryValue& value : KeyOf(key, KEY_QUERY_VALUE).Values()) {
            ++info->values;
            info->longestValueName = std::max(info->longestValueName, static_cast<DWORD>(value.name.size()));
            info->longestValueData = std::max(info->longestValueData, static_cast<DWORD>(value.data.size()));
        }
    });
}
