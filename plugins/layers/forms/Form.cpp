#include "plugins/layers/forms/Form.h"

#include "api/util/ApiCall.h"
#include "platform/windows/HelpPage.h"

namespace LumoLayer {

Form::~Form() {
    if (const HWND window = std::exchange(m_window, nullptr))
        DestroyWindow(window);
}

INT_PTR Form::ShowModal(const DialogTemplate& layout, HWND owner) {
    return DialogBoxIndirectW(layout, owner, Procedure());
}

bool Form::Create(const DialogTemplate& layout, HWND parent) {
    return CreateDialogIndirectW(layout, parent, Procedure()) != nullptr;
}

bool Form::CreatePage(std::vector<DialogItem> items, HWND parent) {
    RECT place{};
    GetClientRect(parent, &place);
    return Create({.style = WS_CHILD | WS_VISIBLE | DS_CONTROL,
                   .width = place.right,
                   .height = place.bottom,
                   .items = std::move(items),
                   .inPixels = true,
                   .exStyle = 0},
                  parent);
}

DialogProcedure Form::Procedure() {
    return [this](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> INT_PTR {
        if (message == WM_INITDIALOG)
            m_window = window;
        // Before that one, and while the form is being destroyed
        if (!m_window)
            return 0;
        if (message == WM_GETHELPPAGE)
            HelpPageOf(lParam) = kHelpPage;
        INT_PTR result = 0;
        ApiCall([&] { result = OnMessage(message, wParam, lParam); });
        if (message == WM_DESTROY)
            m_window = nullptr;
        return result;
    };
}

INT_PTR Form::OnMessage(UINT message, WPARAM wParam, LPARAM) {
    if (message != WM_COMMAND)
        return message == WM_INITDIALOG;
    OnCommand(LOWORD(wParam), HIWORD(wParam));
    return TRUE;
}

} // namespace LumoLayer
