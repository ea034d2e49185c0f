#include "plugins/layers/frame/TLayerPage.h"

#include "platform/objects/OleFont.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/HelpPage.h"
#include "platform/windows/Input.h"
#include "plugins/layers/forms/Form.h"

#include <set>

namespace LumoLayer {
namespace {

enum Property : DISPID {
    kCaption = -518,
    kEnabled = -514,
    kFont = -512,
    kColor = -501,
    kVisible = 201,
    kActive = 209,
    kMouseInClient = 218
};

constexpr SIZE kSize{305, 619};

Variant MakeFont() {
    const FONTDESC description{sizeof description, L"Tahoma", {82500}, FW_NORMAL, RUSSIAN_CHARSET, false, false, false};
    ComPtr<IFont> font;
    OleCreateFontIndirect(&description, IFont::kIid, reinterpret_cast<void**>(font.Receive()));
    return Variant(font.Get());
}

/// By the numbers of ILayerPage. A new value is converted to the type of the old one.
std::map<DISPID, Variant> MakeProperties() {
    constexpr ULONG kButtonFace = 0x80000000 | COLOR_BTNFACE;
    std::map<DISPID, Variant> properties{{kCaption, L"LayerPage"},
                                         {kFont, MakeFont()},
                                         {kColor, kButtonFace},
                                         {204, LONG{afbSingle}},
                                         {206, LONG{96}},
                                         {207, LONG{poProportional}},
                                         {211, L""},
                                         {212, LONG{pmNone}},
                                         {214, LONG{10}}};
    for (const DISPID on : {DISPID{kEnabled}, DISPID{kVisible}, 202, 208})
        properties.emplace(on, true);
    for (const DISPID off : {203, 205, DISPID{kActive}, 210, 213, 215, 216, 217, DISPID{kMouseInClient}, 220, 225})
        properties.emplace(off, false);
    for (const auto& [number, value] : {std::pair{219, 0}, {221, 0}, {222, 0}, {223, kSize.cx}, {224, kSize.cy}})
        properties.emplace(number, LONG{value});
    return properties;
}

bool IsReadOnly(DISPID property) {
    static const std::set<DISPID> numbers{kActive, 217, kMouseInClient, 219, 221, 222, 223, 224};
    return numbers.contains(property);
}

void Fill(HWND page, HWND frame) {
    RECT client;
    if (frame && GetClientRect(page, &client))
        MoveWindow(frame, 0, 0, client.right, client.bottom, true);
}

} // namespace

TLayerPage::TLayerPage(std::weak_ptr<TMainFrame> frame) : m_frame(std::move(frame)), m_properties(MakeProperties()) {}

HRESULT TLayerPage::CreateControlWindow(HWND parent, HWND* window) {
    return ApiResult(window, [&] {
        const auto procedure = [this](HWND own, UINT message, WPARAM wParam, LPARAM lParam) {
            return OnMessage(own, message, wParam, lParam);
        };
        m_window = std::make_unique<CallbackWindow>(procedure, WindowOptions{.style = WS_CHILD | WS_CLIPCHILDREN,
                                                                             .exStyle = WS_EX_CONTROLPARENT,
                                                                             .rect = {0, 0, kSize.cx, kSize.cy},
                                                                             .parent = parent});
        ApplyToWindow(kCaption);
        ApplyToWindow(kEnabled);
        if (const auto frame = m_frame.lock()) {
            SetParent(frame->Handle(), m_window->Handle());
            Fill(m_window->Handle(), frame->Handle());
            ShowWindow(frame->Handle(), SW_SHOWNA);
        }
        return m_window->Handle();
    });
}

HRESULT TLayerPage::Invoke(DISPID member, std::span<const VARIANT> arguments, VARIANT* result) try {
    const auto property = m_properties.find(member);
    if (property == m_properties.end() || (!arguments.empty() && IsReadOnly(member)))
        return DISP_E_MEMBERNOTFOUND;
    if (arguments.size() > 1)
        return DISP_E_BADPARAMCOUNT;
    if (!arguments.empty()) {
        property->second = Variant(arguments.front()).As(property->second.vt);
        ApplyToWindow(member);
    } else if (result) {
        *result = ValueOf(member).Detach();
    }
    return S_OK;
} catch (...) {
    return Platform::CaughtResult();
}

Variant TLayerPage::ValueOf(DISPID property) const {
    const HWND window = m_window ? m_window->Handle() : nullptr;
    if (window && property == kVisible)
        return Variant(IsWindowVisible(window) != FALSE);
    if (window && property == kActive)
        return Variant(GetFocus() == window || IsChild(window, GetFocus()));
    if (property == kMouseInClient)
        return Variant(m_isMouseInside);
    return m_properties.at(property);
}

void TLayerPage::ApplyToWindow(DISPID property) {
    const HWND window = m_window ? m_window->Handle() : nullptr;
    const Variant& value = m_properties.at(property);
    if (property == kCaption)
        SetWindowTextW(window, value.AsText().c_str());
    else if (property == kEnabled)
        EnableWindow(window, value.boolVal != VARIANT_FALSE);
    else if (property == kVisible)
        ShowWindow(window, value.boolVal != VARIANT_FALSE ? SW_SHOWNA : SW_HIDE);
}

LRESULT TLayerPage::OnMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // A sink may let go of the page.
    const ComPtr<TLayerPage> self(this);
    if (!FireEvent(window, message, wParam))
        return 0;
    const auto frame = m_frame.lock();
    if (message == WM_SIZE && frame)
        Fill(window, frame->Handle());
    if (message == WM_SETFOCUS && frame)
        SetFocus(frame->Handle());
    if (message == WM_GETHELPPAGE)
        HelpPageOf(lParam) = kHelpPage;
    return DefWindowProcW(window, message, wParam, lParam);
}

bool TLayerPage::FireEvent(HWND window, UINT message, WPARAM& wParam) {
    switch (message) {
    case WM_CREATE: m_events.Fire_OnCreate(); break;
    case WM_DESTROY: m_events.Fire_OnDestroy(); break;
    case WM_SETFOCUS: m_events.Fire_OnActivate(); break;
    case WM_KILLFOCUS: m_events.Fire_OnDeactivate(); break;
    case WM_LBUTTONUP: m_events.Fire_OnClick(); break;
    case WM_LBUTTONDBLCLK: m_events.Fire_OnDblClick(); break;
    case WM_PAINT: m_events.Fire_OnPaint(); break;
    case WM_MOUSEMOVE:
        if (!std::exchange(m_isMouseInside, true)) {
            const TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, window};
            TrackMouseEvent(&request);
            m_events.Fire_OnMouseEnter();
        }
        break;
    case WM_MOUSELEAVE:
        m_isMouseInside = false;
        m_events.Fire_OnMouseLeave();
        break;
    case WM_CHAR:
        if (const Variant key = m_events.Fire_OnKeyPress(static_cast<SHORT>(wParam)); key.vt != VT_EMPTY)
            wParam = static_cast<WORD>(key.As(VT_I2).iVal);
        return wParam != 0;
    }
    return true;
}

} // namespace LumoLayer
