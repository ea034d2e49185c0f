#include "platform/windows/WindowObject.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/tree/Placement.h"
#include "platform/windows/tree/Window.h"

using namespace Platform;

namespace {

void Bind(HWND handle, WindowObject* object) {
    ChangeWindow(handle, [&](Window& window) { window.object = object; });
}

WindowObject* LatestObject(HWND handle) {
    return AskWindow(handle, [](const Window& window) { return window.object; });
}

HWND CreateFromOptions(const WindowOptions& options, const std::wstring& className, WindowObject* object) {
    const RECT rect =
        options.centred ? FitOnScreen(CentredRect({Width(options.rect), Height(options.rect)}, nullptr), options.style)
                        : options.rect;
    return CreateWindowExW(options.exStyle, className.c_str(), options.text.c_str(), options.style, rect.left, rect.top,
                           Width(rect), Height(rect), options.parent,
                           reinterpret_cast<HMENU>(static_cast<INT_PTR>(options.id)), nullptr, object);
}

} // namespace

WindowObject::~WindowObject() {
    if (const HWND window = m_window)
        RunOnWindowThread(window, [&] {
            UnsubclassWindow();
            if (m_ownsWindow)
                DestroyWindow(window);
        });
}

bool WindowObject::Create(const WindowOptions& options) {
    if (IsWindow(m_window))
        return false;
    if (!options.baseClass.empty())
        return m_ownsWindow = SubclassWindow(CreateFromOptions(options, options.baseClass, nullptr));

    m_ownsWindow = true;
    const std::wstring className =
        options.className.empty() ? L"WindowObject" + std::to_wstring(options.classStyle) : options.className;
    const WNDCLASSW windowClass{options.classStyle, Route, LoadCursorW(nullptr, IDC_ARROW), nullptr, className.c_str()};
    RegisterClassW(&windowClass); // fails from the second time on
    return CreateFromOptions(options, className, this) != nullptr;
}

void WindowObject::Destroy() {
    if (const HWND window = m_window)
        RunOnWindowThread(window, [&] { DestroyWindow(window); });
}

bool WindowObject::SubclassWindow(HWND handle) {
    if (IsWindow(m_window) || GetWindowThreadProcessId(handle, nullptr) != GetCurrentThreadId())
        return false;
    m_window = handle;
    m_ownsWindow = false;
    return ChangeWindow(handle, [&](Window& window) {
        m_next = std::exchange(window.object, this);
        m_procedure = m_next || window.procedure == Route ? nullptr : std::exchange(window.procedure, Route);
    });
}

void WindowObject::UnsubclassWindow() {
    ChangeWindow(std::exchange(m_window, nullptr), [&](Window& window) {
        WindowObject* above = nullptr;
        for (WindowObject* object = window.object; object != this; object = object->m_next)
            above = object;
        (above ? above->m_next : window.object) = m_next;
        if (m_procedure)
            (above ? above->m_procedure : window.procedure) = m_procedure;
    });
    m_next = nullptr;
    m_procedure = nullptr;
}

std::optional<LRESULT> WindowObject::Reflect(HWND control, UINT message, WPARAM wParam, LPARAM lParam) {
    for (WindowObject* object = LatestObject(control); object;) {
        WindowObject* next = object->m_next;
        if (const std::optional<LRESULT> answer = object->OnReflected(message, wParam, lParam))
            return answer;
        object = IsWindow(control) ? next : nullptr;
    }
    return std::nullopt;
}

LRESULT WindowObject::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (m_next)
        return m_next->OnMessage(message, wParam, lParam);
    return (m_procedure ? m_procedure : DefWindowProcW)(m_window, message, wParam, lParam);
}

std::optional<LRESULT> WindowObject::OnReflected(UINT, WPARAM, LPARAM) {
    return std::nullopt;
}

LRESULT WindowObject::Route(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE) {
        auto* created = static_cast<WindowObject*>(reinterpret_cast<CREATESTRUCTW*>(lParam)->lpCreateParams);
        created->m_window = handle;
        created->m_next = nullptr;
        created->m_procedure = nullptr;
        Bind(handle, created);
    }
    if (message == WM_NCDESTROY) {
        Finish(handle);
        return 0;
    }
    WindowObject* object = LatestObject(handle);
    return object ? object->OnMessage(message, wParam, lParam) : DefWindowProcW(handle, message, wParam, lParam);
}

/// Each object lets go of the window before it gets the last message, so that it may delete itself.
void WindowObject::Finish(HWND handle) {
    while (WindowObject* object = LatestObject(handle)) {
        const WNDPROC subclassed = object->m_procedure;
        object->UnsubclassWindow();
        object->OnMessage(WM_NCDESTROY, 0, 0);
        if (subclassed)
            subclassed(handle, WM_NCDESTROY, 0, 0);
    }
}

CallbackWindow::CallbackWindow(Procedure procedure, const WindowOptions& options) : m_callback(std::move(procedure)) {
    Create(options);
}

LRESULT CallbackWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    return m_callback(Handle(), message, wParam, lParam);
}
