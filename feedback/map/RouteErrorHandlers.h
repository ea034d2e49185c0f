#pragma once

#include "feedback/map/MapErrorSubDialogs.h"

class City;

namespace Feedback {

/// A report on a route of public transport, whose number and type the user fills in.
class RouteErrorHandler : public IMapErrorHandler {
public:
    std::shared_ptr<IMapErrorHandlerDialog> GetDialog(HWND parent) override;
    bool IsComplete() const override { return m_dialog->IsComplete(); }

protected:
    explicit RouteErrorHandler(City& city)
        : m_city(city), m_dialog(std::make_shared<MapErrorHandlerRouteSubDlg>(city)) {}

    City& GetCity() const { return m_city; }
    MapErrorHandlerRouteSubDlg& GetFields() const { return *m_dialog; }
    /// The elements with the number and the type.
    std::wstring MakeRouteXml() const;

private:
    City& m_city;
    std::shared_ptr<MapErrorHandlerRouteSubDlg> m_dialog;
};

/// A mistake in a route that the city has.
class MapErrorHandlerRoute final : public RouteErrorHandler {
public:
    explicit MapErrorHandlerRoute(City& city) : RouteErrorHandler(city) {}

    /// Plain texts, which the user can't change.
    void SetRouteFields(std::wstring number, std::wstring transportType);

    MapErrorType GetType() const override { return MapErrorType::RouteError; }
    MapErrorHandlerInfo GetInfo() const override;
    std::shared_ptr<Draft> OpenDraft() override;
    void Activate(bool asLeft) override;
    /// Forgets the texts; its dialog keeps them.
    void Deactivate() override { m_prefilled.reset(); }
    std::wstring MakeXml(const std::wstring& comment) override;

private:
    std::optional<MapErrorHandlerRouteSubDlg::RouteFields> m_prefilled;
};

/// A route that the city lacks.
class MapErrorHandlerAddRoute final : public RouteErrorHandler {
public:
    explicit MapErrorHandlerAddRoute(City& city) : RouteErrorHandler(city) {}

    /// Of the stop whose routes the user was looking at.
    void SetStationName(std::wstring name) { m_stationName = std::move(name); }

    MapErrorType GetType() const override { return MapErrorType::MissingRoute; }
    MapErrorHandlerInfo GetInfo() const override;
    std::shared_ptr<Draft> OpenDraft() override;
    void KeepFields(const std::shared_ptr<Draft>& draft) override { GetFields().KeepFields(draft); }
    std::wstring MakeXml(const std::wstring& comment) override;

private:
    std::wstring m_stationName;
};

} // namespace Feedback
