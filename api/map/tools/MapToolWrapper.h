#pragma once

#include "api/idl/MapPlugins.h"
#include "api/map/PluginCalls.h"
#include "map/view/tools/JQToolShiftBase.h"

/// The engine's tool for a plug-in's. Each event goes to the plug-in first; a failure counts as not handled. A left
/// press that it does not handle becomes a click or drags the map, and it hears nothing more until that is over.
class MapToolWrapper final : public jqMap::JQToolShiftBase, public RemovableWrapper {
public:
    /// It takes its number from the view's AddTool. Throws when the tool does not tell its tag.
    MapToolWrapper(jqMap::IJQMapView& view, ComPtr<VeskCore::ITool> tool);

    const ComPtr<VeskCore::ITool>& GetTool() const { return m_tool; }

    std::wstring GetName() const override { return m_tag; }
    bool OnActivate(bool active) override;
    bool OnKeyDown(UINT key, UINT repeats, UINT flags) override;
    bool OnKeyUp(UINT key, UINT repeats, UINT flags) override;
    bool OnRButtonDown(POINT point, UINT keys) override;
    bool OnLButtonDown(POINT point, UINT keys) override;
    bool OnLButtonDblClk(POINT point, UINT keys) override;
    bool OnLButtonUp(POINT point, UINT keys) override;
    bool OnMouseMove(POINT point, UINT keys) override;
    bool OnSetCursor(UINT hitTest, UINT mouseMessage) override;
    void Draw(jqMap::IJQDevice& device) override;

private:
    void OnClick(POINT point) override;

    template <class Method, class... Arguments>
    bool IsHandled(Method method, Arguments... arguments) const;

    const ComPtr<VeskCore::ITool> m_tool;
    const std::wstring m_tag;
    bool m_active = false;
};
