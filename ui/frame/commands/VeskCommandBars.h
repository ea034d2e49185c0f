#pragma once

#include "platform/objects/ComPtr.h"
#include "platform/ribbon/CXTPCommandBars.h"
#include "ui/frame/tooltips/VeskToolTipContext.h"

#include <map>

class BaseViewThreadContext;

namespace XTPExt {

/// What the ribbon, the tool bars and the popups of one frame share. Their controls follow the state of the command
/// objects in the view's action container, and run them.
class VeskCommandBars final : public CXTPCommandBars {
public:
    VeskCommandBars(BaseViewThreadContext& context, HWND frame);

    VeskToolTipContext& GetToolTipContext();

    /// One use of a command object in the view's action container. Removing does nothing once the view has closed.
    WORD AddAction(IUnknown* action);
    void RemoveAction(WORD id);

    /// Lets one of the frame's own command numbers stand for the command with an id in the action container.
    void SetCommandAlias(UINT number, UINT id) { m_aliases[number] = Resolve(id); }

    /// The command object behind an id, and its tag; null and empty for an id that has none.
    ComPtr<IUnknown> FindAction(UINT id) const;
    std::wstring GetActionTag(UINT id) const;

    /// Runs the command if it is available and enabled. Its errors end there.
    void RunCommand(UINT id);

    void OnActionAdded(IUnknown* action, UINT id);
    void OnActionRemoved(UINT id);

    std::optional<CommandState> GetCommandState(UINT id) override;
    void OnCommandFailed(std::exception_ptr error) noexcept override;

    /// For those who may outlive the frame. Locking it prolongs nothing.
    std::weak_ptr<VeskCommandBars> GetWeak() const { return m_self; }

private:
    bool IsAction(UINT id) const;
    UINT Resolve(UINT id) const;

    BaseViewThreadContext& m_context;
    std::map<UINT, UINT> m_aliases;
    std::map<UINT, std::wstring> m_tags; ///< of every id in the action container
    std::shared_ptr<VeskCommandBars> m_self{this, [](VeskCommandBars*) {}};
};

} // namespace XTPExt
