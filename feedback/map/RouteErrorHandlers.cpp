#include "feedback/map/RouteErrorHandlers.h"

#include "feedback/sending/XmlFragment.h"
#include "strings/MapErrorText.h"

namespace Feedback {

std::shared_ptr<IMapErrorHandlerDialog> RouteErrorHandler::GetDialog(HWND parent) {
    m_dialog->CreateIn(parent);
    return m_dialog;
}

std::wstring RouteErrorHandler::MakeRouteXml() const {
    const auto [number, transportType] = m_dialog->GetRouteFields();
    return MakeTextXml(L"route_number", number) + MakeTextXml(L"route_type", transportType);
}

void MapErrorHandlerRoute::SetRouteFields(std::wstring number, std::wstring transportType) {
    m_prefilled = {std::move(number), std::move(transportType)};
    if (GetFields().GetWindow())
        GetFields().SetRouteFields(*m_prefilled);
}

MapErrorHandlerInfo MapErrorHandlerRoute::GetInfo() const {
    return {.captionId = MapErrorText::kWrongRoute,
            .descriptionLabelId = MapErrorText::kErrorDescription,
            .descriptionRequired = true};
}

std::shared_ptr<Draft> MapErrorHandlerRoute::OpenDraft() {
    return std::make_shared<Draft>(
        GetCity(), m_prefilled ? L"route " + m_prefilled->number + L", " + m_prefilled->transportType : L"route");
}

void MapErrorHandlerRoute::Activate(bool) {
    if (m_prefilled)
        GetFields().SetRouteFields(*m_prefilled);
}

std::wstring MapErrorHandlerRoute::MakeXml(const std::wstring& comment) {
    return L"<public_route_error>" + MakeRouteXml() + MakeTextXml(L"comment", comment) + L"</public_route_error>";
}

MapErrorHandlerInfo MapErrorHandlerAddRoute::GetInfo() const {
    return {.captionId = MapErrorText::kMissingRoute,
            .descriptionLabelId = MapErrorText::kRouteDescription,
            .descriptionRequired = false};
}

std::shared_ptr<Draft> MapErrorHandlerAddRoute::OpenDraft() {
    return std::make_shared<Draft>(GetCity(), L"missing route, " + m_stationName);
}

std::wstring MapErrorHandlerAddRoute::MakeXml(const std::wstring& comment) {
    return L"<add_public_route_error>" + MakeRouteXml() + MakeOptionalTextXml(L"station_name", m_stationName) +
           MakeOptionalTextXml(L"comment", comment) + L"</add_public_route_error>";
}

} // namespace Feedback
