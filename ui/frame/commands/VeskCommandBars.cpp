#include "ui/frame/commands/VeskCommandBars.h"

#include "api/util/commands/Commands.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/log/Log.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/frame/commands/CommandImageManager.h"

using namespace VeskCore;

namespace {

CheckState GetCheckState(const ComPtr<IUnknown>& command) {
    constexpr VARIANT_BOOL kMixed = 2;
    const auto state = command.As<ICommandState>();
    const VARIANT_BOOL checked = state ? Ask(state, &ICommandState::get_Checked) : VARIANT_FALSE;
    return checked == kMixed ? CheckState::Mixed : checked ? CheckState::Checked : CheckState::Unchecked;
}

} // namespace

namespace XTPExt {

VeskCommandBars::VeskCommandBars(BaseViewThreadContext& context, HWND frame)
    : CXTPCommandBars(frame, GetVeskPaintManager()), m_context(context) {
    SetToolTipContext(std::make_unique<VeskToolTipContext>(GetPaintManager()));
}

VeskToolTipContext& VeskCommandBars::GetToolTipContext() {
    return static_cast<VeskToolTipContext&>(CXTPCommandBars::GetToolTipContext());
}

WORD VeskCommandBars::AddAction(IUnknown* action) {
    return m_context.GetActionContainer().AddAction(action);
}

void VeskCommandBars::RemoveAction(WORD id) {
    if (IsAction(id))
        m_context.GetActionContainer().RemoveActionById(id);
}

bool VeskCommandBars::IsAction(UINT id) const {
    return m_context.GetFrame() && m_tags.contains(id);
}

UINT VeskCommandBars::Resolve(UINT id) const {
    const auto alias = m_aliases.find(id);
    return alias == m_aliases.end() ? id : alias->second;
}

ComPtr<IUnknown> VeskCommandBars::FindAction(UINT id) const {
    return IsAction(Resolve(id)) ? m_context.GetActionContainer().GetAction(Resolve(id)) : nullptr;
}

std::wstring VeskCommandBars::GetActionTag(UINT id) const {
    return IsAction(Resolve(id)) ? m_tags.at(Resolve(id)) : std::wstring();
}

void VeskCommandBars::RunCommand(UINT id) {
    if (IsAction(Resolve(id)))
        m_context.GetActionContainer().OnCommand(0, Resolve(id), nullptr);
}

void VeskCommandBars::OnActionAdded(IUnknown* action, UINT id) {
    Bstr tag;
    ComPtr<IUnknown> icon;
    // A command that fails to tell either still works.
    if (const auto appearance = QueryAs<IControlAppearance>(action)) {
        appearance->get_Tag(tag.Receive());
        appearance->get_Icon(icon.Receive());
    }
    if (icon)
        CommandImageManager(GetImageManager()).SetIcon(id, icon.Get());
    m_tags[id] = tag.View();
}

void VeskCommandBars::OnActionRemoved(UINT id) {
    m_tags.erase(id);
    std::erase_if(m_aliases, [&](const auto& alias) { return alias.second == id; });
    GetImageManager().RemoveIcon(id);
}

std::optional<CommandState> VeskCommandBars::GetCommandState(UINT id) try {
    const ComPtr<IUnknown> command = FindAction(id);
    if (!command)
        return std::nullopt;
    return CommandState{.enabled = VeskUtil::IsCommandEnabled(command),
                        .check = GetCheckState(command),
                        .visible = VeskUtil::IsCommandAvailable(command)};
} catch (...) {
    // Not logged: it is asked again at every idle turn.
    return std::nullopt;
}

void VeskCommandBars::OnCommandFailed(std::exception_ptr error) noexcept try {
    std::rethrow_exception(error);
} catch (const std::exception& failure) {
    VeskLog::Log<VeskLog::ERROR>(L"VeskCommandBars") << failure.what();
} catch (...) {
    VeskLog::Log<VeskLog::ERROR>(L"VeskCommandBars") << "unknown error";
}

} // namespace XTPExt
