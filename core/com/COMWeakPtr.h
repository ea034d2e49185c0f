#pragma once

#include "platform/objects/ComPtr.h"

#include <memory>

// References that do not keep an object alive. They are for the thread that the object lives on.

namespace VeskCOMUtil {

class COMWeakPtrSupport;

namespace Private {
struct WeakPtrData {
    /// Null once the object has gone.
    COMWeakPtrSupport* target;
};
} // namespace Private

/// A public base of the classes that can be referred to weakly. Their destructors begin with Detach.
class COMWeakPtrSupport {
public:
    COMWeakPtrSupport() = default;
    COMWeakPtrSupport(const COMWeakPtrSupport&) = delete;
    COMWeakPtrSupport& operator=(const COMWeakPtrSupport&) = delete;

    /// The one record that all weak references to the object share.
    std::shared_ptr<Private::WeakPtrData> GetWeakData();

    /// Makes the weak references taken so far resolve to nothing.
    void Detach();

protected:
    virtual ~COMWeakPtrSupport() { Detach(); }

private:
    std::shared_ptr<Private::WeakPtrData> m_data;
};

class COMWeakPtr {
public:
    COMWeakPtr() = default;
    explicit COMWeakPtr(IUnknown* object) { Assign(object); }

    /// Becomes empty for null and for an object without COMWeakPtrSupport.
    void Assign(IUnknown* object);

    bool IsExpired() const { return !m_data || !m_data->target; }

    /// The object as a class or interface; empty when it has gone or is no T.
    template <class T>
    ComPtr<T> Lock() const {
        return m_data ? dynamic_cast<T*>(m_data->target) : nullptr;
    }

private:
    std::shared_ptr<Private::WeakPtrData> m_data;
};

} // namespace VeskCOMUtil
