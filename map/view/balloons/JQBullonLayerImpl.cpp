#include "map/view/balloons/JQBullonLayerImpl.h"

#include "core/log/Log.h"
#include "map/engine/data/JqException.h"
#include "map/engine/device/IJQDevice.h"

namespace jqMap {

void JQBullonLayerImpl::SetVisible(bool visible, bool withSubLayers) {
    if (const auto engine = m_engine.lock())
        engine->RequestReset();
    MarkerLayer::SetVisible(visible, withSubLayers);
    // One rubric's logos are shown by hiding those of all rubrics and then showing its layer.
    if (visible && GetParent())
        GetParent()->SetVisible(true, false);
}

void JQBullonLayerImpl::Draw(IJQDevice& device, DrawTarget target) {
    const auto engine = m_engine.lock();
    if (!engine || target != DrawTarget::Screen)
        return;
    for (const BalloonSourceRecord& record : CollectRecords(device))
        engine->AddBalloon(record);
}

std::vector<BalloonSourceRecord> JQBullonLayerImpl::CollectRecords(IJQDevice& device) {
    const std::optional<GeoRect> rect = GetSearchRect(device);
    if (!rect)
        return {};
    const int scale = device.GetTransform()->GetScale();
    const bool raised = IsRaiseOn(device);
    std::vector<BalloonSourceRecord> records;
    QueryObjects(*rect, [&](const GeoObject& object) {
        const auto* layer = dynamic_cast<const JQBullonLayerImpl*>(&GetLayerOf(object));
        if (!layer || !layer->IsShownAt(scale))
            return;
        for (const GeoComplex& part : object.GetParts())
            if (!part.IsEmpty() && part.GetLogoCode() >= 0 && rect->ContainsPoint(part.GetPoints().front()))
                records.push_back({GetCode(),
                                   {object.GetLayerCode(), object.GetObjectId()},
                                   part.GetLogoCode(),
                                   raised ? RaisedAnchorOf(part) : part.GetPoints().front()});
    });
    return records;
}

std::optional<GeoRect> JQBullonLayerImpl::GetSearchRect(IJQDevice& device) try {
    const auto engine = m_engine.lock();
    if (!engine || m_leftOut)
        return std::nullopt;
    return engine->InflateObjectRect(GetCode(), *device.GetTransform(), VisibleRectOf(device));
} catch (const jqcmp::JqException& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView") << "logo layer " << GetCode() << " is left out: " << error.what();
    m_leftOut = true;
    return std::nullopt;
}

tagGeoPoint JQBullonLayerImpl::RaisedAnchorOf(const GeoComplex& part) const {
    const tagGeoPoint point = part.GetPoints().front();
    const bool ownHeight = part.HasHeight() || !m_heightProvider;
    return RaisedPoint(GetProject(), point, ownHeight ? part.GetHeight() : m_heightProvider->GetHeight(point));
}

} // namespace jqMap
