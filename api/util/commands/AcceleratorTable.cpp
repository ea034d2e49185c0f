#include "api/util/commands/AcceleratorTable.h"

#include "api/util/commands/ActionContainer.h"
#include "api/util/commands/Commands.h"
#include "platform/objects/Additions.h"
#include "platform/windows/Dialogs.h"

namespace VeskUtil {

using namespace VeskCore;

namespace {

/// In a dialog F4 opens a list, whatever it is a shortcut for.
bool IsForDialogControl(const MSG& message) {
    return message.message == WM_KEYDOWN && GetClassNameW(GetAncestor(message.hwnd, GA_ROOT)) == WC_DIALOG &&
           (SendMessageW(message.hwnd, WM_GETDLGCODE, message.wParam, reinterpret_cast<LPARAM>(&message)) &
            DLGC_WANTALLKEYS);
}

class AcceleratorTable final : public CMessageFilter, public Object<IAcceleratorTable> {
public:
    explicit AcceleratorTable(std::shared_ptr<ActionContainer> container)
        : m_container(std::move(container)), m_loop(m_container->GetMessageLoop()) {
        if (const auto loop = m_loop.lock())
            loop->AddMessageFilter(this);
    }

    ~AcceleratorTable() override {
        if (const auto loop = m_loop.lock())
            loop->RemoveMessageFilter(this);
        for (const auto& [id, shortcut] : m_shortcuts)
            for (int use = 0; use < shortcut.uses; ++use)
                m_container->RemoveActionById(id);
        DropHandle();
    }

    HRESULT AddControl(IUnknown* control) override {
        return ApiCall([&] {
            RequireArgument(QueryAs<ICommandAction>(control));
            const LONG accelerator = GetCommandAccelerator(control);
            RequireArgument(accelerator != 0);

            const WORD id = m_container->AddAction(control);
            if (id == 0)
                return E_FAIL;

            Shortcut& shortcut = m_shortcuts[id];
            if (shortcut.uses++ == 0) {
                shortcut.entry = {static_cast<BYTE>(HIWORD(accelerator)), LOWORD(accelerator), id};
                DropHandle();
            }
            Platform::NoteAddition(*this, control, [this, control] { RemoveControl(control); });
            return S_OK;
        });
    }

    HRESULT RemoveControl(IUnknown* control) override {
        return ApiCall([&] {
            const WORD id = m_container->FindAction(control);
            RequireArgument(m_shortcuts.contains(id));

            if (--m_shortcuts[id].uses == 0) {
                m_shortcuts.erase(id);
                DropHandle();
            }
            m_container->RemoveActionById(id);
            Platform::NoteRemoval(*this, control);
        });
    }

    BOOL PreTranslateMessage(MSG* message) override {
        if (!m_handle && !m_shortcuts.empty())
            BuildHandle();
        return m_handle && !IsForDialogControl(*message) &&
               TranslateAcceleratorW(m_container->Handle(), m_handle, message);
    }

private:
    struct Shortcut {
        ACCEL entry;
        int uses;
    };

    void BuildHandle() {
        std::vector<ACCEL> entries;
        for (const auto& [id, shortcut] : m_shortcuts)
            entries.push_back(shortcut.entry);
        m_handle = CreateAcceleratorTableW(entries.data(), static_cast<int>(entries.size()));
    }

    void DropHandle() {
        if (m_handle)
            DestroyAcceleratorTable(std::exchange(m_handle, nullptr));
    }

    const std::shared_ptr<ActionContainer> m_container;
    const std::weak_ptr<VeskMessageLoopImitation> m_loop;
    std::map<WORD, Shortcut> m_shortcuts;
    /// Null until the first message after a change.
    HACCEL m_handle = nullptr;
};

} // namespace

ComPtr<IAcceleratorTable> CreateAcceleratorTable(std::shared_ptr<ActionContainer> container) {
    return MakeObject<AcceleratorTable>(std::move(container));
}

} // namespace VeskUtil
