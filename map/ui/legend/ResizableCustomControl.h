#pragma once

#include "platform/ribbon/CXTPControlCustom.h"

/// Hosts a TreeContainer on a command bar, which gives the window the control's width and height. A copy gets a
/// container of its own, which ends with it.
class ResizableCustomControl final : public CXTPControlCustom {
public:
    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<ResizableCustomControl>(recursive); }
    void Copy(const CXTPControl& source, bool recursive) override;
    void OnFinalRelease() override;

    /// The least that the user may make it.
    int GetCustomizeMinWidth() const { return 50; }

    KeyResult OnHookKeyDown(UINT key, LPARAM keyData) override;

private:
    HWND m_ownContainer = nullptr;
};
