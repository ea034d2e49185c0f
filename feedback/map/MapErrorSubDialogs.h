#pragma once

#include "feedback/drafts/DraftField.h"
#include "feedback/editors/CriteriaCtrl.h"
#include "feedback/map/IMapErrorHandler.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"

#include <array>
#include <vector>

class City;

// The parts of the editor that differ between the kinds of reports.

namespace Feedback {

/// A sub-dialog tells the editor, its parent, that the report may have become complete or incomplete.
constexpr UINT WM_UPDATE_SEND_STATE = WM_USER + 17;
/// Gives the description the focus if wParam is not 0. lParam may point to a text that replaces it and gets selected:
/// then the message must be sent, not posted.
constexpr UINT WM_SET_DESCRIPTION = WM_USER + 18;

/// The base of them all.
class MapErrorSubDialog : public IMapErrorHandlerDialog, protected VeskModelessDialogBase {
public:
    HWND GetWindow() const override { return Handle(); }
    /// Nothing happens when it has a window.
    void CreateIn(HWND parent);

protected:
    virtual DialogTemplate GetTemplate() const = 0;

private:
    // Both keys are the feedback dialog's.
    void OnOK() override {}
    void OnCancel() override {}
};

/// What the user has to do on the map: the numbers of a title and a text for each marker. 0 is none.
struct MapErrorSubDialogTexts {
    struct Block {
        UINT title;
        UINT text;
    };

    Block first;
    Block second{};
};

class MapErrorBaseSubDialog final : public MapErrorSubDialog {
public:
    explicit MapErrorBaseSubDialog(const MapErrorSubDialogTexts& texts) : m_texts(texts) {}

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;

    const MapErrorSubDialogTexts m_texts;
};

/// Asks for the number and the type of a route of public transport.
class MapErrorHandlerRouteSubDlg final : public MapErrorSubDialog {
public:
    struct RouteFields {
        std::wstring number;
        std::wstring transportType;
    };

    explicit MapErrorHandlerRouteSubDlg(City& city) : m_city(city) {}

    RouteFields GetRouteFields() const;
    /// A field that gets a text is locked, and the user goes on with the description.
    void SetRouteFields(const RouteFields& fields);
    /// Shows what the user has filled in before, and keeps what he does now.
    void KeepFields(const std::shared_ptr<Draft>& draft);
    bool IsComplete() const;

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    City& m_city;
    DraftField m_number;
    DraftField m_type;
};

/// Asks for a better way than the one that was found. A tip tells the points between which it leads.
class MapErrorHandlerNotOptimalRouteSubDlg final : public MapErrorSubDialog {
public:
    MapErrorHandlerNotOptimalRouteSubDlg(std::wstring points, bool isCarRoute)
        : m_points(std::move(points)), m_isCarRoute(isCarRoute) {}

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;

    const std::wstring m_points;
    const bool m_isCarRoute;
    CriteriaCtrl m_pointsControl;
};

} // namespace Feedback
