#include "api/map/MapCOMObject.h"

#include "api/map/tools/BaseToolComObject.h"
#include "api/map/tools/MapToolWrapper.h"
#include "core/text/Conversion.h"
#include "map/ui/MapView.h"
#include "platform/objects/Additions.h"

// The map object as the collection of its tools.

using namespace VeskCore;
using jqMap::IJQMapView;
using jqMap::IJQTool;

namespace {

/// A null tag means the current tool.
IJQTool* FindByTag(const IJQMapView& view, BSTR tag) {
    return tag ? view.GetToolByName(BstrView(tag)) : view.GetTool(0);
}

IJQTool* FindByTagOf(const IJQMapView& view, IToolBase* tool) {
    Bstr tag;
    Tell(tool, &IToolBase::get_Tag, tag.Receive());
    return FindByTag(view, tag.Get());
}

ComPtr<ITool> RequirePluginTool(IToolBase* object) {
    ComPtr<ITool> tool = QueryAs<ITool>(object);
    RequireArgument(tool);
    return tool;
}

/// Null unless the engine's tool stands for that very object.
MapToolWrapper* AsWrapperOf(IJQTool* found, const ComPtr<ITool>& tool) {
    auto* wrapper = dynamic_cast<MapToolWrapper*>(found);
    return wrapper && wrapper->GetTool() == tool ? wrapper : nullptr;
}

/// Without a question to the object, which may have ended.
MapToolWrapper* FindWrapper(const IJQMapView& view, const std::set<int>& numbers, const ComPtr<ITool>& tool) {
    for (const int number : numbers)
        if (MapToolWrapper* wrapper = AsWrapperOf(view.GetTool(number), tool))
            return wrapper;
    return nullptr;
}

void TakeOutOfView(MapToolWrapper& wrapper, IJQMapView& view) {
    const auto alive = wrapper.KeepAlive();
    // Null when the tool has answered its deactivation by removing itself.
    if (std::unique_ptr<IJQTool> removed = view.RemoveTool(&wrapper))
        wrapper.Retire(std::move(removed));
}

} // namespace

HRESULT MapCOMObject::AddTool(IToolBase* object) {
    return ApiCall([&] {
        IJQMapView& view = GetContent().GetView();
        const ComPtr<ITool> tool = RequirePluginTool(object);
        if (IJQTool* namesake = FindByTagOf(view, object)) {
            if (!AsWrapperOf(namesake, tool))
                throw Tesvil::exception("another tool has the tag \"" + WideToAnsi(namesake->GetName()) + '"');
            return S_FALSE;
        }

        const auto add = [&] { m_pluginTools.insert(view.AddTool(std::make_unique<MapToolWrapper>(view, tool))); };
        Platform::AddForCaller(*this, object, add, [this, object] { RemoveTool(object); });
        return S_OK;
    });
}

HRESULT MapCOMObject::RemoveTool(IToolBase* object) {
    return ApiCall([&] {
        IJQMapView& view = GetContent().GetView();
        const ComPtr<ITool> tool = RequirePluginTool(object);
        MapToolWrapper* wrapper = FindWrapper(view, m_pluginTools, tool);
        if (!wrapper)
            return E_FAIL;

        const int number = wrapper->GetId();
        TakeOutOfView(*wrapper, view);
        m_pluginTools.erase(number);
        Platform::NoteRemoval(*this, object);
        return S_OK;
    });
}

HRESULT MapCOMObject::putref_CurrentTool(IToolBase* object) {
    return ApiCall([&] {
        IJQMapView& view = GetContent().GetView();
        RequireArgument(object);
        const IJQTool* tool = FindByTagOf(view, object);
        // The namesake of a plug-in's tool may be somebody else's.
        if (!tool || QueryAs<ITool>(object)) {
            if (const HRESULT added = AddTool(object); FAILED(added))
                return added;
            tool = FindByTagOf(view, object);
        }
        if (!tool)
            return E_FAIL;

        view.SetCurrentTool(tool->GetId());
        return S_OK;
    });
}

HRESULT MapCOMObject::get_CurrentTool(IToolBase** tool) {
    if (!tool && !IsAttached())
        return E_FAIL;
    return ApiResult(tool, [&] {
        const IJQMapView& view = GetContent().GetView();
        return FalseIfNull(GetToolObject(view.GetTool(view.GetCurrentToolId())));
    });
}

HRESULT MapCOMObject::FindTool(BSTR tag, IToolBase** tool) {
    if (!tool && !IsAttached())
        return E_FAIL;
    return ApiResult(tool, [&] { return FalseIfNull(GetToolObject(FindByTag(GetContent().GetView(), tag))); });
}

HRESULT MapCOMObject::SetDefaultTool() {
    return ApiCall([&] { GetContent().GetView().SelectDefaultTool(); });
}

ComPtr<IToolBase> MapCOMObject::GetToolObject(IJQTool* tool) {
    if (!tool)
        return nullptr;
    if (const auto* wrapper = dynamic_cast<MapToolWrapper*>(tool))
        return wrapper->GetTool();

    ComPtr<BaseToolComObject>& object = m_builtInTools[tool->GetId()];
    if (!object)
        object = CreateToolObject(GetContent().GetView(), *tool);
    return object;
}

void MapCOMObject::DetachTools(IJQMapView& view) {
    for (const auto& [number, object] : std::exchange(m_builtInTools, {}))
        object->Detach();
    for (const int number : std::exchange(m_pluginTools, {}))
        if (auto* wrapper = dynamic_cast<MapToolWrapper*>(view.GetTool(number)))
            TakeOutOfView(*wrapper, view);
}
