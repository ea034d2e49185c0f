#include "plugins/layers/api/JQMapTool.h"

using namespace VeskCore;

namespace LumoLayer {
namespace {

template <class Event, class... Arguments>
HRESULT GiveHandled(VARIANT_BOOL* handled, const Event& event, TJQMapTool& tool, Arguments... arguments) {
    return ApiResult(handled, [&] { return Adjusted(false, event, tool, arguments...); });
}

} // namespace

HRESULT TJQMapToolCalls::OnClick(LONG x, LONG y) {
    Notify(TJQMapToolEvents::OnClick, Tool(), x, y);
    return S_OK;
}

HRESULT TJQMapToolCalls::OnDraw(IMapDevice* device) {
    if (!device)
        return E_INVALIDARG;
    Notify(TJQMapToolEvents::OnDraw, Tool(), device);
    return S_OK;
}

HRESULT TJQMapToolCalls::OnKeyDown(LONG key, LONG shift, VARIANT_BOOL* handled) {
    return GiveHandled(handled, TJQMapToolEvents::OnKeyDown, Tool(), key, shift);
}

HRESULT TJQMapToolCalls::OnKeyUp(LONG key, LONG shift, VARIANT_BOOL* handled) {
    return GiveHandled(handled, TJQMapToolEvents::OnKeyUp, Tool(), key, shift);
}

HRESULT TJQMapToolCalls::OnMouseDown(MouseButton button, LONG shift, LONG x, LONG y, VARIANT_BOOL* handled) {
    return GiveHandled(handled, TJQMapToolEvents::OnMouseDown, Tool(), button, shift, x, y);
}

HRESULT TJQMapToolCalls::OnMouseUp(MouseButton button, LONG shift, LONG x, LONG y, VARIANT_BOOL* handled) {
    return GiveHandled(handled, TJQMapToolEvents::OnMouseUp, Tool(), button, shift, x, y);
}

HRESULT TJQMapToolCalls::OnMouseDblClk(MouseButton button, LONG shift, LONG x, LONG y, VARIANT_BOOL* handled) {
    return GiveHandled(handled, TJQMapToolEvents::OnMouseDblClk, Tool(), button, shift, x, y);
}

HRESULT TJQMapToolCalls::OnMouseMove(LONG shift, LONG x, LONG y, VARIANT_BOOL* handled) {
    return GiveHandled(handled, TJQMapToolEvents::OnMouseMove, Tool(), shift, x, y);
}

void TJQMapTool::Assign(const TJQImplementor& source) {
    TJQImplementor::Assign(source);
    TakeSettings<TJQMapToolEvents>(*this, source);
    if (const auto* tool = dynamic_cast<const TJQMapTool*>(&source))
        Tag = tool->Tag;
}

void TJQMapTool::ClearEvents() {
    TJQImplementor::ClearEvents();
    TJQMapToolEvents::operator=({});
}

void TJQMapTool::Terminate() {
    Deactivate(true);
    Unregister();
}

HRESULT TJQMapTool::Register(const ComPtr<IMap>& map) {
    ComPtr<IMapTools> tools;
    if (map)
        map->get_Tools(tools.Receive());
    return m_tools.Add(tools, this);
}

HRESULT TJQMapTool::Activate() {
    if (m_isActive)
        return S_OK;
    const auto tools = m_tools.Get();
    if (!tools)
        return S_FALSE;
    tools->get_CurrentTool(m_previous.Receive());
    const HRESULT result = tools->putref_CurrentTool(this);
    m_isActive = SUCCEEDED(result);
    if (!m_isActive)
        m_previous = nullptr;
    return result;
}

void TJQMapTool::Deactivate(bool restorePrevious) {
    const auto previous = std::exchange(m_previous, nullptr);
    const auto tools = m_tools.Get();
    if (!std::exchange(m_isActive, false) || !tools)
        return;
    if (restorePrevious && previous)
        tools->putref_CurrentTool(previous.Get());
    else
        tools->SetDefaultTool();
}

HRESULT TJQMapTool::get_Tag(BSTR* tag) {
    return ApiResult(tag, [&] { return Tag.empty() ? std::nullopt : std::optional(Tag); });
}

HRESULT TJQMapTool::get_Cursor(HCURSOR* cursor) {
    return ApiResult(cursor, [&] {
        if (!OnGetCursor)
            RefuseCall(E_NOTIMPL);
        const auto chosen = Adjusted(HCURSOR(), OnGetCursor, *this);
        return chosen ? std::optional(chosen) : std::nullopt;
    });
}

HRESULT TJQMapTool::Activate(VARIANT_BOOL activate, VARIANT_BOOL* ok) {
    return ApiResult(ok, [&] {
        m_isActive = activate != VARIANT_FALSE;
        if (!m_isActive)
            m_previous = nullptr;
        return Adjusted(true, OnActivate, *this, m_isActive);
    });
}

} // namespace LumoLayer
