#pragma once

#include "platform/windows/WindowObject.h"

class BaseViewThreadContext;

/// The base of the program's top-level frames: what the application's message loop calls, and what OpenFrames is told.
///
/// A derived frame passes every message that it does not consume on to OnMessage, and these always:
///   WM_ACTIVATE   makes it the active frame, or brings the start-up dialog forward instead
///   WM_CLOSE      tells that the frame is closing, and destroys the window
///   WM_DESTROY    last, after its own work: takes it off the list
class CommonFrame : public WindowObject {
public:
    ~CommonFrame() override;

    /// From the beginning of WM_CLOSE or WM_DESTROY on.
    bool IsClosing() const { return m_closing; }

    /// The city that the frame shows, if it shows one.
    virtual BaseViewThreadContext* GetViewContext() const { return nullptr; }
    /// One that isn't about to close.
    bool ShowsOpenCity() const { return GetViewContext() && !m_closing; }

    /// Sees each posted message for the frame, its children and the windows it owns; true keeps it from being
    /// dispatched.
    virtual bool PreTranslateMessage(MSG&) { return false; }

    /// Runs each time the queue has run empty; true asks for another turn at once.
    virtual bool OnFrameIdle() { return false; }

protected:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    /// A derived frame begins its WM_DESTROY with this.
    void SetClosing() { m_closing = true; }

private:
    bool m_closing = false;
};
