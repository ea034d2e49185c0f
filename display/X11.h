#pragma once

// What needs the X11 headers, whose macros and type names clash with ours. For the display thread.

#include <cstdint>
#include <optional>
#include <string>

using GdkDevice = struct _GdkDevice;
using GdkWindow = struct _GdkWindow;
using cairo_region_t = struct _cairo_region;

namespace Platform {

/// Calls the function when the server has gone. It must not return, for GTK and Xlib would then end the process.
void WatchConnection(void (*onLost)());

/// From now on X errors are only logged, each kind once. GDK would end the program at the first one that it doesn't
/// expect, though what others own, as the tray, may vanish at any time.
void SurviveErrors();

/// What the desktop knows the program's launch by.
void SetLaunchId(const std::string& id);

/// False without a window manager.
bool CanMaximiseWindows();

/// Also true for one that maximises no windows.
bool HasWindowManager();

/// i3 gives a dialog the keys by itself. If the dialog asks for them, the window that it belongs to leaves the
/// fullscreen.
bool RunsOnI3();

/// Whether the pointer that the user sees follows MovePointer.
bool CanMovePointer();
/// To GTK's coordinates.
void MovePointer(int x, int y);

/// Sets WM_NAME, by which scripts and plain window managers know a window. In the "C" locale GTK leaves it out for a
/// title that is not Latin.
void SetPlainTitle(GdkWindow* window, const std::string& utf8);

/// Says again that a window's place is that of its content, without the frame: GDK takes that back at each change of
/// scale.
void KeepPlacingContent(GdkWindow* window);

/// Leaves only this part of the window, or for null all. It counts in pixels; GTK could only cut at its coordinates.
void SetShape(GdkWindow* window, const cairo_region_t* pixels);

/// For a window that no window manager looks after, before it is shown. GTK and a compositor would each wait for word
/// of the other about every picture. When the compositor meets the window only while the first is being drawn, that may
/// never come, and the window stays unseen.
void StopFrameSync(GdkWindow* window);

std::uint32_t ServerTime(GdkWindow* window);

/// Whether the window manager gives the window the keys when it shows it. Before it does.
void SetFocusOnMap(GdkWindow* window, bool takesFocus);

/// Or some window managers tell a window that wants no focus to take it, and then nobody has the keys.
void RefuseFocus(GdkWindow* window);

/// At the user's click, for a window that says that it wants no focus.
void TakeFocus(GdkWindow* window, std::uint32_t time);

/// Some window managers call the user to each window that they have shown without giving it the keys.
void CallOffAttention(GdkWindow* window);

/// Also while another program has grabbed the keyboard, which GTK reports as a loss of the focus.
bool HasInputFocus(GdkWindow* window);
/// Whether a window of this program has it.
bool HasInputFocus();

/// Whether any program offers something on the clipboard. Only the server is asked.
bool HasClipboardOwner();

/// Whether a Wayland desktop's X server has made it, for whatever the user points and scrolls with.
bool IsOfWayland(GdkDevice* device);

/// GTK also takes some virtual machines' mice for one. Asks the server.
bool IsTouchScreen(GdkDevice* device);

/// Whether there is such a device.
bool IsOnWayland();

/// Has LastTurn follow them.
void WatchTurns();

/// By how many notches the last event that scrolls has done so, down or less than 0. GTK doesn't know it for the first
/// one after the pointer has come into a window.
double LastTurn();

/// How often the keyboard's layout has been switched since the first call, by whatever key or program.
unsigned CountLayoutSwitches();

/// Calls the function whenever the desktop's panels leave windows another part of the screen, or may do so.
void WatchWorkArea(void (*onChange)());

/// In milliseconds. Leaves them as they are when the server does not tell.
void ReadKeyRepeat(int& delay, int& interval);

/// The milliseconds since the last input that the server has seen. It has a connection of its own, so any thread may
/// ask.
std::optional<std::uint32_t> ReadIdleTime();

} // namespace Platform
