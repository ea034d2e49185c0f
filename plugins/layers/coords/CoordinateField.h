#pragma once

#include "platform/windows/MaskEdit.h"

namespace LumoLayer {

/// An edit control for an angle: " 55° 30' 05.25\"". It has no sign, so what the user types counts as positive.
class CoordinateField {
public:
    /// Takes over an edit control.
    void Attach(HWND edit) { m_mask.Attach(edit, L""); }

    /// From here on the user can type only angles. A text may be incomplete.
    void SetMask();
    void DropMask() { m_mask.SetMask(L""); }
    /// Always, without a mask.
    bool IsComplete() const { return m_mask.IsComplete(); }

    // In degrees. A text that the user has not changed keeps the sign of the angle that was shown.
    void Show(double angle);
    double Read() const;

private:
    MaskEdit m_mask;
    std::wstring m_shown;
    bool m_isNegative = false;
};

} // namespace LumoLayer
