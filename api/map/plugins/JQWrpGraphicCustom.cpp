#include "api/map/plugins/JQWrpGraphicCustom.h"

#include "api/map/PluginCalls.h"
#include "api/util/AskOrNothing.h"
#include "api/util/MapDevice.h"
#include "api/util/values/Geometry.h"
#include "core/text/Conversion.h"
#include "map/engine/device/IJQDevice.h"

// No member is touched once the plug-in has been called.

using namespace VeskCore;
using jqMap::IJQDevice;

namespace {

void DrawOn(const ComPtr<IGraphicCustom>& graphic, IJQDevice& device, DeviceType type) {
    Tell(graphic, &IGraphicCustom::Draw, VeskUtil::LentMapDevice(device, type));
}

} // namespace

JQWrpGraphicCustom::JQWrpGraphicCustom(ComPtr<IGraphicCustom> graphic, IMapDevice& map)
    : m_graphic(std::move(graphic)), m_activeElement(m_graphic.As<VeskCore::IActiveElement>()), m_map(map) {}

void JQWrpGraphicCustom::NotifyRemoved() {
    GetGraphic()->OnRemove();
}

bool JQWrpGraphicCustom::ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const ComPtr<VeskCore::IActiveElement> element = m_activeElement;
    return AskOrNothing(element, &VeskCore::IActiveElement::ProcessMessage, LONG(message), LONG(wParam), LONG(lParam));
}

std::optional<jqMap::PointedThing> JQWrpGraphicCustom::FindThingAt(POINT, jqMap::tagGeoPoint place) {
    // Clicks go through one that takes no input.
    const bool isInside =
        m_activeElement && AnswerOr(false, [&] {
            return Ask(GetGraphic(), &IGraphicCustom::IsMapPointInside, VeskUtil::MakeMapPoint(place));
        });
    return isInside ? std::optional<jqMap::PointedThing>(std::in_place) : std::nullopt;
}

void JQWrpGraphicCustom::Draw(IJQDevice& device) {
    IgnoreFailure([&] { DrawOn(GetGraphic(), device, DeviceTypeWindow); });
}

void JQWrpGraphicCustom::DrawOnOutputDevice(IJQDevice& device) {
    DrawOn(GetGraphic(), device, DeviceTypePrinter);
}

RECT JQWrpGraphicCustom::GetBounds() {
    const auto bounds = AskOrNothing(GetGraphic(), &IGraphicCustom::GetBoundRect, &m_map);
    return AnswerOr(RECT{}, [&] { return VeskUtil::ReadDevRect(bounds); });
}

void JQWrpGraphicCustom::SetName(const std::string& name) {
    GetGraphic()->put_Tag(Bstr(AnsiToWide(name)).Get());
}

std::string JQWrpGraphicCustom::GetName() const {
    return WideToAnsi(AskOrNothing(GetGraphic(), &IGraphicBase::get_Tag));
}
