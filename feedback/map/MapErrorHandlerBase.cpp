#include "feedback/map/MapErrorHandlerBase.h"

#include "app/view/BaseViewThreadContext.h"
#include "feedback/map/MapErrorMarkerHolder.h"
#include "feedback/map/MapErrorXml.h"
#include "feedback/map/ReportedPlace.h"
#include "feedback/sending/XmlFragment.h"
#include "map/view/ViewGeometry.h"
#include "strings/MapErrorText.h"

namespace Feedback {
namespace {

constexpr MapErrorPlaceKind kNoObject{MapErrorType::NoObject,
                                      L"no_object",
                                      {MapErrorText::kMissingObject, MapErrorText::kErrorDescription, false},
                                      {{MapErrorText::kMissingObjectTask, MapErrorText::kMissingObjectTaskTip}},
                                      &MapErrorMarkerHolder::GetNoObjectMarker};
constexpr MapErrorPlaceKind kWrongObject{MapErrorType::WrongObject,
                                         L"wrong_object",
                                         {MapErrorText::kWrongObject, MapErrorText::kErrorDescription, false},
                                         {{MapErrorText::kWrongObjectTask, MapErrorText::kWrongObjectTaskTip}},
                                         &MapErrorMarkerHolder::GetWrongObjectMarker};
constexpr MapErrorPlaceKind kWrongCaption{MapErrorType::WrongCaption,
                                          L"wrong_descr",
                                          {MapErrorText::kWrongCaption, MapErrorText::kWhatToChange, true},
                                          {{MapErrorText::kWrongCaptionTask, MapErrorText::kWrongCaptionTaskTip}},
                                          &MapErrorMarkerHolder::GetWrongCaptionMarker};
constexpr MapErrorPlaceKind kWrongPlace{MapErrorType::WrongPlace,
                                        L"wrong_place",
                                        {MapErrorText::kWrongPlace, MapErrorText::kErrorDescription, false},
                                        {{MapErrorText::kWrongPlaceTask, MapErrorText::kWrongPlaceTaskTip},
                                         {MapErrorText::kRightPlaceTask, MapErrorText::kRightPlaceTaskTip}},
                                        &MapErrorMarkerHolder::GetWrongPlaceMarker};
constexpr MapErrorPlaceKind kOtherError{MapErrorType::OtherError,
                                        L"other",
                                        {MapErrorText::kOtherError, MapErrorText::kErrorDescription, true},
                                        {{MapErrorText::kOtherErrorTask, MapErrorText::kOtherErrorTaskTip}},
                                        &MapErrorMarkerHolder::GetOtherErrorMarker};

} // namespace

MapErrorMarkerHolder* MapErrorHandlerBase::GetHolder() const {
    FeedbackRepository* repository = m_context.GetFeedbackRepository();
    return repository ? &repository->GetMarkerHolder() : nullptr;
}

std::shared_ptr<IMapErrorHandlerDialog> MapErrorHandlerBase::GetDialog(HWND parent) {
    if (!m_dialog)
        m_dialog = std::make_shared<MapErrorBaseSubDialog>(m_kind.texts);
    m_dialog->CreateIn(parent);
    return m_dialog;
}

void MapErrorHandlerBase::Activate(bool asLeft) {
    if (MapErrorMarkerHolder* markers = GetHolder()) {
        MapErrorGraphic& marker = (markers->*m_kind.getMarker)();
        if (!asLeft)
            marker.SetPosition(markers->GetPosition());
        marker.SetVisible(true);
    }
    m_active = true;
}

void MapErrorHandlerBase::Deactivate() {
    if (!std::exchange(m_active, false))
        return;
    if (MapErrorMarkerHolder* markers = GetHolder()) {
        MapErrorGraphic& marker = (markers->*m_kind.getMarker)();
        marker.SetVisible(false);
        markers->SetPosition(marker.GetPosition());
    }
}

std::shared_ptr<Draft> MapErrorHandlerBase::OpenDraft() {
    MapErrorMarkerHolder* markers = GetHolder();
    return OpenPlaceDraft(m_context, markers ? markers->GetPosition() : jqMap::tagGeoPoint());
}

std::vector<jqMap::tagGeoPoint> MapErrorHandlerBase::GetMarkers() const {
    MapErrorMarkerHolder* markers = GetHolder();
    return markers ? std::vector{(markers->*m_kind.getMarker)().GetPosition()} : std::vector<jqMap::tagGeoPoint>();
}

void MapErrorHandlerBase::SetMarkers(const std::vector<jqMap::tagGeoPoint>& places) {
    MapErrorMarkerHolder* markers = GetHolder();
    if (markers && !places.empty())
        (markers->*m_kind.getMarker)().SetPosition(places.front());
}

RECT MapErrorHandlerBase::GetMarkerRect() const {
    MapErrorMarkerHolder* markers = m_active ? GetHolder() : nullptr;
    return markers ? (markers->*m_kind.getMarker)().GetBounds() : RECT{};
}

std::wstring MapErrorHandlerBase::MakeXml(const std::wstring& comment) {
    std::wstring xml = std::wstring(L"<map_error type=\"") + m_kind.typeName + L"\">";
    if (MapErrorMarkerHolder* markers = GetHolder())
        WriteData(xml, *markers);
    return xml + MakeOptionalTextXml(L"comment", comment) + L"</map_error>";
}

void MapErrorHandlerBase::WriteData(std::wstring& xml, MapErrorMarkerHolder& markers) const {
    WriteMarker(xml, L"wrong_data", (markers.*m_kind.getMarker)());
}

void MapErrorHandlerBase::WriteMarker(std::wstring& xml, std::wstring_view name, const MapErrorGraphic& marker) const {
    if (marker.HasPosition())
        xml += MakePlaceXml(m_context.GetCity(), m_context.GetLocationResolver(), name, marker.GetPosition());
}

// The kinds

MapErrorNoObjectHandler::MapErrorNoObjectHandler(BaseViewThreadContext& context)
    : MapErrorHandlerBase(context, kNoObject) {}

MapErrorWrongObjectHandler::MapErrorWrongObjectHandler(BaseViewThreadContext& context)
    : MapErrorHandlerBase(context, kWrongObject) {}

MapErrorWrongCaptionHandler::MapErrorWrongCaptionHandler(BaseViewThreadContext& context)
    : MapErrorHandlerBase(context, kWrongCaption) {}

MapErrorOtherErrorHandler::MapErrorOtherErrorHandler(BaseViewThreadContext& context)
    : MapErrorHandlerBase(context, kOtherError) {}

MapErrorWrongPlaceHandler::MapErrorWrongPlaceHandler(BaseViewThreadContext& context)
    : MapErrorHandlerBase(context, kWrongPlace) {}

void MapErrorWrongPlaceHandler::Activate(bool asLeft) {
    MapErrorHandlerBase::Activate(asLeft);
    if (MapErrorMarkerHolder* markers = GetHolder()) {
        MapErrorGraphic& second = markers->GetRightPlaceMarker();
        if (!asLeft)
            second.SetPosition(markers->GetSecondMarkerPosition(markers->GetWrongPlaceMarker(), second));
        second.SetVisible(true);
    }
}

void MapErrorWrongPlaceHandler::Deactivate() {
    if (MapErrorMarkerHolder* markers = GetHolder())
        markers->GetRightPlaceMarker().SetVisible(false);
    MapErrorHandlerBase::Deactivate();
}

std::vector<jqMap::tagGeoPoint> MapErrorWrongPlaceHandler::GetMarkers() const {
    std::vector<jqMap::tagGeoPoint> places = MapErrorHandlerBase::GetMarkers();
    MapErrorMarkerHolder* markers = GetHolder();
    if (markers && markers->GetRightPlaceMarker().HasPosition())
        places.push_back(markers->GetRightPlaceMarker().GetPosition());
    return places;
}

void MapErrorWrongPlaceHandler::SetMarkers(const std::vector<jqMap::tagGeoPoint>& places) {
    MapErrorHandlerBase::SetMarkers(places);
    MapErrorMarkerHolder* markers = GetHolder();
    if (markers && places.size() > 1)
        markers->GetRightPlaceMarker().SetPosition(places[1]);
}

RECT MapErrorWrongPlaceHandler::GetMarkerRect() const {
    const RECT first = MapErrorHandlerBase::GetMarkerRect();
    return IsRectEmpty(&first) ? first : jqMap::Joined(first, GetHolder()->GetRightPlaceMarker().GetBounds());
}

void MapErrorWrongPlaceHandler::WriteData(std::wstring& xml, MapErrorMarkerHolder& markers) const {
    MapErrorHandlerBase::WriteData(xml, markers);
    WriteMarker(xml, L"user_data", markers.GetRightPlaceMarker());
}

} // namespace Feedback
