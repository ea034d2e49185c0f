#pragma once

#include "platform/Types.h"

#include <functional>
#include <memory>
#include <string>

namespace LumoLayer {

/// Now and then, with numbers of bytes or objects. False ends the work.
using OnProgress = std::function<bool(std::size_t done, std::size_t all)>;

/// How long LongWork::GoOn leaves the user waiting, and then alone, in milliseconds.
struct WorkPace {
    DWORD own = 30;
    UINT theirs = 1;
};

/// Something that may take long, while the user goes on with his own work. After a second he sees what it is and how
/// far it has come, and can end it. It also ends with the owner window, and once `isWanted` denies, which the thread of
/// this object asks now and then.
class LongWork {
public:
    /// The text tells the user what it is.
    LongWork(HWND owner, const std::wstring& text, std::function<bool()> isWanted);
    /// Goes unseen, and no dialog holds it up.
    explicit LongWork(std::function<bool()> isWanted, WorkPace pace = {});
    ~LongWork();

    /// Does a part of it on another thread, while this one handles its messages. Its exceptions are passed on.
    void Run(const std::function<void(const OnProgress& onProgress)>& part);

    /// For a part that this thread does itself, and which calls this often: handles messages when their time has come.
    /// What the part works on must not go meanwhile. False once the work has ended.
    bool GoOn(std::size_t done, std::size_t all);
    /// From now on GoOn takes twice as long before it lets others go on.
    void TakeLongerTurns() { m_pace.own *= 2; }

    bool HasEnded() const;
    /// Asks at once, instead of now and then.
    bool IsWanted();

private:
    class Window;
    const std::unique_ptr<Window> m_window;
    WorkPace m_pace;
};

} // namespace LumoLayer
