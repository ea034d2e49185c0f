#include "core/registry/RegistryRead.h"

#include "core/file/MemoryCursor.h"
#include "platform/settings/RegistryBatch.h"
#include "platform/sync/Clock.h"
#include "platform/text/CodePages.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>
#include <vector>

namespace VeskCommon {
namespace {

constexpr int kLargestNameNumber = 32768;

HKEY OpenKey(HKEY root, const std::wstring& path) {
    HKEY key = nullptr;
    if (RegOpenKeyExW(root, path.c_str(), 0, KEY_READ, &key) != ERROR_SUCCESS)
        throw std::runtime_error("no registry key");
    return key;
}

struct NamedValue {
    std::wstring name;
    DWORD type = 0;
    std::vector<BYTE> data;
};

/// Those that can be read.
std::vector<NamedValue> ReadValues(HKEY key) {
    const Platform::RegistryBatch batch;
    REG_KEY_INFO info{};
    RegQueryInfoKeyW(key, &info);
    std::vector<NamedValue> values;
    for (DWORD index = 0; index < info.values; ++index) {
        DWORD length = info.longestValueName + 1;
        DWORD size = info.longestValueData;
        NamedValue value{std::wstring(length, L'\0'), 0, std::vector<BYTE>(size + 1)};
        if (RegEnumValueW(key, index, value.name.data(), &length, nullptr, &value.type, value.data.data(), &size) !=
            ERROR_SUCCESS)
            continue;
        value.name.resize(length);
        value.data.resize(size);
        values.push_back(std::move(value));
    }
    return values;
}

template <class Value>
Value Required(std::optional<Value> value) {
    if (!value)
        throw std::runtime_error("registry value is absent");
    return *std::move(value);
}

std::wstring TextUpToNul(const BYTE* data, DWORD size) {
    return Platform::FromUtf16Bytes(Tesvil::as_text({data, data ? size : 0})).c_str();
}

} // namespace

bool RegistryRead::QueryFilterString::operator()(const std::wstring& name, DWORD type, const BYTE* data,
                                                 DWORD size) const {
    return type == REG_SZ && predicate(name, TextUpToNul(data, size));
}

bool RegistryRead::QueryFilterStringExtended::operator()(const std::wstring& name, DWORD type, const BYTE* data,
                                                         DWORD size) const {
    return (type == REG_SZ || type == REG_EXPAND_SZ) && predicate(name, TextUpToNul(data, size));
}

RegistryRead::RegistryRead(HKEY root, const std::wstring& path) : m_key(OpenKey(root, path)) {}

RegistryRead::~RegistryRead() {
    RegCloseKey(m_key);
}

std::optional<std::string> RegistryRead::ReadData(const std::wstring& name, DWORD type) const {
    constexpr DWORD kUsualSize = 512;
    std::string data;
    DWORD size = kUsualSize;
    DWORD storedType = 0;
    LSTATUS status = ERROR_MORE_DATA;
    while (status == ERROR_MORE_DATA) {
        data.resize(size);
        status =
            RegQueryValueExW(m_key, name.c_str(), nullptr, &storedType, reinterpret_cast<BYTE*>(data.data()), &size);
    }
    if (status != ERROR_SUCCESS || storedType != type)
        return std::nullopt;
    data.resize(size);
    return data;
}

std::optional<std::wstring> RegistryRead::ReadString(const std::wstring& name) const {
    // The added byte completes half a character; after whole ones it is dropped.
    std::wstring text = Platform::FromUtf16Bytes(ReadData(name, REG_SZ).value_or("") + '\0');
    if (!text.ends_with(L'\0'))
        return std::nullopt;
    text.pop_back();
    return text;
}

template <class Number>
std::optional<Number> RegistryRead::ReadNumber(const std::wstring& name, DWORD type) const {
    const auto data = ReadData(name, type);
    if (!data || data->size() != sizeof(Number))
        return std::nullopt;
    return Tesvil::load_little_endian<Number>(data->data());
}

DWORD RegistryRead::GetDword(const std::wstring& name) const {
    return Required(ReadNumber<DWORD>(name, REG_DWORD));
}

std::uint64_t RegistryRead::GetQword(const std::wstring& name) const {
    return Required(ReadNumber<std::uint64_t>(name, REG_QWORD));
}

std::wstring RegistryRead::GetString(const std::wstring& name) const {
    return Required(ReadString(name));
}

DWORD RegistryRead::GetDword(const std::wstring& name, DWORD fallback) const {
    return ReadNumber<DWORD>(name, REG_DWORD).value_or(fallback);
}

std::uint64_t RegistryRead::GetQword(const std::wstring& name, std::uint64_t fallback) const {
    return ReadNumber<std::uint64_t>(name, REG_QWORD).value_or(fallback);
}

std::wstring RegistryRead::GetString(const std::wstring& name, const std::wstring& fallback) const {
    return ReadString(name).value_or(fallback);
}

bool RegistryRead::FindValue(const ValuePredicate& predicate) const {
    return std::ranges::any_of(ReadValues(m_key), [&](const NamedValue& value) {
        return predicate(value.name, value.type, value.data.data(), static_cast<DWORD>(value.data.size()));
    });
}

bool RegistryRead::FindStringValue(const StringPredicate& predicate) const {
    return FindValue(QueryFilterString{predicate});
}

bool RegistryRead::FindStringValueExtended(const StringPredicate& predicate) const {
    return FindValue(QueryFilterStringExtended{predicate});
}

std::wstring RegistryRead::MakeUniqueValueName(const std::wstring& prefix, bool reseed, unsigned attempts) const {
    if (reseed)
        std::srand(GetTickCount());
    for (; attempts > 0; --attempts) {
        const std::wstring name = prefix + std::to_wstring(std::rand() % kLargestNameNumber + 1);
        if (RegQueryValueExW(m_key, name.c_str(), nullptr, nullptr, nullptr, nullptr) != ERROR_SUCCESS)
            return name;
    }
    return {};
}

} // namespace VeskCommon
