#pragma once

#include "platform/windows/queue/DisplayEvents.h"

#include <gtk/gtk.h>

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
    void ReportButton(const GdkEvent* event);
    void ReportWheel(const GdkEvent* event);
    void ReportKey(GdkEvent* event);

    HWND m_window;
    GtkIMContext* m_inputMethod;
    std::string m_typed;
};

} // namespace Platform
