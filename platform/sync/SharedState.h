#pragma once

#include "platform/Types.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Platform {

/// What processes share of a named event or mutex: a small file, and locks on it. The system drops the locks of a
/// process that dies, so the object's existence and a mutex's ownership are locks, never contents.
class SharedState {
public:
    enum class Kind : BYTE { Event = 1, Mutex };

    struct Record {
        Kind kind;
        BYTE manualReset;
        BYTE flag; ///< An event is signalled; a mutex was taken and not released.
    };

    /// The file for an object's name; empty when the name is not valid.
    static std::string PathOf(std::wstring_view name);

    /// Joins the object. If nobody has it open, it starts as `initial` when `create` is set; a mutex that starts with
    /// its flag set is held. Null, with the last error set, on failure.
    static std::unique_ptr<SharedState> Open(const std::string& path, Record initial, bool create);

    ~SharedState();
    SharedState(const SharedState&) = delete;
    SharedState& operator=(const SharedState&) = delete;

    bool IsNew() const { return m_isNew; }

    /// Changes the record in one step, and returns what it was before.
    Record Update(const std::function<void(Record&)>& change);

    /// Another process's update of the record then wakes the threads that wait for objects. False on failure.
    bool WakeOnChange() const;

    bool TryHold();
    void LetGo();

private:
    explicit SharedState(int file) : m_file(file) {}

    DWORD Join(Record initial, bool create);
    Record Read() const;
    bool Write(Record record) const;

    int m_file;
    bool m_isNew = false;
};

} // namespace Platform
