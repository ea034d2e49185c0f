#include "api/util/commands/ActionContainer.h"

#include "api/util/CommandIdPool.h"
#include "api/util/commands/Commands.h"
#include "core/Exceptions.h"

namespace VeskUtil {

static constexpr UINT kRunNextChoice = WM_USER + 1;

ActionContainer::ActionContainer(VeskMessageLoopImitation* loop) {
    if (!Create())
        throw Tesvil::exception("can't create action container window");
    if (!loop)
        return;

    m_loop = loop->GetWeak();
    loop->AddMessageFilter(this);
    loop->AddIdleHandler(this);
}

ActionContainer::~ActionContainer() {
    Close();
}

WORD ActionContainer::AddAction(const ComPtr<IUnknown>& object) {
    const auto identity = object.As<IUnknown>();
    if (!identity)
        throw _com_error(E_NOINTERFACE, IUnknown::kIid);
    if (IsClosed())
        return 0;

    if (const WORD known = FindAction(identity)) {
        ++m_entries.at(known).uses;
        return known;
    }

    const WORD id = GetActionIdPool().Allocate();
    m_entries.emplace(id, Entry{identity, 1});
    m_ids.emplace(identity.Get(), id);
    try {
        OnActionAdded(identity, id);
    } catch (...) {
        Erase(id);
        throw;
    }
    return id;
}

WORD ActionContainer::FindAction(const ComPtr<IUnknown>& object) const {
    const auto found = m_ids.find(object.As<IUnknown>().Get());
    return found == m_ids.end() ? 0 : found->second;
}

ComPtr<IUnknown> ActionContainer::GetAction(WORD id) const {
    const auto found = m_entries.find(id);
    return found == m_entries.end() ? nullptr : found->second.identity;
}

int ActionContainer::RemoveAction(const ComPtr<IUnknown>& object) {
    return RemoveActionById(FindAction(object));
}

int ActionContainer::RemoveActionById(WORD id) {
    const auto found = m_entries.find(id);
    if (found == m_entries.end())
        return 0;

    const int remaining = --found->second.uses;
    if (remaining == 0)
        Drop(id);
    return remaining;
}

void ActionContainer::RemoveAll() {
    // A command that ends may take a menu of others with it.
    while (!m_entries.empty())
        Drop(m_entries.begin()->first);
}

void ActionContainer::OnCommand(WORD, WORD id, HWND) {
    const ComPtr<IUnknown> command = GetAction(id);
    ApiCall([&] {
        const auto action = command.As<VeskCore::ICommandAction>();
        // The command may end the view when it's asked.
        if (!action || !IsCommandEnabled(command) || IsClosed())
            return;
        OnActionChosen(command);
        // The message loop may go on until a command of another process has returned.
        const auto alive = weak_from_this().lock();
        const Keeper keeper(*this);
        Tell(action, &VeskCore::ICommandAction::OnCommand);
    });
}

void ActionContainer::RunChosen(WORD id, ComPtr<IUnknown> menu) {
    m_choices.push_back({id, std::move(menu), GetContext()});
    PostMessageW(Handle(), kRunNextChoice, 0, 0);
}

void ActionContainer::RunNextChoice() {
    const auto alive = weak_from_this().lock();
    const Choice choice = std::move(m_choices.front());
    m_choices.pop_front();

    const Keeper keeper(*this);
    const ComPtr<VeskCore::IContextBase> current = GetContext(false);
    SetContext(choice.context);
    OnCommand(0, choice.id, nullptr);
    // Another menu may be open by now.
    if (current && !IsClosed())
        SetContext(current);
}

void ActionContainer::Close() {
    const auto alive = weak_from_this().lock();
    Destroy();
    std::exchange(m_choices, {});
    RemoveAll();
    if (const auto loop = std::exchange(m_loop, {}).lock()) {
        loop->RemoveMessageFilter(this);
        loop->RemoveIdleHandler(this);
    }
    SetContext(nullptr);
}

LRESULT ActionContainer::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == kRunNextChoice) {
        RunNextChoice();
        return 0;
    }

    const WORD id = LOWORD(wParam);
    if (message != WM_COMMAND || id < kFirstActionId || id > kLastActionId)
        return WindowObject::OnMessage(message, wParam, lParam);

    OnCommand(HIWORD(wParam), id, reinterpret_cast<HWND>(lParam));
    return 0;
}

ComPtr<IUnknown> ActionContainer::Erase(WORD id) {
    ComPtr<IUnknown> identity = std::move(m_entries.extract(id).mapped().identity);
    m_ids.erase(identity.Get());
    GetActionIdPool().Release(id);
    return identity;
}

void ActionContainer::Drop(WORD id) {
    ApiCall([&] { OnActionRemoved(GetAction(id), id); });
    Erase(id);
}

} // namespace VeskUtil
