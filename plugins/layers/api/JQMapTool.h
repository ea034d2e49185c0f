#pragma once

#include "api/idl/Map.h"
#include "api/idl/MapPlugins.h"
#include "plugins/layers/api/JQClasses.h"

namespace LumoLayer {

class TJQMapTool;

/// The program passes its own arguments on: see ITool.
struct TJQMapToolEvents {
    template <class... Parameters>
    using Event = std::function<void(TJQMapTool&, Parameters...)>;
    using MouseEvent = Event<VeskCore::MouseButton, LONG /*shift*/, LONG /*x*/, LONG /*y*/, bool& /*handled*/>;

    Event<bool /*activate*/, bool& /*ok*/> OnActivate;
    Event<HCURSOR&> OnGetCursor;
    Event<LONG /*x*/, LONG /*y*/> OnClick;
    Event<VeskCore::IMapDevice*> OnDraw;
    Event<LONG /*key*/, LONG /*shift*/, bool& /*handled*/> OnKeyDown;
    Event<LONG /*key*/, LONG /*shift*/, bool& /*handled*/> OnKeyUp;
    MouseEvent OnMouseDown;
    MouseEvent OnMouseUp;
    MouseEvent OnMouseDblClk;
    Event<LONG /*shift*/, LONG /*x*/, LONG /*y*/, bool& /*handled*/> OnMouseMove;
};

/// The program's calls, apart from the events of the same names.
class TJQMapToolCalls : public VeskCore::ITool, public TJQMapToolEvents {
public:
    HRESULT OnClick(LONG x, LONG y) override;
    HRESULT OnDraw(VeskCore::IMapDevice* device) override;
    HRESULT OnKeyDown(LONG key, LONG shift, VARIANT_BOOL* handled) override;
    HRESULT OnKeyUp(LONG key, LONG shift, VARIANT_BOOL* handled) override;
    HRESULT OnMouseDown(VeskCore::MouseButton button, LONG shift, LONG x, LONG y, VARIANT_BOOL* handled) override;
    HRESULT OnMouseUp(VeskCore::MouseButton button, LONG shift, LONG x, LONG y, VARIANT_BOOL* handled) override;
    HRESULT OnMouseDblClk(VeskCore::MouseButton button, LONG shift, LONG x, LONG y, VARIANT_BOOL* handled) override;
    HRESULT OnMouseMove(LONG shift, LONG x, LONG y, VARIANT_BOOL* handled) override;

protected:
    ~TJQMapToolCalls() = default;
    virtual TJQMapTool& Tool() = 0;
};

/// Gets the map's mouse and keyboard input while it is active, and draws over the map.
class TJQMapTool : public ExtendedObject<TJQImplementor, TJQMapToolCalls> {
public:
    // `tool->OnClick` is the event.
    using TJQMapToolEvents::OnClick;
    using TJQMapToolEvents::OnDraw;
    using TJQMapToolEvents::OnKeyDown;
    using TJQMapToolEvents::OnKeyUp;
    using TJQMapToolEvents::OnMouseDblClk;
    using TJQMapToolEvents::OnMouseDown;
    using TJQMapToolEvents::OnMouseMove;
    using TJQMapToolEvents::OnMouseUp;

    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;
    void Terminate() override;

    /// E_INVALIDARG without a map, else the program's result.
    HRESULT Register(const ComPtr<VeskCore::IMap>& map);
    void Unregister() { m_tools.Remove(this); }

    /// Makes it the map's current tool. S_FALSE when it isn't registered, else the program's result.
    HRESULT Activate();
    /// Gives way to the tool that was current before, or to the program's default one. Does nothing when the user has
    /// chosen another already.
    void Deactivate(bool restorePrevious);

    HRESULT get_Tag(BSTR* tag) override;
    HRESULT get_Cursor(HCURSOR* cursor) override;
    HRESULT Activate(VARIANT_BOOL activate, VARIANT_BOOL* ok) override;

    std::wstring Tag;

protected:
    ~TJQMapTool() override = default;
    TJQMapTool& Tool() override { return *this; }

private:
    Registration<VeskCore::IMapTools, &VeskCore::IMapTools::AddTool, &VeskCore::IMapTools::RemoveTool> m_tools;
    ComPtr<VeskCore::IToolBase> m_previous;
    bool m_isActive = false;
};

} // namespace LumoLayer
