#include "platform/objects/Additions.h"

#include "platform/objects/remote/RemoteObject.h"

#include <algorithm>
#include <ranges>

namespace Platform {
namespace {

thread_local Additions* callersAdditions = nullptr;

/// Those of the one whose object it is. What was made for somebody is no object of his, but he is calling.
std::vector<Additions*> AdditionsOfOwner(const ComPtr<IUnknown>& object) {
    if (auto* remote = dynamic_cast<RemoteObject*>(object.Get()))
        return remote->GetOwnersAdditions();
    Additions* const callers = object ? nullptr : WorkForCaller::GetAdditions();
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
        for (const Addition& addition : place.additions | std::views::reverse) {
            try {
                addition.takeBack();
            } catch (...) {
                // The others are taken back all the same.
            }
        }
    }
}

WorkForCaller::WorkForCaller(Additions* ofCaller) : m_before(std::exchange(callersAdditions, ofCaller)) {}

WorkForCaller::~WorkForCaller() {
    callersAdditions = m_before;
}

Additions* WorkForCaller::GetAdditions() {
    return callersAdditions;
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
