#pragma once

#include "app/shell/ShutDownDlg.h"
#include "app/shell/shutdown/ShutDownFace.h"
#include "app/shell/splash/SplashLink.h"
#include "data/tables/adverts/picture_tables.h"
#include "platform/windows/Messages.h"

#include <functional>
#include <optional>

namespace VeskData {
class vesk_data_file;
}

/// The shut-down dialog on its own thread. It stays until the work is done and either its bar is full or the user has
/// asked it to close.
class ShutDownDlg::Window {
public:
    static constexpr UINT kShutDownDoneMessage = WM_USER + 1;

    using Follow = std::function<void(const SplashLink&)>;

    /// The file must have farewell pictures. A click on one is followed on the UI thread.
    Window(DialogThread& thread, VeskData::vesk_data_file& file, Follow follow);

    /// One that doesn't take the keys is never active, and shows only while another main window is.
    void DoModal(bool takesKeys);

private:
    /// Takes the picture whose turn it is; null when it cannot be read.
    std::shared_ptr<fipWinImage> ChoosePicture(const std::wstring& city, const VeskData::tbl_back_splash& pictures);

    INT_PTR OnMessage(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
    void OnInitDialog(HWND dialog);
    bool CoversDialogInUse() const;
    void Show(bool visible) const;
    void MakeWay() const;
    void OnProgress();
    void OnShutDownDone();
    void OnClose();
    bool OnSetCursor(HWND window, int hitCode) const;
    void OnPictureClick(POINT point);
    bool IsOverLink(POINT point) const;

    DialogThread& m_thread;
    Follow m_follow;
    HWND m_dialog = nullptr;
    std::optional<ShutDownFace> m_face;
    SplashLink m_link;
    bool m_takesKeys = true;
    int m_elapsed = 0;
    bool m_closeRequested = false;
    bool m_done = false;
};
