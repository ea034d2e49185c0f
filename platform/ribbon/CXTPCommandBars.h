#pragma once

#include "platform/ribbon/CXTPImageManager.h"
#include "platform/ribbon/CXTPToolTipContext.h"

#include <exception>
#include <vector>

class CXTPCommandBar;
class CXTPRibbonBar;
enum class CheckState;

namespace Platform {
class BarTracker;
}

struct CommandState {
    bool enabled = true;
    CheckState check{};
    bool visible = true;
};

/// What the bars of one top-level window share. They watch the thread's input themselves, in any message loop; the
/// program only calls OnIdleUpdate. Bars and command bars may end in any order.
class CXTPCommandBars {
public:
    /// The site is the top-level window that owns the popups and gets the commands. The paint manager must outlive
    /// this.
    CXTPCommandBars(HWND site, const CXTPPaintManager& paintManager);
    virtual ~CXTPCommandBars();
    CXTPCommandBars(const CXTPCommandBars&) = delete;
    CXTPCommandBars& operator=(const CXTPCommandBars&) = delete;

    HWND GetSite() const { return m_site; }
    const CXTPPaintManager& GetPaintManager() const { return m_paintManager; }
    CXTPImageManager& GetImageManager() { return m_imageManager; }

    CXTPToolTipContext& GetToolTipContext() { return *m_toolTipContext; }

    /// Puts one of a derived class in its place.
    void SetToolTipContext(std::unique_ptr<CXTPToolTipContext> context);

    /// Null when there is none.
    CXTPRibbonBar* GetRibbonBar() const;

    /// Whether popups unfold, which takes 100 ms. Off at first.
    bool IsAnimationEnabled() const { return m_animationEnabled; }
    void SetAnimationEnabled(bool enabled) { m_animationEnabled = enabled; }

    /// Call it when the thread's queue has become empty. Only what has changed is repainted.
    void OnIdleUpdate();

    /// Closes all popups and ends the use of the keyboard on any bar. The focus goes back to where it came from.
    void ClosePopups();

    /// A bar has the keyboard.
    bool IsTracking() const;

    /// A click in such a window, or in its children, closes no popup: it is the list of a hosted field, say.
    void AddTrustedWindow(HWND window);
    void RemoveTrustedWindow(HWND window);

    /// The state of the controls with this id; none leaves them as they are.
    virtual std::optional<CommandState> GetCommandState(UINT id);

    /// A control has thrown while it was executed, updated or given a key. The bars go on; an override may log it.
    virtual void OnCommandFailed(std::exception_ptr error) noexcept;

    /// For the toolkit itself.
    Platform::BarTracker& GetTracker() { return *m_tracker; }
    const std::vector<CXTPCommandBar*>& GetBars() const { return m_bars; }

private:
    friend class CXTPCommandBar;

    HWND m_site;
    const CXTPPaintManager& m_paintManager;
    CXTPImageManager m_imageManager;
    std::vector<CXTPCommandBar*> m_bars;
    std::unique_ptr<Platform::BarTracker> m_tracker;
    std::unique_ptr<CXTPToolTipContext> m_toolTipContext;
    bool m_animationEnabled = false;
};
