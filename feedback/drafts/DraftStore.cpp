#include "feedback/drafts/DraftStore.h"

#include "core/log/Log.h"
#include "core/registry/SettingsKeys.h"
#include "core/text/RussianCase.h"

namespace Feedback {
namespace {

std::wstring SectionOf(const std::wstring& city) {
    return L"Common\\Feedback\\Drafts\\" + city;
}

/// Null when nothing has ever been kept for that city.
std::shared_ptr<VeskCommon::RegistryRead> OpenSection(const std::wstring& city) try {
    return VeskCommon::OpenSettingsKeyRead(SectionOf(city));
} catch (const std::exception&) {
    return nullptr;
}

bool Write(const DraftStore::Place& place, const std::wstring& text) try {
    const auto key = VeskCommon::OpenSettingsKeyWrite(SectionOf(place.city));
    if (!text.empty())
        return key->SetString(place.name, text) == ERROR_SUCCESS;
    const LSTATUS status = RegDeleteValueW(key->Key(), place.name.c_str());
    return status == ERROR_SUCCESS || status == ERROR_FILE_NOT_FOUND;
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"Feedback") << "can't keep a draft: " << error.what();
    return false;
}

} // namespace

DraftStore& DraftStore::Get() {
    static auto& store = *new DraftStore; // windows may still close at exit
    return store;
}

std::vector<std::wstring> DraftStore::GetNames(const std::wstring& city) {
    const std::lock_guard lock(m_mutex);
    std::vector<std::wstring> names;
    if (const auto section = OpenSection(city))
        section->FindStringValue([&](const std::wstring& name, const std::wstring&) {
            names.push_back(ToLowerRu(name));
            return false;
        });
    for (const auto& [place, text] : m_pending) {
        if (place.city != city)
            continue;
        std::erase(names, place.name);
        if (!text.empty())
            names.push_back(place.name);
    }
    return names;
}

std::wstring DraftStore::Load(const Place& place) {
    const std::lock_guard lock(m_mutex);
    return Read(place);
}

std::wstring DraftStore::Read(const Place& place) const {
    if (const auto pending = m_pending.find(place); pending != m_pending.end())
        return pending->second;
    const auto section = OpenSection(place.city);
    return section ? section->GetString(place.name, L"") : L"";
}

bool DraftStore::Replace(const Place& place, const std::wstring& known, const std::wstring& text) {
    const std::lock_guard lock(m_mutex);
    if (Read(place) != known)
        return false;
    if (Write(place, text))
        m_pending.erase(place);
    else
        m_pending[place] = text;
    return true;
}

} // namespace Feedback
