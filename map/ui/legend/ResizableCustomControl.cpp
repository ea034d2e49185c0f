#include "map/ui/legend/ResizableCustomControl.h"

#include "map/ui/legend/TreeContainer.h"

void ResizableCustomControl::Copy(const CXTPControl& source, bool recursive) {
    CXTPControlCustom::Copy(source, recursive);
    const auto copy = reinterpret_cast<HWND>(SendMessageW(source.GetHostedWindow(), TreeContainer::kMakeCopy, 0, 0));
    SetHostedWindow(copy);
    DestroyWindow(std::exchange(m_ownContainer, copy));
}

void ResizableCustomControl::OnFinalRelease() {
    SetHostedWindow(nullptr);
    DestroyWindow(m_ownContainer);
}

KeyResult ResizableCustomControl::OnHookKeyDown(UINT key, LPARAM keyData) {
    EnableWindow(GetHostedWindow(), TRUE);
    return CXTPControlCustom::OnHookKeyDown(key, keyData);
}
