#pragma once

#include "platform/drawing/Icons.h"
#include "platform/windows/WindowObject.h"

namespace Platform {

/// The note of a tray icon, in the corner of the work area beside the desktop's panel. It takes no focus.
class Balloon final : public WindowObject {
public:
    struct Content {
        HICON icon = nullptr;
        std::wstring title;
        std::wstring text;
        UINT timeout = 0;
    };

    /// When its window goes, `onEnd` gets one of the NIN_BALLOON events, once.
    Balloon(Content content, std::function<void(UINT event)> onEnd);
    ~Balloon() override;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint();
    void End(UINT event);

    Content m_content;
    std::function<void(UINT event)> m_onEnd;
    RECT m_titleRect;
    RECT m_textRect;
};

} // namespace Platform
