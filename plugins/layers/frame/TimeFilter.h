#pragma once

#include "plugins/layers/forms/TNoShadowHintWindow.h"
#include "plugins/layers/frame/TLayerSession.h"

namespace LumoLayer {

/// Has the map show only what is on now, or in an interval. The panel above the tree tells of it.
class TimeFilter : public WindowObject {
public:
    static constexpr int kPanelHeight = 18;

    /// The panel is hidden at first. The parent places it, and is told when it comes or goes.
    TimeFilter(TLayerSession& session, HWND parent, std::function<void()> onShown);
    ~TimeFilter() override;

    /// The menu of the button, whose place on the screen is given.
    void ShowMenu(const RECT& button);

    /// After the number of time spans may have changed.
    void UpdateTimePanel();

private:
    enum class Mode { None, Now, Interval };
    enum Command { muCurrTime = 1, muInterval, lbTimeReset };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    HWND MakeControl(const wchar_t* className, DWORD style, int id, const wchar_t* text) const;
    void Place() const;
    void OnCommand(int command);
    void SwitchNow();
    void AskInterval();
    void Reset();
    void ShowMode(Mode mode);

    TLayerSession& m_session;
    const std::function<void()> m_onShown;
    const HBRUSH m_background;
    const HFONT m_font;
    std::optional<TNoShadowHintWindow> m_hints;
    HWND m_caption = nullptr;
    HWND lbTime = nullptr;
    HWND m_reset = nullptr;
    /// The last state of the dialog's check box.
    bool FullDayChoice = false;
};

} // namespace LumoLayer
