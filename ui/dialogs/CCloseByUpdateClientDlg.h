#pragma once

#include "ui/dialogs/VeskHTMLDialog.h"

/// Says that the program has to close for an update. IDOK closes it now, and comes by itself after fifteen seconds;
/// IDCANCEL goes on working.
class CCloseByUpdateClientDlg final : public VeskHTMLDialog {
public:
    CCloseByUpdateClientDlg();

private:
    bool OnInitDialog() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCountdownTick();

    int m_secondsLeft = 0;
};
