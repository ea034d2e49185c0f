#include "update/centre/VeskUpdateDownloadDlg.h"

#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "platform/windows/ProgressBar.h"
#include "update/centre/VeskUpdateMainView.h"
#include "update/client/VeskUpdateContext.h"
#include "update/installer/VeskUpdateInstaller.h"

namespace {

constexpr int kRetryButton = 1080;
constexpr int kStopButton = 1141;
constexpr int kProgress = 1238;
constexpr int kStatus = 1239;
constexpr int kError = 1241;
constexpr int kPackage = 1256;
constexpr int kListPlace = 1257;
constexpr int kInstallManually = 1288;
constexpr int kOr = 1289;
constexpr int kCancelPackage = 1290;
constexpr int kContinue = 1291;
constexpr int kWithoutPackage = 1292;

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    return {.style = WS_CHILD | DS_CONTROL,
            .width = 329,
            .height = 122,
            .items = {Hidden(Label(kListPlace, {}, {7, 7, 315, 61})), Hidden(Label(kPackage, {}, {7, 77, 195, 8})),
                      Hidden(Label(kStatus, {}, {7, 89, 195, 8})), Hidden(Label(kError, {}, {8, 89, 68, 8})),
                      Hidden(Label(kInstallManually, L"Установите вручную", {76, 89, 74, 12})),
                      Hidden(Label(kOr, L"или", {151, 89, 13, 8})),
                      Hidden(Label(kCancelPackage, L"отмените установку пакета.", {166, 89, 99, 8})),
                      Hidden(Label(kContinue, L"Продолжить дальше", {78, 89, 71, 8})),
                      Hidden(Label(kWithoutPackage, L"без установки пакета.", {151, 89, 78, 8})),
                      Make(PROGRESS_CLASS, kProgress, {}, {7, 105, 140, 6}, 0),
                      Button(kStopButton, L"Прекратить", {152, 102, 50, 14}),
                      Hidden(Button(kRetryButton, L"Повторить попытку", {206, 102, 83, 14}))},
            .exStyle = 0};
}

} // namespace

VeskUpdateDownloadDlg::VeskUpdateDownloadDlg(VeskUpdateMainView& view, VeskUpdateContext& context)
    : m_view(view), m_context(context) {
    if (!Create(MakeTemplate(), view.Handle(), &context.GetMessageLoopImitation()))
        throw std::runtime_error("can't create the page of downloads");
}

VeskUpdateDownloadDlg::~VeskUpdateDownloadDlg() = default;

bool VeskUpdateDownloadDlg::OnInitDialog() {
    m_initialRect = WindowRectOf(Handle());
    return true;
}

bool VeskUpdateDownloadDlg::CanStop() const {
    return !m_context.GetInstaller().IsRunning();
}

void VeskUpdateDownloadDlg::PlaceListAndRefresh() {}

void VeskUpdateDownloadDlg::OnCancel() {
    if (CanStop())
        m_view.ShowMainPage();
}

INT_PTR VeskUpdateDownloadDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND && LOWORD(wParam) == kStopButton) {
        OnCancel();
        return TRUE;
    }
    return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
}
