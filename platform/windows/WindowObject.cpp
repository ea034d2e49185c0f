#include "platform/windows/WindowObject.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/tree/Placement.h"
#include "platform/windows/tree/Window.h"

using namespace Platform;

namespace {

void Bind(HWND handle, WindowObject* object) {
    ChangeWindow(handle, [&](Window& window) { window.object = object; });
}

} // namespace

WindowObject::~WindowObject() {
    if (const HWND window = m_window)
        RunOnWindowThread(window, [&] {
            Bind(window, nullptr);
            DestroyWindow(window);
        });
}

bool WindowObject::Create(const WindowOptions& options) {
    if (IsWindow(m_window))
        return false;
    const std::wstring className =
        options.className.empty() ? L"WindowObject" + std::to_wstring(options.classStyle) : options.className;
    const WNDCLASSW windowClass{options.classStyle, Route, LoadCursorW(nullptr, IDC_ARROW), nullptr, className.c_str()};
    RegisterClassW(&windowClass); // fails from the second time on
    const RECT rect =
        options.centred ? CentredRect({Width(options.rect), Height(options.rect)}, nullptr) : options.rect;
    return CreateWindowExW(options.exStyle, className.c_str(), options.text.c_str(), options.style, rect.left, rect.top,
                           Width(rect), Height(rect), options.parent,
                           reinterpret_cast<HMENU>(static_cast<INT_PTR>(options.id)), nullptr, this) != nullptr;
}

void WindowObject::Destroy() {
    if (const HWND window = m_window)
        RunOnWindowThread(window, [&] { DestroyWindow(window); });
}

LRESULT WindowObject::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    return DefWindowProcW(m_window, message, wParam, lParam);
}

std::optional<LRESULT> WindowObject::OnReflected(UINT, WPARAM, LPARAM) {
    return std::nullopt;
}

LRESULT WindowObject::Route(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE) {
        auto* created = static_cast<WindowObject*>(reinterpret_cast<CREATESTRUCTW*>(lParam)->lpCreateParams);
        created->m_window = handle;
        Bind(handle, created);
    }
    WindowObject* object = AskWindow(handle, [](const Window& window) { return window.object; });
    if (!object)
        return DefWindowProcW(handle, message, wParam, lParam);
    if (message == WM_NCDESTROY) { // the object may delete itself now
        object->m_window = nullptr;
        Bind(handle, nullptr);
    }
    return object->OnMessage(message, wParam, lParam);
}

CallbackWindow::CallbackWindow(Procedure procedure, const WindowOptions& options) : m_callback(std::move(procedure)) {
    Create(options);
}

LRESULT CallbackWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    return m_callback(Handle(), message, wParam, lParam);
}
