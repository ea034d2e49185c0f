#pragma once

#include "feedback/FeedbackRepository.h"
#include "map/engine/geometry/GeoPoint.h"
#include "platform/windows/Windows.h"

#include <vector>

namespace Feedback {

class Draft;

/// What the editor shows of a kind of report. The numbers are those of texts.
struct MapErrorHandlerInfo {
    UINT captionId;
    UINT descriptionLabelId;
    bool descriptionRequired;
};

/// A kind's own part of the editor.
class IMapErrorHandlerDialog {
public:
    virtual ~IMapErrorHandlerDialog() = default;

    virtual HWND GetWindow() const = 0;
};

/// One kind of report on the map or on a route. For the UI thread. Once the view has closed, there are no markers.
class IMapErrorHandler {
public:
    virtual ~IMapErrorHandler() = default;

    /// With a window, which is made in the parent when there is none. May be null.
    virtual std::shared_ptr<IMapErrorHandlerDialog> GetDialog(HWND parent) = 0;
    virtual MapErrorType GetType() const = 0;
    virtual MapErrorHandlerInfo GetInfo() const = 0;
    /// What the user has written about the same thing and not sent yet. Reports on places share it, as one can be
    /// turned into another.
    virtual std::shared_ptr<Draft> OpenDraft() = 0;
    /// The kind's own fields show what the user has left there, and keep what he does now. GetDialog comes first.
    virtual void KeepFields(const std::shared_ptr<Draft>& /*draft*/) {}

    /// Shows the kind's markers: where the last marker stood, if that is in view. With `asLeft` they come back exactly
    /// where Deactivate has taken them away, or where SetMarkers has put them since.
    virtual void Activate(bool /*asLeft*/) {}
    /// Nothing happens when it is not active.
    virtual void Deactivate() {}

    virtual bool IsComplete() const { return true; }
    /// The report as an element of XML. The comment is plain text, as is all that the user has typed.
    virtual std::wstring MakeXml(const std::wstring& comment) = 0;
    /// The places of the kind's markers, also while they are not shown.
    virtual std::vector<jqMap::tagGeoPoint> GetMarkers() const { return {}; }
    virtual void SetMarkers(const std::vector<jqMap::tagGeoPoint>& /*places*/) {}
    /// What the visible markers cover, in the map's client coordinates; empty without any.
    virtual RECT GetMarkerRect() const { return {}; }
};

} // namespace Feedback
