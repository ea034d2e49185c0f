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

/// While it lives, the program works on this thread for somebody from outside: what it makes for him is his addition.
class WorkForCaller {
public:
    /// Null when his additions aren't noted.
    explicit WorkForCaller(Additions* ofCaller);
    ~WorkForCaller();
    WorkForCaller(const WorkForCaller&) = delete;
    WorkForCaller& operator=(const WorkForCaller&) = delete;

    static Additions* GetAdditions();

private:
    Additions* const m_before;
};

void NoteAdditionTo(const ComPtr<IUnknown>& place, IUnknown* added, const std::function<void()>& takeBack);
void NoteRemovalFrom(const ComPtr<IUnknown>& place, IUnknown* removed);

/// How each method of the API ends that has added an object of its caller's, or made something for him (`added` is null
/// then). Place and object live as long as the function, which may run when all has gone already, and may throw:
///     NoteAddition(*this, tool, [this, tool] { RemoveTool(tool); });
template <class Place>
void NoteAddition(Place& place, IUnknown* added, const std::function<void()>& takeBack) {
    NoteAdditionTo(ComPtr(&place).template As<IUnknown>(), added, takeBack);
}

/// How each method ends that has removed such an object.
template <class Place>
void NoteRemoval(Place& place, IUnknown* removed) {
    NoteRemovalFrom(ComPtr(&place).template As<IUnknown>(), removed);
}

} // namespace Platform
