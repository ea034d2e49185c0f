#include "map/view/JQMapViewImpl.h"

#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "core/text/Escaping.h"
#include "core/text/RussianCase.h"
#include "map/engine/data/JqException.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/RaisedPoints.h"
#include "map/view/ILrdNotification.h"
#include "map/view/ViewGeometry.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/Windows.h"

namespace jqMap {
namespace {

struct TextReceiver final : ILrdNotificationTextCallback {
    void SetText(const wchar_t* text) override { supplied = text ? text : L""; }

    std::optional<std::wstring> supplied;
};

std::wstring ListFields(const std::vector<ObjectField>& fields) {
    std::wstring html;
    for (const auto& [title, value] : fields)
        if (!value.empty())
            html += (html.empty() ? L"<b>" : L"<br><b>") + HtmlEscape(title) + L"</b>: " + HtmlEscape(value);
    return html;
}

void CloseCalloutsIf(GraphicList& graphics, const std::function<bool(const JQCallout&)>& chosen) {
    graphics.ForEach([&](IJQGraphic& graphic) {
        if (auto* callout = dynamic_cast<JQCallout*>(&graphic); callout && chosen(*callout))
            callout->Close();
    });
    graphics.Purge();
}

} // namespace

void JQMapViewImpl::ShowInfo(int x, int y) try {
    const GeoObject* object = GetIdentifiedObject();
    if (!object || !HasDevices())
        return;
    // Copied, since the sink may identify something else.
    const int layerId = object->GetLayerCode();
    const std::uint32_t objectId = object->GetObjectId();
    const POINT click = x == -1 && y == -1 ? PointFromLParam(GetMessagePos()) : POINT{x, y};
    const std::optional<GeoObject> raised = OnItsRoof(*object, *GetProject(), GetMapDevice());
    const tagGeoPoint point = GetInfoPoint(raised ? *raised : *object, click);
    if (m_sink && m_sink->OnInfoRequest(point, layerId, objectId))
        return;
    if (const std::wstring text = GetInfoText(layerId, objectId); !text.empty())
        ShowInfoCallout(point, layerId, objectId, text);
} catch (const jqcmp::JqException& error) {
    MessageBoxW(nullptr, error.GetText().c_str(), L" Error! ", MB_OK);
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView") << "can't show an object's information: " << error.what();
}

tagGeoPoint JQMapViewImpl::GetInfoPoint(const GeoObject& object, POINT screenPoint) const {
    ScreenToClient(GetWindow(), &screenPoint);
    const tagGeoPoint point = DeviceToMap(*TransformOf(*this), screenPoint);
    tagGeoPoint nearest = point;
    if (!object.IsPointInArea(point))
        object.DistanceToPoint(point, kToArea, &nearest);
    return nearest;
}

std::wstring JQMapViewImpl::GetInfoText(int layerId, std::uint32_t objectId) {
    TextReceiver receiver;
    if (m_sink)
        m_sink->GetInfoText(layerId, objectId, receiver);
    return receiver.supplied ? *receiver.supplied : ListFields(GetProject()->GetObjectFields(layerId, objectId));
}

void JQMapViewImpl::ShowInfoCallout(tagGeoPoint point, int layerId, std::uint32_t objectId, const std::wstring& text) {
    CloseCallouts();
    auto callout = std::make_unique<JQCallout>();
    callout->Show(*this, point, "i_" + std::to_string(layerId) + "_" + std::to_string(objectId), text,
                  kCalloutInfoStyle);
    // It shows once the sink has given it a draw helper and a place.
    AddGraphic(callout.release());
}

void JQMapViewImpl::CloseCallouts() {
    CloseCalloutsIf(m_graphics, &JQCallout::IsTransient);
}

void JQMapViewImpl::CloseCalloutsByName(const char* name, bool exact, bool all) {
    if (!name)
        return;
    // A copy: the name may be that of a callout which is about to go.
    CloseCalloutsIf(m_graphics, [wanted = std::string(name), exact, all](const JQCallout& callout) {
        const std::string own = callout.GetName();
        return (all || callout.IsTransient()) &&
               (exact ? EqualNoCase(AnsiToWide(own), AnsiToWide(wanted)) : own.starts_with(wanted));
    });
}

} // namespace jqMap
