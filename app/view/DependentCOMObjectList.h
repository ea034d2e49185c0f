#pragma once

#include "platform/objects/ComPtr.h"

#include <vector>

namespace Private {

/// An object of the API that holds a part of the frame, and must let go of it when the frame closes.
struct IDependentCOMObject : IUnknown {
    static constexpr IID kIid{0xA028B4F3, 0x4DDC, 0x4BA6, {0xA6, 0x0F, 0x9D, 0xAA, 0x73, 0xB4, 0x7C, 0x23}};

    virtual void Disconnect() = 0;
};

} // namespace Private

/// Keeps a view's dependent objects alive, each once, until it disconnects them.
class DependentCOMObjectList {
public:
    DependentCOMObjectList() = default;
    DependentCOMObjectList(const DependentCOMObjectList&) = delete;
    DependentCOMObjectList& operator=(const DependentCOMObjectList&) = delete;
    ~DependentCOMObjectList() { DisconnectAll(); }

    /// Both ignore an object that is no IDependentCOMObject, and any during DisconnectAll.
    void Add(IUnknown* object);
    void Remove(IUnknown* object);

    /// In the order of adding; an exception of one does not stop the others. The list is empty afterwards.
    void DisconnectAll();

private:
    using Objects = std::vector<ComPtr<Private::IDependentCOMObject>>;

    Objects::iterator Find(IUnknown* object);

    Objects m_objects;
    bool m_closing = false;
};
