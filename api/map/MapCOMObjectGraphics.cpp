#include "api/map/MapCOMObject.h"

#include "api/idl/Database.h"
#include "api/map/PluginCalls.h"
#include "api/map/callouts/CalloutCOMObject.h"
#include "api/map/plugins/JQWrpGraphicCustom.h"
#include "api/util/AskOrNothing.h"
#include "api/util/values/Geometry.h"
#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "map/ui/MapView.h"
#include "map/ui/callouts/VeskCalloutDrawHelper.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/objects/Additions.h"

// What lies on the map above its layers.

using namespace VeskCore;
using jqMap::IJQGraphic;
using jqMap::IJQMapView;
using jqMap::JQCallout;

namespace {

/// Refuses null and every other graphic.
CalloutCOMObject& RequireCallout(IGraphicBase* graphic) {
    auto* callout = dynamic_cast<CalloutCOMObject*>(QueryAs<Private::ICalloutInternal>(graphic).Get());
    RequireArgument(callout);
    return *callout;
}

/// Null unless the view shows it.
JQWrpGraphicCustom* FindWrapper(const IJQMapView& view, const ComPtr<IGraphicCustom>& graphic) {
    for (int index = 0; index < view.GetGraphicCount(); ++index) {
        auto* wrapper = dynamic_cast<JQWrpGraphicCustom*>(view.GetGraphic(index));
        if (wrapper && wrapper->GetGraphic() == graphic)
            return wrapper;
    }
    return nullptr;
}

HRESULT RemoveCustomGraphic(IJQMapView& view, const ComPtr<IGraphicCustom>& graphic) {
    JQWrpGraphicCustom* wrapper = FindWrapper(view, graphic);
    if (!wrapper)
        return E_FAIL;
    view.Invalidate();
    view.RemoveGraphic(wrapper);
    return S_OK;
}

IJQGraphic* RequireShown(const IJQMapView& view, IGraphicBase* graphic) {
    if (JQWrpGraphicCustom* wrapper = FindWrapper(view, QueryAs<IGraphicCustom>(graphic)))
        return wrapper;

    JQCallout* shown = RequireCallout(graphic).GetShownCallout();
    RequireArgument(shown && shown->GetView() == &view);
    return shown;
}

} // namespace

HRESULT MapCOMObject::CreateInfoCard(IFeature* feature, ICallout** callout) {
    return ApiResult(callout, [&] {
        RequireArgument(feature);
        MapView& map = GetContent();
        return FalseIfNull(map.ShowCallout(feature, Ask(feature, &IFeature::get_CenterPoint).Get(), false));
    });
}

HRESULT MapCOMObject::CreateCallout(IMapPoint* anchor, VARIANT_BOOL autoClose, IDevPoint* vector, IDevSize* size,
                                    ICallout** result) {
    return ApiResult(result, [&] {
        MapView& map = GetContent();
        RequireArgument(anchor);
        const jqMap::tagGeoPoint point = VeskUtil::ReadMapPoint(anchor);
        const SIZE extent = size ? VeskUtil::ReadDevSize(size) : SIZE{};
        const unsigned style = autoClose ? jqMap::kCalloutTransient : 0u;

        auto callout = std::make_unique<JQCallout>();
        callout->SetDrawHelper(std::make_shared<VeskCalloutDrawHelper>(map.GetContext()));
        if (vector) {
            const POINT offset = VeskUtil::ReadDevPoint(vector);
            callout->ShowAt(map.GetView(), point, offset.x, offset.y, extent, {}, {}, style);
        } else {
            callout->ShowSized(map.GetView(), point, extent, {}, {}, style);
        }
        return MakeObject<CalloutCOMObject>(std::move(callout), m_callouts);
    });
}

HRESULT MapCOMObject::AddGraphic(IGraphicBase* graphic) {
    return ApiCall([&] {
        IJQMapView& view = GetContent().GetView();
        if (const auto custom = QueryAs<IGraphicCustom>(graphic)) {
            if (FindWrapper(view, custom))
                throw Tesvil::exception("the graphic has been added already");
            const auto add = [&] { view.AddGraphic(new JQWrpGraphicCustom(custom, *this)); };
            Platform::AddForCaller(*this, graphic, add, [this, graphic] { RemoveGraphic(graphic); });
            return S_OK;
        }

        CalloutCOMObject& callout = RequireCallout(graphic);
        if (callout.GetShownCallout() || !m_callouts->contains(&callout))
            return E_FAIL;

        // Listed first: the view may report it as removed before it has returned.
        m_shownCallouts.emplace(&callout.GetEngineCallout(), &callout);
        callout.AttachToView(view);
        return S_OK;
    });
}

HRESULT MapCOMObject::RemoveGraphic(IGraphicBase* graphic) {
    return ApiCall([&] {
        IJQMapView& view = GetContent().GetView();
        if (const auto custom = QueryAs<IGraphicCustom>(graphic)) {
            const HRESULT removed = RemoveCustomGraphic(view, custom);
            if (removed == S_OK)
                Platform::NoteRemoval(*this, graphic);
            return removed;
        }

        CalloutCOMObject& callout = RequireCallout(graphic);
        return m_callouts->contains(&callout) && callout.RemoveFromView() ? S_OK : E_FAIL;
    });
}

HRESULT MapCOMObject::BringToFront(IGraphicBase* graphic, VARIANT_BOOL redraw) {
    return ApiCall([&] {
        IJQMapView& view = GetContent().GetView();
        view.BringGraphicToFront(RequireShown(view, graphic), redraw != VARIANT_FALSE);
    });
}

HRESULT MapCOMObject::SendToBack(IGraphicBase* graphic, VARIANT_BOOL redraw) {
    return ApiCall([&] {
        IJQMapView& view = GetContent().GetView();
        view.SendGraphicToBack(RequireShown(view, graphic), redraw != VARIANT_FALSE);
    });
}

HRESULT MapCOMObject::get_GraphicCount(LONG* count) {
    return ApiResult(count, [&] { return GetContent().GetView().GetGraphicCount(); });
}

HRESULT MapCOMObject::get_GraphicByIndex(LONG index, IGraphicBase** graphic) {
    return ApiResult(graphic, [&] {
        const IJQMapView& view = GetContent().GetView();
        RequireArgument(index >= 0 && index < view.GetGraphicCount());
        return FalseIfNull(GetGraphicObject(view.GetGraphic(index)));
    });
}

HRESULT MapCOMObject::get_GraphicByPosition(IMapPoint* position, IGraphicBase** graphic) {
    return ApiResult(graphic, [&]() -> std::optional<ComPtr<IGraphicBase>> {
        const IJQMapView& view = GetContent().GetView();
        RequireArgument(position);
        const jqMap::tagGeoPoint point = VeskUtil::ReadMapPoint(position);

        for (int index = view.GetGraphicCount() - 1; index >= 0; --index) {
            auto* callout = dynamic_cast<JQCallout*>(view.GetGraphic(index));
            if (callout && callout->ContainsMapPoint(point))
                return GetGraphicObject(callout);

            const auto* wrapper = dynamic_cast<JQWrpGraphicCustom*>(view.GetGraphic(index));
            const ComPtr<IGraphicCustom> custom = wrapper ? wrapper->GetGraphic() : nullptr;
            if (custom && AskOrNothing(custom, &IGraphicCustom::IsMapPointInside, position))
                return custom;
        }
        return std::nullopt;
    });
}

HRESULT MapCOMObject::get_GraphicByTag(BSTR tag, IGraphicBase** graphic) {
    return ApiResult(graphic, [&] {
        RequireArgument(tag);
        const std::string name = WideToAnsi(BstrView(tag));
        return FalseIfNull(GetGraphicObject(GetContent().GetView().FindGraphic(name)));
    });
}

ComPtr<IGraphicBase> MapCOMObject::GetGraphicObject(IJQGraphic* graphic) {
    if (const auto* wrapper = dynamic_cast<JQWrpGraphicCustom*>(graphic))
        return wrapper->GetGraphic();

    auto* callout = dynamic_cast<JQCallout*>(graphic);
    if (!callout)
        return nullptr;

    auto shown = m_shownCallouts.find(callout);
    if (shown == m_shownCallouts.end())
        shown = m_shownCallouts.emplace(callout, MakeObject<CalloutCOMObject>(*callout, m_callouts)).first;
    return shown->second;
}

void MapCOMObject::OnGraphicRemoved(IJQGraphic& graphic) {
    if (auto* wrapper = dynamic_cast<JQWrpGraphicCustom*>(&graphic))
        return wrapper->NotifyRemoved();

    const auto shown = m_shownCallouts.extract(&graphic);
    if (!shown)
        return;

    try {
        GetContent().RememberCalloutSize(shown.mapped().Get());
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"Callout") << "can't remember a callout's size: " << error.what();
    }
    shown.mapped()->OnEngineCalloutClosed();
}

void MapCOMObject::DetachGraphics(IJQMapView& view) {
    // The view no longer reports what it removes.
    for (int index = 0; index < view.GetGraphicCount(); ++index) {
        if (auto* wrapper = dynamic_cast<JQWrpGraphicCustom*>(view.GetGraphic(index))) {
            wrapper->NotifyRemoved();
            view.RemoveGraphic(wrapper);
        }
    }

    while (!m_callouts->empty())
        ComPtr<CalloutCOMObject>(*m_callouts->begin())->Detach();
    m_shownCallouts.clear();
}
