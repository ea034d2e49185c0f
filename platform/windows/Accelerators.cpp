#include "platform/windows/Accelerators.h"

#include "platform/system/Errors.h"
#include "platform/system/Handles.h"
#include "platform/windows/Input.h"
#include "platform/windows/Windows.h"

#include <algorithm>
#include <vector>

namespace {

constexpr WORD kFromAccelerator = 1;
constexpr BYTE kModifiers = FSHIFT | FCONTROL | FALT;

struct AcceleratorTable : Platform::KernelObject {
    std::vector<ACCEL> entries;
};

BYTE HeldModifiers() {
    const auto held = [](int key, BYTE flag) { return GetKeyState(key) < 0 ? flag : 0; };
    return held(VK_SHIFT, FSHIFT) | held(VK_CONTROL, FCONTROL) | held(VK_MENU, FALT);
}

bool Matches(const ACCEL& entry, const MSG& message) {
    if (message.wParam != entry.key)
        return false;
    if (!(entry.fVirt & FVIRTKEY))
        return entry.fVirt & FALT ? message.message == WM_SYSKEYDOWN : message.message == WM_CHAR;
    return (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) &&
           (entry.fVirt & kModifiers) == HeldModifiers();
}

} // namespace

HACCEL CreateAcceleratorTableW(const ACCEL* entries, int count) {
    if (!entries || count <= 0) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return nullptr;
    }
    const auto table = std::make_shared<AcceleratorTable>();
    table->entries.assign(entries, entries + count);
    return static_cast<HACCEL>(Platform::OpenHandle(table));
}

BOOL DestroyAcceleratorTable(HACCEL table) {
    return Platform::FromHandle<AcceleratorTable>(table) && CloseHandle(table);
}

int TranslateAcceleratorW(HWND window, HACCEL handle, const MSG* message) {
    const auto table = Platform::FromHandle<AcceleratorTable>(handle);
    if (!table)
        return FALSE;

    const auto found =
        std::ranges::find_if(table->entries, [&](const ACCEL& entry) { return Matches(entry, *message); });
    if (found == table->entries.end() || !IsWindow(window))
        return FALSE;

    SendMessageW(window, WM_COMMAND, MAKELONG(found->cmd, kFromAccelerator), 0);
    return TRUE;
}
