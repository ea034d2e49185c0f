#include "app/view/DependentCOMObjectList.h"

#include <algorithm>

using Private::IDependentCOMObject;

void DependentCOMObjectList::Add(IUnknown* object) {
    if (m_closing || Find(object) != m_objects.end())
        return;
    if (auto dependent = ComPtr(object).As<IDependentCOMObject>())
        m_objects.push_back(std::move(dependent));
}

void DependentCOMObjectList::Remove(IUnknown* object) {
    if (m_closing)
        return;
    if (const auto found = Find(object); found != m_objects.end()) {
        // Its destructor may come back here.
        const auto removed = std::move(*found);
        m_objects.erase(found);
    }
}

void DependentCOMObjectList::DisconnectAll() {
    m_closing = true;
    for (const auto& object : std::exchange(m_objects, {})) {
        try {
            object->Disconnect();
        } catch (...) {
        }
    }
    m_closing = false;
}

DependentCOMObjectList::Objects::iterator DependentCOMObjectList::Find(IUnknown* object) {
    return std::ranges::find(m_objects, ComPtr(object).As<IUnknown>(),
                             [](const ComPtr<IDependentCOMObject>& listed) { return listed.As<IUnknown>(); });
}
