#pragma once

#include "api/util/commands/ContextHolder.h"
#include "platform/windows/WindowObject.h"

#include <deque>
#include <map>
#include <memory>

namespace VeskUtil {

/// Gives command objects their command ids, and runs one when WM_COMMAND with its id reaches the container's hidden
/// window. An id is unique in the process while its command is in a container. For the UI thread.
///
/// Menus and accelerator tables share the container, so a plug-in may keep it beyond its view: the view closes it.
class ActionContainer : public WindowObject,
                        public ContextHolder,
                        public std::enable_shared_from_this<ActionContainer> {
public:
    /// The loop may be null, and may end first. Throws when the window cannot be made.
    explicit ActionContainer(VeskMessageLoopImitation* loop);
    ~ActionContainer() override;

    /// Counts one use of the object and gives its id, the same for every use; 0 once the container is closed. Throws,
    /// with nothing added, when no id is left or OnActionAdded throws.
    WORD AddAction(const ComPtr<IUnknown>& object);

    /// 0 and null when there is no such action.
    WORD FindAction(const ComPtr<IUnknown>& object) const;
    ComPtr<IUnknown> GetAction(WORD id) const;

    /// These take one use back, and give the number of those that remain. The last one frees the id.
    int RemoveAction(const ComPtr<IUnknown>& object);
    int RemoveActionById(WORD id);
    void RemoveAll();

    /// Runs the command if it is available and enabled. Its errors are dropped; it may remove itself, or end the view.
    void OnCommand(WORD notifyCode, WORD id, HWND control);

    /// Runs what was chosen in the menu from the message loop, in the context that is current now. The menu lives until
    /// then, whatever else is shown meanwhile.
    void RunChosen(WORD id, ComPtr<IUnknown> menu);

    /// Lets go of the commands, the context, the message loop and the window, for good.
    void Close();
    bool IsClosed() const { return !Handle(); }

    /// Expired when there is no loop any more.
    const std::weak_ptr<VeskMessageLoopImitation>& GetMessageLoop() const { return m_loop; }

protected:
    /// Neither may add or remove actions. What OnActionRemoved throws is dropped. A class that overrides it calls Close
    /// in its destructor.
    virtual void OnActionAdded(const ComPtr<IUnknown>&, WORD) {}
    virtual void OnActionRemoved(const ComPtr<IUnknown>&, WORD) {}
    /// Just before it runs.
    virtual void OnActionChosen(const ComPtr<IUnknown>&) {}

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Entry {
        ComPtr<IUnknown> identity;
        int uses;
    };

    /// Gives the entry's reference, so that the command ends only when the container is in order again.
    ComPtr<IUnknown> Erase(WORD id);
    void Drop(WORD id);

    struct Choice {
        WORD id;
        ComPtr<IUnknown> menu;
        ComPtr<VeskCore::IContextBase> context;
    };

    void RunNextChoice();

    std::weak_ptr<VeskMessageLoopImitation> m_loop;
    std::map<WORD, Entry> m_entries;
    std::map<IUnknown*, WORD> m_ids;
    std::deque<Choice> m_choices;
};

} // namespace VeskUtil
