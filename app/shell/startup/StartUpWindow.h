#pragma once

#include "app/shell/startup/StartUpControls.h"
#include "app/shell/startup/StartUpFace.h"
#include "app/view/busy/ScopedBusyIndicator.h"

struct StartUpReport;

/// The start-up dialog on its own thread. It reads the city's file only while the UI thread waits for it: before it is
/// published, and in the messages that are sent to it.
class StartUpDlg::Window {
public:
    /// The city that is being opened.
    struct Opening {
        VeskData::vesk_data_file* file = nullptr;
        /// Called on the UI thread, perhaps when the city has closed.
        std::function<void(const SplashLink&)> follow;
    };

    /// Sent with the address of another Opening in wParam.
    static constexpr UINT kRestartMessage = WM_USER + 2;

    enum Control { kProgressBar = 1040, kCityChooser = 1063, kNextButton = 1064, kCityLabel = 1298 };

    Window(ExecutionParams& params, Opening opening);

    void DoModal();

private:
    enum class State {
        Loading,
        Switching, ///< Another city was picked, and the UI thread has not begun with it yet.
        Finished,
    };

    INT_PTR OnMessage(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
    void OnInitDialog(HWND dialog);
    void OnRestart(const Opening& opening);
    void BeginLoading();
    void BuildFace();
    void LayOutControls() const;

    bool OnProgress(const StartUpReport& report);
    void OnLoadingFinished();
    void OnTimer(UINT_PTR timer);
    /// Turns "Далее" into the way out while a plug-in keeps the UI thread.
    void OfferToLeaveOutPlugin(bool offer);
    void StartWithoutPlugin();
    void SetOperationLine(std::wstring text);
    void CloseIfFinished() const;

    void OnCommand(int id, int event);
    void OnCitySelected();
    void OpenChooser();
    void CloseChooser() const;

    void OnLButtonDown(POINT point);
    void OnLButtonUp(POINT point);
    bool OnSetCursor(HWND window, int hitCode) const;
    bool IsInCityArea(POINT point) const;
    void FollowLink(const SplashLink& link) const;

    void OnPaint() const;
    HBRUSH OnControlColour(HWND control, HDC dc);
    void AddParts(LPARAM parts) const;

    ExecutionParams& m_params;
    Opening m_opening;
    HWND m_dialog = nullptr;

    State m_state = State::Loading;
    /// Among the bases of the params.
    int m_city = 0;
    /// The user has touched the chooser: the dialog no longer closes by itself.
    bool m_takenOver = false;
    /// A click while loading waits for the next report.
    std::optional<SplashLink> m_heldClick;
    std::wstring m_operationLine;
    bool m_offersToLeaveOut = false;

    std::optional<ScopedBusyIndicator> m_busy;
    const jqMap::GdiObject m_lineFont;
    const jqMap::GdiObject m_buttonFont;
    std::unique_ptr<StartUpFace> m_face;
    std::optional<ComboBox> m_chooser;
    std::optional<Label> m_label;
    Progress m_progress;
};
