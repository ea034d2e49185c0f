#pragma once

#include "platform/ribbon/CXTPCommandBar.h"

/// A child window with a row of controls, which wraps when it is too long. Its owner places it.
class CXTPToolBar : public CXTPCommandBar {
public:
    CXTPToolBar() : CXTPCommandBar(ControlPlace::ToolBar) {}

    /// Makes the visible, still empty window; false on failure.
    bool Create(CXTPCommandBars& commandBars, HWND parent, int id = 0);

    /// What the controls take when they must wrap at this width. Empty when none is visible.
    SIZE CalcSize(int width);

protected:
    std::vector<CXTPControl*> Arrange(HDC dc, SIZE client) override;
    void DrawBackground(HDC dc, const RECT& client) override;
};
