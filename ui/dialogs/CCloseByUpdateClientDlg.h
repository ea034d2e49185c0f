#pragma once

#include "ui/dialogs/VeskHTMLDialog.h"

/// Says that updates need the program to start anew. IDOK lets it, IDCANCEL goes on working, and kNobodyThere comes
/// after fifteen seconds without a user.
class CCloseByUpdateClientDlg final : public VeskHTMLDialog {
public:
    static constexpr INT_PTR kNobodyThere = 175;

    explicit CCloseByUpdateClientDlg(std::function<bool()> isUserAway);

private:
    bool OnInitDialog() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCountdownTick();

    const std::function<bool()> m_isUserAway;
    int m_secondsLeft = 0;
};
