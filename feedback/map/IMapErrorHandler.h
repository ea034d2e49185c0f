#pragma once

#include "feedback/FeedbackRepository.h"
#include "platform/windows/Windows.h"

namespace Feedback {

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
    /// Reports of one name share what the user has written and not sent yet: all those on places, as one can be turned
    /// into another.
    virtual std::wstring GetDraftName() const { return L"place"; }

    /// Shows the kind's markers: where the last marker stood, if that is in view. With `asLeft` they come back exactly
    /// where Deactivate has taken them away.
    virtual void Activate(bool /*asLeft*/) {}
    /// Nothing happens when it is not active.
    virtual void Deactivate() {}

    virtual bool IsComplete() const { return true; }
    /// The report as an element of XML. The comment is plain text, as is all that the user has typed.
    virtual std::wstring MakeXml(const std::wstring& comment) = 0;
    /// The report has arrived.
    virtual void OnSent() {}
    /// What the visible markers cover, in the map's client coordinates; empty without any.
    virtual RECT GetMarkerRect() const { return {}; }
};

} // namespace Feedback
