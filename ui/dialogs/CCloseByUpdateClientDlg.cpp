#include "ui/dialogs/CCloseByUpdateClientDlg.h"

#include "core/text/Counts.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "platform/windows/Input.h"
#include "strings/HelpText.h"
#include "strings/UpdateText.h"
#include "ui/dialogs/SmallDialogPages.h"
#include "ui/html/view/ElementHTMLite.h"

namespace {

constexpr wchar_t kCountdown[] = L"updatable_span";

constexpr UINT_PTR kTimer = 1001;
constexpr UINT kSecond = 1000;
constexpr int kSecondsToDecide = 15;

} // namespace

CCloseByUpdateClientDlg::CCloseByUpdateClientDlg(std::function<bool()> isUserAway)
    : m_isUserAway(std::move(isUserAway)) {
    Init(MakeCloseForUpdateElement(kCountdown), HelpText::kCloseNow, HelpText::kGoOnWorking);
}

bool CCloseByUpdateClientDlg::OnInitDialog() {
    // There is no close box: the user is to choose.
    SetWindowLongPtrW(Handle(), GWL_STYLE, GetWindowLongPtrW(Handle(), GWL_STYLE) & ~WS_SYSMENU);
    const bool focusesFirst = VeskHTMLDialog::OnInitDialog();
    SetWindowTextW(Handle(), LoadStringResource(UpdateText::kTitle).c_str());
    // A key that was meant for another window must not end the program.
    SetFocus(GetDlgItem(Handle(), kCancelButton));

    m_secondsLeft = kSecondsToDecide + 1;
    SetTimer(Handle(), kTimer, kSecond, nullptr);
    OnCountdownTick();
    return focusesFirst;
}

INT_PTR CCloseByUpdateClientDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_TIMER)
        return VeskHTMLDialog::OnMessage(message, wParam, lParam);
    OnCountdownTick();
    return TRUE;
}

void CCloseByUpdateClientDlg::OnCountdownTick() {
    if (!m_isUserAway()) {
        m_secondsLeft = kSecondsToDecide + 1;
        GetElement()->ModifyHTML(kCountdown, HtmlPlace::Content, L"&nbsp;");
    } else if (--m_secondsLeft > 0) {
        GetElement()->ModifyHTML(
            kCountdown, HtmlPlace::Content,
            FillStringResource(HelpText::kCountdown, {{L"{SECONDS}", SecondCountText(m_secondsLeft, /*html*/ false)}}));
    } else {
        KillTimer(Handle(), kTimer);
        EndDialog(kNobodyThere);
    }
}
