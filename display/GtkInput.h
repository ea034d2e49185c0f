#pragma once

#include "display/Finger.h"

namespace Platform {

/// Reports the mouse and key events of one top-level window. For the display thread.
class GtkInput {
public:
    explicit GtkInput(HWND window);
    ~GtkInput();
    GtkInput(const GtkInput&) = delete;
    GtkInput& operator=(const GtkInput&) = delete;

    /// False when it is not an input event.
    bool Report(GdkEvent* event);

    /// A key has gone to another program: an Alt that is held was not pressed alone.
    void ReportForeignKey() const;

private:
    InputEvent Describe(const GdkEvent* event, UINT message) const;
    void ReportMove(const GdkEvent* event) const;
    void ReportButton(const GdkEvent* event);
    void ReportScroll(GdkEvent* event);
    void ReportNotches(const GdkEvent* event, int notches) const;
    void ReportSwipe(const GdkEvent* event, double notches);
    void ReportKey(GdkEvent* event);

    HWND m_window;
    GtkIMContext* m_inputMethod;
    std::string m_typed;
    unsigned m_layoutSwitches = 0; ///< At the last key.
    Finger m_finger;
    double m_turned = 0; ///< By a fine wheel, towards the next notch.
    double m_swiped = 0; ///< On a touchpad, towards the next pixel.
    /// The last event of a swipe.
    double m_lastSwipe = 0;
    guint32 m_swipeTime = 0;
};

} // namespace Platform
