#include "ui/frame/ribbon/QuickAccessBar.h"

#include "core/log/Log.h"
#include "core/registry/SettingsKeys.h"

namespace {

/// Its values are the tags, named by their places from "0" on.
constexpr const wchar_t* kSection = L"QuickAccess";

std::optional<std::vector<std::wstring>> LoadTags() try {
    const auto key = VeskCommon::OpenSettingsKeyRead(kSection);
    std::vector<std::wstring> tags;
    for (int place = 0;; ++place) {
        std::wstring tag = key->GetString(std::to_wstring(place), {});
        if (tag.empty())
            return tags;
        if (std::ranges::count(tags, tag) == 0)
            tags.push_back(std::move(tag));
    }
} catch (const std::runtime_error&) {
    return std::nullopt;
}

void SaveTags(const std::vector<std::wstring>& tags) try {
    const auto key = VeskCommon::OpenSettingsKeyWrite(kSection);
    std::size_t place = 0;
    for (; place < tags.size(); ++place)
        key->SetString(std::to_wstring(place), tags[place]);
    for (; !key->GetString(std::to_wstring(place), {}).empty(); ++place)
        key->DeleteValue(std::to_wstring(place));
} catch (const std::runtime_error& error) {
    VeskLog::Log<VeskLog::ERROR>(L"QuickAccess") << error.what();
}

CXTPControlPtr OriginalOf(const CXTPControlPtr& control) {
    const CXTPControlPtr original = control->GetOriginal();
    return original ? original : control;
}

} // namespace

QuickAccessBar::QuickAccessBar(CXTPControls& shown, std::function<bool(const CXTPControl&)> isOutOfUse)
    : m_shown(shown), m_isOutOfUse(std::move(isOutOfUse)) {
    m_tags = LoadTags().value_or(m_tags);
}

void QuickAccessBar::Register(const std::wstring& tag, const CXTPControlPtr& control) {
    std::erase_if(m_registered, [](const auto& entry) { return entry.second.expired(); });
    m_registered.emplace(tag, OriginalOf(control));
}

CXTPControlPtr QuickAccessBar::Find(const std::wstring& tag) const {
    for (auto [entry, end] = m_registered.equal_range(tag); entry != end; ++entry)
        if (CXTPControlPtr control = entry->second.lock())
            return control;
    return nullptr;
}

bool QuickAccessBar::CanAdd(const std::wstring& tag) const {
    return Find(tag) && std::ranges::count(m_tags, tag) == 0;
}

void QuickAccessBar::Add(const std::wstring& tag) {
    // The frame of another city may have changed the list.
    m_tags = LoadTags().value_or(m_tags);
    if (CanAdd(tag))
        m_tags.push_back(tag);
    Store();
}

void QuickAccessBar::Remove(const std::wstring& tag) {
    m_tags = LoadTags().value_or(m_tags);
    std::erase(m_tags, tag);
    Store();
}

void QuickAccessBar::Store() {
    SaveTags(m_tags);
    Update();
}

void QuickAccessBar::Update() {
    int place = 0;
    for (const std::wstring& tag : m_tags) {
        const CXTPControlPtr original = Find(tag);
        if (!original || m_isOutOfUse(*original))
            continue;
        if (const CXTPControl* there = m_shown.GetAt(place); !there || there->GetOriginal() != original) {
            CXTPControl& clone = m_shown.Add(original->Clone(), place);
            clone.SetTag(tag);
            clone.SetStyle(ButtonStyle::Automatic);
            clone.SetSeparatorBefore(false);
        }
        ++place;
    }
    // What is right-aligned is the ribbon's own.
    for (const CXTPControl* surplus; (surplus = m_shown.GetAt(place)) && !surplus->IsRightAligned();)
        m_shown.Remove(*surplus);
}
