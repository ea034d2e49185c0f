#pragma once

#include "display/GtkInput.h"
#include "platform/drawing/raster/Region.h"
#include "platform/drawing/raster/Surface.h"
#include "platform/windows/display/Display.h"

namespace Platform {

/// The desktop's window for one top-level window of ours. For the display thread.
class GtkFrame {
public:
    GtkFrame(HWND window, const FrameState& state);
    ~GtkFrame();
    GtkFrame(const GtkFrame&) = delete;
    GtkFrame& operator=(const GtkFrame&) = delete;

    void Update(const FrameState& state, FrameRequests requests, const GtkFrame* owner);
    void Refresh(const RECT& area);
    /// A unit has another length, or other pixels.
    void FollowScale();
    GtkWindow* Window() const { return GTK_WINDOW(m_widget); }
    /// Without a frame and the desktop's panels, or it belongs to such a window. Some desktops then hide all windows
    /// that don't belong to that.
    bool FillsScreen() const;

private:
    bool IsUnmanaged() const;
    /// It has no keys until the user clicks it. The window manager wouldn't give it any then: it takes them.
    bool AwaitsClick() const;
    /// The desktop shows what lies behind its clear pixels.
    bool IsBlended() const;

    void Realize();
    void ApplyDecoration(const GtkFrame* owner);
    void ApplySizeLimits();
    void ApplyPlacement(FrameRequests requests);
    void ApplyShowState();
    void ApplyShape();
    void ApplyCursor();
    void ClaimFocus();
    void ClaimInput();

    bool OnEvent(GdkEvent* event);
    void OnFocusChange(bool focused);
    bool CheckLentFocus();
    void ReportFocus(bool focused);
    void AskForFocus();
    static void AwaitChoice();
    void ReportPlace(const GdkRectangle& place);
    void OnShowState(const GdkEventWindowState& event);
    void Report();
    void Draw(cairo_t* cairo);
    void CopyPixels(const Surface& pixels, const RECT& part);
    void QueueDrawing(const RECT& area);
    void OnPictureArrived();
    void GoOnDrawing();

    HWND m_window;
    FrameState m_state;
    GtkWidget* m_widget;
    GtkInput m_input;
    bool m_lost = false;           ///< another program has destroyed the desktop's window
    std::optional<Region> m_shape; ///< As the display has it, in its pixels.
    bool m_mapped = false;
    bool m_isTakenAway = false; ///< By the window manager, and not hidden by the program.
    bool m_wantsFocus = false;
    bool m_goesBehind = false;
    bool m_isAbove = false;
    bool m_hasGrab = false;
    std::optional<GdkRectangle> m_place; ///< Like the state, kept from the program until the window is on the screen.
    std::optional<DWORD> m_showState;
    /// The server hasn't got the last picture yet: over a slow line it would otherwise fall ever further behind.
    bool m_isPictureOnItsWay = false;
    bool m_isLineSlow = false; ///< Only then a picture has to wait for the one before.
    gint64 m_pictureTime = 0;
    guint m_drawingPause = 0;
    RECT m_toRefresh{};         ///< What has changed since.
    std::vector<Pixel> m_copy;  ///< What is being painted; it stays, or each frame would take such a block anew.
    guint m_lentFocusTimer = 0; ///< Runs while another program has grabbed the keyboard from this window.
};

} // namespace Platform
