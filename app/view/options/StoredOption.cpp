#include "app/view/options/StoredOption.h"

#include "core/registry/SettingsKeys.h"
#include "platform/settings/RegistryBatch.h"
#include "platform/system/Errors.h"

using VeskCommon::RegistryRead;
using VeskCommon::RegistryWrite;

namespace {

void ReadValue(const RegistryRead& key, const wchar_t* name, bool& value) {
    value = key.GetDword(name) != 0;
}

LSTATUS WriteValue(RegistryWrite& key, const wchar_t* name, bool value) {
    return key.SetDword(name, value);
}

void ReadValue(const RegistryRead& key, const wchar_t* name, COLORREF& value) {
    value = key.GetDword(name);
}

LSTATUS WriteValue(RegistryWrite& key, const wchar_t* name, COLORREF value) {
    return key.SetDword(name, value);
}

void ReadValue(const RegistryRead& key, const wchar_t* name, std::optional<bool>& value) {
    value = key.GetDword(name) != 0;
}

LSTATUS WriteValue(RegistryWrite& key, const wchar_t* name, const std::optional<bool>& value) {
    return value ? key.SetDword(name, *value) : ERROR_SUCCESS;
}

void ReadValue(const RegistryRead& key, const wchar_t* name, std::wstring& value) {
    value = key.GetString(name);
}

LSTATUS WriteValue(RegistryWrite& key, const wchar_t* name, const std::wstring& value) {
    return key.SetString(name, value);
}

// A rectangle is four signed 16-bit numbers in one value, lowest first.
void ReadValue(const RegistryRead& key, const wchar_t* name, RECT& value) {
    const std::uint64_t packed = key.GetQword(name);
    const auto side = [packed](int index) { return static_cast<SHORT>(packed >> 16 * index); };
    value = {side(0), side(1), side(2), side(3)};
}

LSTATUS WriteValue(RegistryWrite& key, const wchar_t* name, const RECT& value) {
    const std::uint64_t corner = MAKELONG(value.right, value.bottom);
    return key.SetQword(name, corner << 32 | MAKELONG(value.left, value.top));
}

} // namespace

OptionBase::OptionBase(OptionSection& section, const wchar_t* name) : m_name(name) {
    section.m_options.push_back(this);
}

void OptionSection::Load() {
    const Platform::RegistryBatch batch;
    std::shared_ptr<RegistryRead> key;
    try {
        key = VeskCommon::OpenSettingsKeyRead(m_name);
    } catch (const std::runtime_error&) {
        return;
    }
    for (OptionBase* option : m_options)
        option->Read(*key);
}

void OptionSection::Save() {
    for (OptionBase* option : m_options)
        Save(*option);
}

void OptionSection::Save(OptionBase& option) try {
    if (option.m_changed && option.Write(*VeskCommon::OpenSettingsKeyWrite(m_name)) == ERROR_SUCCESS)
        option.m_changed = false;
} catch (const std::runtime_error&) {
    // The settings are out of reach; the next save tries again.
}

template <class T>
bool StoredOption<T>::Set(const T& value) {
    if (value == m_value)
        return false;
    m_value = value;
    MarkChanged();
    if (m_reaction)
        m_reaction();
    return true;
}

template <class T>
void StoredOption<T>::Read(const RegistryRead& key) try {
    ReadValue(key, m_name, m_value);
} catch (const std::runtime_error&) {
    // Absent or of another type.
}

template <class T>
LSTATUS StoredOption<T>::Write(RegistryWrite& key) const {
    return WriteValue(key, m_name, m_value);
}

template class StoredOption<bool>;
template class StoredOption<COLORREF>;
template class StoredOption<std::optional<bool>>;
template class StoredOption<std::wstring>;
template class StoredOption<RECT>;
