#include "platform/objects/Additions.h"

#include "platform/objects/remote/RemoteObject.h"
#include "platform/sync/Visit.h"

#include <algorithm>
#include <ranges>

namespace Platform {
namespace {

/// Those of the one whose object it is. What was made for somebody is no object of his, but he is calling.
std::vector<Additions*> AdditionsOfOwner(const ComPtr<IUnknown>& object) {
    if (auto* remote = dynamic_cast<RemoteObject*>(object.Get()))
        return remote->GetOwnersAdditions();
    Additions* const callers = object ? nullptr : GetCallersAdditions();
    return callers ? std::vector{callers} : std::vector<Additions*>();
}

/// Whether others hold it too.
bool IsShared(IUnknown& object) {
    object.AddRef();
    return object.Release() > 1;
}

} // namespace

void Additions::Add(const ComPtr<IUnknown>& place, const ComPtr<IUnknown>& added, std::function<void()> takeBack) {
    auto found = std::ranges::find(m_places, place, &Place::object);
    if (found == m_places.end()) {
        // A menu that was filled for one click would stay for ever.
        std::erase_if(m_places, [](const Place& old) { return old.additions.empty() || !IsShared(*old.object.Get()); });
        found = m_places.insert(m_places.end(), {place, {}});
    }
    found->additions.push_back({added, std::move(takeBack)});
    if (m_takenBack)
        TakeBack();
}

void Additions::Remove(const ComPtr<IUnknown>& place, const ComPtr<IUnknown>& added) {
    const auto found = std::ranges::find(m_places, place, &Place::object);
    if (found == m_places.end())
        return;
    const auto addition = std::ranges::find(found->additions, added, &Addition::added);
    if (addition == found->additions.end())
        return;
    // The object may end now, and call back.
    const Addition ended = std::move(*addition);
    found->additions.erase(addition);
}

void Additions::TakeBack() {
    m_takenBack = true;
    for (const Place& place : std::exchange(m_places, {}) | std::views::reverse) {
        for (const Addition& addition : place.additions | std::views::reverse)
            TakeBackQuietly(addition.takeBack);
    }
}

void TakeBackQuietly(const std::function<void()>& takeBack) {
    try {
        takeBack();
    } catch (...) {
        // It has gone already, or others are still to be taken back.
    }
}

void NoteAdditionTo(const ComPtr<IUnknown>& place, IUnknown* added, const std::function<void()>& takeBack) {
    const ComPtr<IUnknown> identity = added ? IdentityOf(*added) : nullptr;
    for (Additions* additions : AdditionsOfOwner(identity))
        additions->Add(place, identity, takeBack);
}

void NoteRemovalFrom(const ComPtr<IUnknown>& place, IUnknown* removed) {
    const ComPtr<IUnknown> identity = removed ? IdentityOf(*removed) : nullptr;
    for (Additions* additions : AdditionsOfOwner(identity))
        additions->Remove(place, identity);
}

} // namespace Platform
