#pragma once

#include "platform/objects/ComPtr.h"

#include <functional>
#include <vector>

namespace Platform {

/// Takes back what a plug-in adds to the program while this lives, the last first, unless it is told to keep that. Only
/// objects from the plug-in's own library count, or for one in another process those from outside: the program may add
/// something of its own meanwhile. For the UI thread.
class Additions {
public:
    explicit Additions(IUnknown& plugin);
    Additions(const Additions&) = delete;
    Additions& operator=(const Additions&) = delete;
    ~Additions();

    void Keep() { m_takeBack.clear(); }

private:
    friend void NoteAddition(IUnknown* added, std::function<void()> takeBack);

    Additions* const m_outer;
    const void* const m_library;
    std::vector<std::function<void()>> m_takeBack;
};

/// For each method of the API that has added an object of its caller's, or made something for it (`added` is null
/// then). The function may run when all that has gone already, and may throw.
void NoteAddition(IUnknown* added, std::function<void()> takeBack);

/// The same where another method of the interface takes it back:   NoteAddition(this, tool, &IMapTools::RemoveTool);
template <class Interface, class Added>
void NoteAddition(std::type_identity_t<Interface>* place, std::type_identity_t<Added>* added,
                  HRESULT (Interface::*remove)(Added*)) {
    NoteAddition(added, [place = ComPtr<Interface>(place), added = ComPtr<Added>(added), remove] {
        (place.Get()->*remove)(added.Get());
    });
}

} // namespace Platform
