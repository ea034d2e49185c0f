#pragma once

#include "platform/Types.h"
#include "platform/drawing/raster/Surface.h"

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace Platform {

class FrontBuffer;
struct IconPicture;

/// The desktop's cursor of that name, or else the picture.
struct CursorLook {
    const char* name = "default";
    std::shared_ptr<const IconPicture> picture;
    bool operator==(const CursorLook&) const = default;
};

/// A window's pixels stay within the limit of a surface.
constexpr LONG kLongestSide = 16384;

/// What the user may make of a window with a sizing frame.
struct SizeLimits {
    SIZE least{};
    SIZE largest{kLongestSide, kLongestSide};

    SIZE Apply(SIZE size) const {
        return {std::max(std::min(size.cx, largest.cx), least.cx), std::max(std::min(size.cy, largest.cy), least.cy)};
    }
    bool operator==(const SizeLimits&) const = default;
};

/// All that a display knows of a top-level window.
struct FrameState {
    DWORD style = 0;
    DWORD exStyle = 0;
    std::wstring title;
    HWND owner = nullptr;
    HWND beneath = nullptr; ///< What a dialog without an owner interrupts: it stays in front if that fills the screen.
    RECT rect{};
    double cornerRadius = 0;
    RECT restoredRect{}; ///< Where a maximised window returns to.
    SizeLimits sizeLimits;
    CursorLook cursor;
    std::shared_ptr<const IconPicture> icon;
    bool grabsPointer = false;
    std::shared_ptr<FrontBuffer> pixels;
};

/// What the user can change too is applied only when the program asks, so that nothing echoes back to the display.
struct FrameRequests {
    bool move = false;
    bool resize = false;
    bool changeShowState = false;
    bool activate = false; ///< With the request to show a window: it gets the keys at once.
    bool lower = false;    ///< Beneath other programs' windows.
};

struct TrayIconState {
    std::shared_ptr<const IconPicture> picture;
    std::wstring tip;
};

struct TrayIconId {
    HWND window = nullptr;
    UINT id = 0;
    auto operator<=>(const TrayIconId&) const = default;
};

/// The clipboard's content as other programs get it.
struct ClipboardOffer {
    struct Item {
        std::string mediaType;
        std::string bytes;
    };

    std::optional<std::string> text; ///< UTF-8, as are all texts that a display gives and takes.
    std::vector<Item> items;
};

/// In milliseconds: until a held key begins to repeat, and between its repeats.
struct KeyRepeat {
    int delay = 500;
    int interval = 33;
};

/// What a file dialog shows.
struct FileQuestion {
    struct Filter {
        std::string name;
        std::vector<std::string> patterns;
    };

    HWND owner = nullptr;
    std::string title;
    bool saving = false;
    std::string proposal; ///< A name, a full path, or empty.
    std::vector<Filter> filters;
};

struct Monitor {
    RECT area{};
    RECT workArea{}; ///< What the desktop's panels leave of it.
};

/// Shows top-level windows, and reports to them through queue/DisplayEvents.h. No call waits, so any may be made under
/// the scheduler's lock. All places and sizes are in units. This base class is the screen in memory, which has nothing
/// to be told.
class Display {
public:
    using TextReceiver = std::function<void(std::optional<std::string>)>;

    virtual ~Display() = default;

    virtual bool IsReal() const { return false; }

    /// There always is one; the main one comes first.
    std::vector<Monitor> Monitors() const;
    /// The screen spans them all.
    SIZE ScreenSize() const;
    /// For a real display, which measures them, and for tests.
    void SetMonitors(std::vector<Monitor> monitors);

    /// Some desktops leave the pointer to the user alone.
    bool LetsMovePointer() const { return m_letsMovePointer; }
    /// Likewise.
    void SetLetsMovePointer(bool lets) { m_letsMovePointer = lets; }

    /// A change is reported through ReportFineness.
    virtual Fineness GetFineness() const { return {}; }
    virtual KeyRepeat KeyboardRepeat() const { return {}; }
    /// Only the desktop knows how large a maximised window is, and reports that once it has shown it.
    virtual bool SizesMaximisedWindows() const { return false; }
    /// When the active window goes, a window manager gives the keys to another one, of any program.
    virtual bool ChoosesNextWindow() const { return false; }

    virtual void UpdateFrame(HWND, const FrameState&, FrameRequests) {}
    virtual void RefreshFrame(HWND, const RECT&) {}
    virtual void RemoveFrame(HWND) {}
    virtual void MovePointer(POINT) {}
    virtual void Beep() {}

    virtual void UpdateTrayIcon(TrayIconId, const TrayIconState&) {}
    virtual void RemoveTrayIcon(TrayIconId) {}

    virtual void OfferClipboard(ClipboardOffer) {}

    /// Whether the last offer still is what the clipboard holds.
    virtual bool OwnsClipboard() const { return true; }

    /// Whether no program offers anything, not even this one.
    virtual bool IsClipboardEmpty() const { return false; }

    /// The receiver is called once, on any thread; do not hold the scheduler's lock.
    virtual void RequestClipboardText(TextReceiver receiver) { receiver(std::nullopt); }

    /// Likewise; the receiver gets the chosen path, or nothing.
    virtual void AskForFile(const FileQuestion&, TextReceiver receiver) { receiver(std::nullopt); }

    /// See programs/DesktopTools.h.
    virtual void RequestLaunchId(std::function<void(const std::string&)> receiver) { receiver({}); }

    /// Called once, on any thread, when all that the user has done with the windows so far is reported.
    virtual void CallAfterInput(std::function<void()> then) { then(); }

    /// The milliseconds since the user last touched keyboard or mouse, in any program.
    virtual std::optional<DWORD> IdleTime() const;
    /// Or only what he does with some of the programs.
    virtual bool SeesAllInput() const { return true; }
    /// The same, but whoever watches a film or talks is there, if the desktop knows of that.
    virtual std::optional<DWORD> AbsenceTime() const { return IdleTime(); }
    /// For tests: the user's input to their windows is all that there is.
    void SetTellsIdleTime(bool tells) { m_tellsIdleTime = tells; }

private:
    mutable std::mutex m_mutex; ///< Guards the monitors.
    std::vector<Monitor> m_monitors{{{0, 0, 1920, 1080}, {0, 0, 1920, 1080}}};
    std::atomic<bool> m_letsMovePointer = true;
    std::atomic<bool> m_tellsIdleTime = false;
};

/// The first call connects, and waits for that.
Display& TheDisplay();

} // namespace Platform
