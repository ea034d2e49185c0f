#pragma once

#include "platform/windows/WindowObject.h"

/// A hidden window that asks a running browser to open an address, by dynamic data exchange. For one conversation, on
/// the thread that made it.
class CDDEMsgWindow final : public WindowObject {
public:
    CDDEMsgWindow() { Create(); }

    /// Has the browser that offers the service open the address in the window it used last, and brings that to the
    /// front. False when no browser answers within a second, or when it refuses or stays silent for another five;
    /// meanwhile the thread's messages are dispatched.
    bool OpenUrlByDde(const std::wstring& service, const std::wstring& address);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnDdeData(HWND sender, LPARAM lParam);

    bool Request(const std::wstring& item);
    void AwaitAnswer();

    bool m_acknowledged = false;
    bool m_dataReceived = false;
    HWND m_server = nullptr; ///< The sender of the last acknowledgement.
};
