#pragma once

#include "platform/Types.h"
#include "platform/system/Errors.h"

#include <memory>
#include <utility>

// The handles of drawing objects. Looking one up takes no lock, so an object must not be deleted while another thread
// is inside a call that uses it. A handle's value is never given out again.
namespace Platform {

struct DrawingObject {
    explicit DrawingObject(const void* type) : type(type) {}
    virtual ~DrawingObject() = default;

    const void* type;
    bool isStock = false;
};

template <class Value>
struct ObjectOf final : DrawingObject {
    /// Its address tells the types apart.
    static inline char tag;

    explicit ObjectOf(Value&& value) : DrawingObject(&tag), value(std::move(value)) {}

    Value value;
};

/// Null, with ERROR_NOT_ENOUGH_MEMORY, when there are too many objects.
HGDIOBJ RegisterObject(std::unique_ptr<DrawingObject> object);

/// Null for a bad handle.
DrawingObject* LookUpObject(HGDIOBJ handle);

/// False for a bad handle. Stock objects stay.
bool RemoveObject(HGDIOBJ handle);

/// Sets the last error and returns the failure value of most calls: 0, FALSE or null.
template <class Result = BOOL>
Result Refuse(DWORD error) {
    SetLastError(error);
    return {};
}

template <class Handle, class Value>
Handle AddObject(Value value) {
    return static_cast<Handle>(RegisterObject(std::make_unique<ObjectOf<Value>>(std::move(value))));
}

/// Null unless there is an object and it holds a Value.
template <class Value>
Value* ValueOf(DrawingObject* object) {
    return object && object->type == &ObjectOf<Value>::tag ? &static_cast<ObjectOf<Value>*>(object)->value : nullptr;
}

/// Null, with ERROR_INVALID_HANDLE, unless the handle stands for a Value.
template <class Value>
Value* FindObject(HGDIOBJ handle) {
    Value* value = ValueOf<Value>(LookUpObject(handle));
    return value ? value : Refuse<Value*>(ERROR_INVALID_HANDLE);
}

} // namespace Platform
