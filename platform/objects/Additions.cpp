#include "platform/objects/Additions.h"

#include "platform/objects/remote/RemoteObject.h"
#include "platform/system/Libraries.h"

#include <algorithm>
#include <ranges>

namespace Platform {
namespace {

/// The latest last. They end in any order: a plug-in may ask the user something while another one loads.
thread_local std::vector<PluginAdditions*> living;

/// An object's table of functions lies in the library of its class. That of a proxy lies in this one.
const void* LibraryOf(IUnknown& object) try {
    const auto identity = IdentityOf(object);
    return identity ? ModuleAt(*reinterpret_cast<const void* const*>(identity.Get())) : nullptr;
} catch (...) {
    return nullptr;
}

/// Those of the client whose object it is, if it is one's.
Additions* AdditionsOfOwner(const ComPtr<IUnknown>& object) {
    auto* remote = dynamic_cast<RemoteObject*>(object.Get());
    return remote ? remote->GetOwnersAdditions() : nullptr;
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

PluginAdditions::PluginAdditions(IUnknown& plugin) : m_library(LibraryOf(plugin)) {
    living.push_back(this);
}

PluginAdditions::~PluginAdditions() {
    std::erase(living, this);
    TakeBack();
}

bool PluginAdditions::IsOfPlugin(IUnknown* added) const {
    return !added || LibraryOf(*added) == m_library;
}

void NoteAdditionTo(const ComPtr<IUnknown>& place, IUnknown* added, const std::function<void()>& takeBack) {
    const ComPtr<IUnknown> identity = added ? IdentityOf(*added) : nullptr;
    const auto isOfPlugin = [&](const PluginAdditions* each) { return each->IsOfPlugin(added); };
    if (const auto found = std::ranges::find_if(living | std::views::reverse, isOfPlugin); found != living.rend())
        (*found)->Add(place, identity, takeBack);
    if (Additions* additions = AdditionsOfOwner(identity))
        additions->Add(place, identity, takeBack);
}

void NoteRemovalFrom(const ComPtr<IUnknown>& place, IUnknown* removed) {
    const ComPtr<IUnknown> identity = removed ? IdentityOf(*removed) : nullptr;
    for (PluginAdditions* each : living)
        each->Remove(place, identity);
    if (Additions* additions = AdditionsOfOwner(identity))
        additions->Remove(place, identity);
}

} // namespace Platform
