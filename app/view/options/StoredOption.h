#pragma once

#include "app/view/options/OptionValue.h"
#include "core/registry/RegistryWrite.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

class OptionSection;

/// What a section needs of its options.
class OptionBase {
public:
    /// Has the value written at the next save, though nobody set it.
    void MarkChanged() { m_changed = true; }

protected:
    OptionBase(OptionSection& section, const wchar_t* name);
    OptionBase(const OptionBase&) = delete;
    OptionBase& operator=(const OptionBase&) = delete;
    ~OptionBase() = default;

    const wchar_t* const m_name;

private:
    friend OptionSection;

    virtual void Read(const VeskCommon::RegistryRead& key) = 0;
    virtual LSTATUS Write(VeskCommon::RegistryWrite& key) const = 0;

    bool m_changed = false;
};

/// The options that lie in one section of the program's settings. Neither operation throws.
class OptionSection {
public:
    explicit OptionSection(std::wstring name) : m_name(std::move(name)) {}

    /// An absent or unreadable value leaves its option as it is.
    void Load();

    /// Writes the changed options. Those that cannot be written stay changed.
    void Save();
    void Save(OptionBase& option);

private:
    friend OptionBase;

    const std::wstring m_name;
    std::vector<OptionBase*> m_options;
};

/// An option with a value in the registry. T is bool, COLORREF, std::optional<bool>, std::wstring or RECT.
template <class T>
class StoredOption final : public OptionBase, public IOptionValueT<T> {
public:
    /// `reaction` runs after each change.
    StoredOption(OptionSection& section, const wchar_t* name, T fallback, std::function<void()> reaction = {})
        : OptionBase(section, name), m_default(fallback), m_value(std::move(fallback)),
          m_reaction(std::move(reaction)) {}

    T Get() const override { return m_value; }
    T GetDefault() const override { return m_default; }
    bool Set(const T& value) override;

private:
    void Read(const VeskCommon::RegistryRead& key) override;
    LSTATUS Write(VeskCommon::RegistryWrite& key) const override;

    const T m_default;
    T m_value;
    const std::function<void()> m_reaction;
};
