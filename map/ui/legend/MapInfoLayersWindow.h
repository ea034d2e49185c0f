#pragma once

#include "platform/windows/WindowObject.h"

class BaseViewThreadContext;

/// The legend in a tool window over the map. Closing only hides it. Its end stores its place in the view's options, or
/// an empty one when it is hidden.
class MapInfoLayersWindow final : public WindowObject {
public:
    /// Makes the hidden window, under the map's tool panel. Throws when that fails.
    explicit MapInfoLayersWindow(BaseViewThreadContext& context);

    /// Hides an open window, which still counts as open, or brings it back.
    void SetSuspended(bool suspended);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void StorePlace() const;

    BaseViewThreadContext& m_context;
    HWND m_container = nullptr;
    bool m_shown = false;
    bool m_suspended = false;
};
