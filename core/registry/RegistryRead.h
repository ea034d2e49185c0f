#pragma once

#include "platform/settings/Registry.h"

#include <functional>
#include <optional>
#include <string>

namespace VeskCommon {

/// One open registry key. Nothing is cached.
class RegistryRead {
public:
    using ValuePredicate = std::function<bool(const std::wstring& name, DWORD type, const BYTE* data, DWORD size)>;
    using StringPredicate = std::function<bool(const std::wstring& name, const std::wstring& text)>;

    /// Shows the predicate the REG_SZ values, each up to its first NUL.
    struct QueryFilterString {
        StringPredicate predicate;
        bool operator()(const std::wstring& name, DWORD type, const BYTE* data, DWORD size) const;
    };

    /// Also those of type REG_EXPAND_SZ, not expanded.
    struct QueryFilterStringExtended {
        StringPredicate predicate;
        bool operator()(const std::wstring& name, DWORD type, const BYTE* data, DWORD size) const;
    };

    /// Throws std::runtime_error "no registry key".
    RegistryRead(HKEY root, const std::wstring& path);
    RegistryRead(const RegistryRead&) = delete;
    RegistryRead& operator=(const RegistryRead&) = delete;
    virtual ~RegistryRead();

    /// Throw std::runtime_error "registry value is absent", also for a value of another type or size.
    DWORD GetDword(const std::wstring& name) const;
    std::uint64_t GetQword(const std::wstring& name) const;
    std::wstring GetString(const std::wstring& name) const;

    DWORD GetDword(const std::wstring& name, DWORD fallback) const;
    std::uint64_t GetQword(const std::wstring& name, std::uint64_t fallback) const;
    std::wstring GetString(const std::wstring& name, const std::wstring& fallback) const;

    /// Visit the values in their order until the predicate accepts one, and tell whether it did.
    bool FindValue(const ValuePredicate& predicate) const;
    bool FindStringValue(const StringPredicate& predicate) const;
    bool FindStringValueExtended(const StringPredicate& predicate) const;

    /// The prefix and a random number, which no value is named yet; empty when all attempts hit a name in use.
    std::wstring MakeUniqueValueName(const std::wstring& prefix, bool reseed, unsigned attempts) const;

    /// Stays this object's. It serves as the root for opening the keys below it.
    HKEY Key() const { return m_key; }

protected:
    explicit RegistryRead(HKEY owned) : m_key(owned) {}

private:
    std::optional<std::string> ReadData(const std::wstring& name, DWORD type) const;
    std::optional<std::wstring> ReadString(const std::wstring& name) const;
    template <class Number>
    std::optional<Number> ReadNumber(const std::wstring& name, DWORD type) const;

    HKEY m_key;
};

} // namespace VeskCommon
