#pragma once

#include "platform/objects/ComPtr.h"

#include <functional>
#include <vector>

namespace Platform {

/// What somebody from outside has added to the program, to be taken back when he ends or fails. Each client on the bus
/// has them for as long as it lives, and a plug-in during its Initialize. For the UI thread.
class Additions {
public:
    Additions() = default;
    Additions(const Additions&) = delete;
    Additions& operator=(const Additions&) = delete;

    void Add(const ComPtr<IUnknown>& place, const ComPtr<IUnknown>& added, std::function<void()> takeBack);
    void Remove(const ComPtr<IUnknown>& place, const ComPtr<IUnknown>& added);
    /// The last first. What is added later is taken back at once.
    void TakeBack();
    void Forget() { m_places.clear(); }

private:
    struct Addition {
        ComPtr<IUnknown> added;
        std::function<void()> takeBack;
    };
    struct Place {
        ComPtr<IUnknown> object;
        std::vector<Addition> additions;
    };

    std::vector<Place> m_places;
    bool m_takenBack = false;
};

/// Whatever it throws.
void TakeBackQuietly(const std::function<void()>& takeBack);

void NoteAdditionTo(const ComPtr<IUnknown>& place, IUnknown* added, const std::function<void()>& takeBack);
void NoteRemovalFrom(const ComPtr<IUnknown>& place, IUnknown* removed);

/// Notes that an object of the caller's has been added, or something has been made for him (`added` is null then).
/// Place and object live as long as the function, which may run when all has gone already, and may throw.
template <class Place>
void NoteAddition(Place& place, IUnknown* added, const std::function<void()>& takeBack) {
    NoteAdditionTo(ComPtr(&place).template As<IUnknown>(), added, takeBack);
}

/// How each method of the API adds an object of its caller's, which may fail at each question, or end meanwhile: then
/// nothing of it stays. That it hasn't been added before is known by now.
///     AddForCaller(*this, tool, [&] { m_tools.push_back(tool); }, [this, tool] { RemoveTool(tool); });
template <class Place, class Add>
void AddForCaller(Place& place, IUnknown* added, const Add& add, const std::function<void()>& takeBack) {
    try {
        add();
    } catch (...) {
        TakeBackQuietly(takeBack);
        throw;
    }
    NoteAddition(place, added, takeBack);
}

/// How each method ends that has removed such an object.
template <class Place>
void NoteRemoval(Place& place, IUnknown* removed) {
    NoteRemovalFrom(ComPtr(&place).template As<IUnknown>(), removed);
}

} // namespace Platform
