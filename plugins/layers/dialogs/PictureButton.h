#pragma once

#include "platform/windows/Controls.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/WindowObject.h"
#include "plugins/layers/forms/PictureIcon.h"

namespace LumoLayer {

/// An owner-drawn button that shows a picture on white, in a field's border.
class PictureButton final : public WindowObject {
public:
    static DialogItem Item(int id, const RECT& rect);

    /// The button of such an item. The hint shows when the pointer rests on it.
    void Attach(HWND button, const wchar_t* hint = nullptr);

    const TPicture& Picture() const { return m_picture; }
    void Show(TPicture picture);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    std::optional<LRESULT> OnReflected(UINT message, WPARAM wParam, LPARAM lParam) override;

    TPicture m_picture;
    PictureIcon m_icon;
    WindowObject m_hint;
};

} // namespace LumoLayer
