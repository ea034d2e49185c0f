#pragma once

#include "plugins/layers/document/TUIProxy.h"
#include "plugins/layers/forms/Form.h"

namespace LumoLayer {

/// The page with an object's description and its time span.
class THTMLEditFrame : public Form {
public:
    /// Fills its parent.
    explicit THTMLEditFrame(HWND parent);

    void Load(const TUIProxy& proxy);
    void Store(TUIProxy& proxy) const;

private:
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id, int event) override;

    void ShowSpan(const TTimeSpan& span);
    void lbSetTimeClick();

    TTimeSpan m_span;
    // The spans around and below the object's, if there are any.
    TTimeSpan m_parentSpan;
    TTimeSpan m_childSpan;
    /// As the user left it in the dialog of times.
    bool FullDayChoice = false;
};

} // namespace LumoLayer
