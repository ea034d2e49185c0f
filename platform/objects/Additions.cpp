#include "platform/objects/Additions.h"

#include "platform/system/Libraries.h"

namespace Platform {
namespace {

thread_local Additions* current = nullptr;

/// An object's table of functions lies in the library of its class. That of a proxy lies in this one.
const void* LibraryOf(IUnknown& object) try {
    const auto identity = ComPtr<IUnknown>(&object).As<IUnknown>();
    return identity ? ModuleAt(*reinterpret_cast<const void* const*>(identity.Get())) : nullptr;
} catch (...) {
    return nullptr;
}

} // namespace

Additions::Additions(IUnknown& plugin) : m_outer(std::exchange(current, this)), m_library(LibraryOf(plugin)) {}

Additions::~Additions() {
    current = m_outer;
    while (!m_takeBack.empty()) {
        const std::function<void()> takeBack = std::move(m_takeBack.back());
        m_takeBack.pop_back();
        try {
            takeBack();
        } catch (...) {
            // The others are taken back all the same.
        }
    }
}

void NoteAddition(IUnknown* added, std::function<void()> takeBack) {
    if (current && (!added || LibraryOf(*added) == current->m_library))
        current->m_takeBack.push_back(std::move(takeBack));
}

} // namespace Platform
