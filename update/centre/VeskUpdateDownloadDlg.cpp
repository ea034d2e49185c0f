#include "update/centre/VeskUpdateDownloadDlg.h"

#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Conversion.h"
#include "core/text/Counts.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "platform/sync/Clock.h"
#include "platform/system/Errors.h"
#include "platform/windows/Messages.h"
#include "platform/windows/ProgressBar.h"
#include "platform/windows/controls/Look.h"
#include "strings/UpdateCentreText.h"
#include "ui/frame/VeskPaintManager.h"
#include "update/centre/VeskUpdateMainView.h"
#include "update/centre/download/DownloadPackagesList.h"
#include "update/client/UpdateRun.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/installer/VeskUpdateInstaller.h"
#include "update/packages/PackageLists.h"

using UpdateServerLib::V3::PackageInfo;
using UpdateServerLib::V3::PackageParsedName;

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

constexpr UINT kManualInstallDone = WM_USER + 2;
constexpr UINT_PTR kFlushTimer = 1;

// In milliseconds
constexpr UINT kFlushDelay = 500;
constexpr DWORD kShortestShow = 250;

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    return {.style = WS_CHILD | DS_CONTROL,
            .width = 329,
            .height = 122,
            .items = {Hidden(Label(kListPlace, {}, {7, 7, 315, 61})),
                      Hidden(Label(kPackage, {}, {7, 77, 315, 8}, SS_ENDELLIPSIS | SS_NOPREFIX)),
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
    ConnectSignals();
}

VeskUpdateDownloadDlg::~VeskUpdateDownloadDlg() = default;

bool VeskUpdateDownloadDlg::OnInitDialog() {
    m_initialRect = WindowRectOf(Handle());
    SendDlgItemMessageW(Handle(), kPackage, WM_SETFONT, reinterpret_cast<WPARAM>(GetVeskPaintManager().GetBoldFont()),
                        TRUE);
    m_manualLink.SubclassCommandLink(GetDlgItem(Handle(), kInstallManually), [this] { InstallManually(); });
    m_cancelLink.SubclassCommandLink(GetDlgItem(Handle(), kCancelPackage), [this] {
        if (!GoOnWithoutPackage())
            m_context.GetInstaller().FinishManualInstall();
    });
    m_continueLink.SubclassCommandLink(GetDlgItem(Handle(), kContinue), [this] {
        if (!GoOnWithoutPackage())
            PostMessageW(Handle(), WM_CLOSE, 0, 0);
    });
    m_list = std::make_unique<DownloadPackagesList>(m_context, GetDlgItem(Handle(), kListPlace));

    EnableStop(CanStop());
    m_view.EnableClose(CanStop());
    return true;
}

void VeskUpdateDownloadDlg::PlaceListAndRefresh() {
    MoveWindowTo(m_list->Handle(), RectInParent(GetDlgItem(Handle(), kListPlace)));
    if (!ShowState(false))
        ShowState(true);
    ShowWaiting();
}

INT_PTR VeskUpdateDownloadDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case kManualInstallDone: OnManualInstallDone(wParam != 0); return TRUE;
    case WM_DESTROY: m_connections.clear(); break;

    case WM_TIMER:
        KillTimer(Handle(), kFlushTimer);
        m_isFlushPending = false;
        FlushStatusText();
        return TRUE;

    case WM_COMMAND:
        if (LOWORD(wParam) != kStopButton && LOWORD(wParam) != kRetryButton)
            break;
        LOWORD(wParam) == kStopButton ? OnCancel() : Retry();
        return TRUE;
    }
    return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
}

bool VeskUpdateDownloadDlg::CanStop() const {
    return !m_context.GetInstaller().IsRunning() && !(m_manualInstall && m_manualInstall->IsWorking());
}

void VeskUpdateDownloadDlg::OnCancel() {
    if (CanStop())
        m_view.ShowMainPage();
}

// What the downloader and the installer tell

void VeskUpdateDownloadDlg::ConnectSignals() {
    const auto goesOn = [this](const auto&...) { RefreshStates(false); };
    const auto hasFailed = [this](const auto&...) { RefreshStates(true); };

    auto& downloader = m_context.GetEngine().GetPackageDownloader()->GetSignaller();
    m_connections.push_back(downloader.ConnectPackageDownloadStarted(goesOn));
    m_connections.push_back(downloader.ConnectDownloadProgress(
        [this](const auto& file, std::uint32_t bytes) { OnDownloadProgress(*file, bytes); }));
    m_connections.push_back(downloader.ConnectPackageFileReceived(goesOn));
    m_connections.push_back(downloader.ConnectPackageDownloaded(goesOn));
    // A run goes on with the others, and asks afterwards.
    const auto goesOnWithout = [this](const auto&...) { RefreshStates(!m_context.IsBusy()); };
    m_connections.push_back(downloader.ConnectPackageBrokenOff(goesOnWithout));
    m_connections.push_back(downloader.ConnectPackageDownloadFailed(goesOnWithout));
    m_connections.push_back(downloader.ConnectPackageLacksRoom(goesOnWithout));
    m_connections.push_back(downloader.ConnectDownloadStopped(hasFailed));

    auto& installer = m_context.GetInstaller().GetSignaller();
    m_connections.push_back(installer.ConnectPackageInstallStarted([this](auto&) { OnInstallationStarted(); }));
    m_connections.push_back(installer.ConnectPackageInstalled(goesOn));
    m_connections.push_back(installer.ConnectPackageInstallFailed(hasFailed));
    m_connections.push_back(installer.ConnectInstallError(hasFailed));
    m_connections.push_back(m_context.GetRun().ConnectStateChanged([this](auto state) {
        ShowWaiting();
        if (state == UpdateRun::State::Asking)
            RefreshStates(true);
    }));
}

void VeskUpdateDownloadDlg::ShowWaiting() {
    if (m_context.GetRun().GetState() == UpdateRun::State::Waiting)
        SetStatusText(LoadStringResource(UpdateCentreText::kWaitingForOther));
}

void VeskUpdateDownloadDlg::OnDownloadProgress(const PackageInfo& file, std::uint32_t bytes) {
    SetStatusText(FillStringResource(UpdateCentreText::kDownloading, {{L"{DOWNLOADED}", FileSizeText(bytes)},
                                                                      {L"{TOTAL}", FileSizeText(file.dataSize)}}));
    if (const auto row = m_list->ShowProgress(file))
        ShowPackageProgress(row->package, bytes);
    SendDlgItemMessageW(Handle(), kProgress, PBM_SETRANGE32, 0, file.dataSize);
    SendDlgItemMessageW(Handle(), kProgress, PBM_SETPOS, bytes, 0);
}

/// Nobody can stop it.
void VeskUpdateDownloadDlg::OnInstallationStarted() {
    RefreshStates(false);
    ShowItem(kRetryButton, false);
    EnableStop(false);
    m_view.EnableClose(false);
}

void VeskUpdateDownloadDlg::RefreshStates(bool showError) {
    // A manual installation tells of its start too, and its text stays.
    if (!showError && m_mode != Mode::ManualInstall)
        SetStatusText({});
    ShowState(showError);
}

bool VeskUpdateDownloadDlg::ShowState(bool showError) {
    const auto row = m_list->Refresh(showError);
    if (!row)
        return false;
    if (PackageStatesTracker::IsError(row->state))
        ShowPackageError(*row);
    else
        ShowPackageProgress(row->package, row->done);
    return true;
}

// The lines below the list

void VeskUpdateDownloadDlg::ShowPackageProgress(const PackageInfo& package, std::optional<std::uint32_t> bytes) {
    m_package = package.fullName;
    const std::wstring label = package.title + L" (" + GetIssueText(package) + L')';
    SetDlgItemTextW(Handle(), kPackage, label.c_str());
    ShowItem(kPackage, true);
    SendDlgItemMessageW(Handle(), kProgress, PBM_SETRANGE32, 0, package.dataSize);
    if (bytes)
        SendDlgItemMessageW(Handle(), kProgress, PBM_SETPOS, *bytes, 0);
}

void VeskUpdateDownloadDlg::ShowPackageError(const PackageStatesTracker::PackageCurrentState& row) {
    // After a failed connection the run goes on by itself, unless it asks.
    const bool needsUser =
        row.state != PackageStatesTracker::DownloadFailed || m_context.GetRun().GetState() == UpdateRun::State::Asking;
    ShowPackageProgress(row.package, needsUser ? std::optional(0U) : std::nullopt);
    if (!needsUser) {
        SetStatusText(m_context.GetEngine().IsDiskFull() ? Platform::ErrorText(ERROR_DISK_FULL)
                                                         : LoadStringResource(UpdateCentreText::kReconnecting));
    } else {
        const bool isProcessing = PackageStatesTracker::IsDownloadPhase(row.state);
        SetStatusText(isProcessing ? LoadStringResource(UpdateCentreText::kPackageFailed) : L"");
        SetMode(isProcessing ? Mode::ProcessingError : Mode::InstallError);
        ShowItem(kRetryButton, true);
        EnableStop(false);
    }
    m_view.EnableClose(true);
}

/// Events come in bursts: the line shows the first text of one at once, and the newest a little later.
void VeskUpdateDownloadDlg::SetStatusText(const std::wstring& text) {
    m_statusText = text;
    if (m_isFlushPending)
        return;
    FlushStatusText();
    m_isFlushPending = SetTimer(Handle(), kFlushTimer, kFlushDelay, nullptr) != 0;
}

void VeskUpdateDownloadDlg::FlushStatusText() {
    const DWORD now = GetTickCount();
    if (now - m_lastStatusUpdate <= kShortestShow)
        return;
    SetDlgItemTextW(Handle(), kStatus, m_statusText.c_str());
    if (m_mode == Mode::Normal)
        ShowItem(kStatus, true);
    m_lastStatusUpdate = now;
}

void VeskUpdateDownloadDlg::SetMode(Mode mode) {
    m_mode = mode;
    for (const int id : {kError, kInstallManually, kOr, kCancelPackage, kContinue, kWithoutPackage})
        ShowItem(id, false);
    ShowItem(kStatus, mode == Mode::Normal || mode == Mode::ManualInstall);

    switch (mode) {
    case Mode::Normal: m_view.EnableClose(true); break;
    case Mode::InstallError:
        SetDlgItemTextW(Handle(), kError, LoadStringResource(UpdateCentreText::kInstallFailed).c_str());
        ShowLine({kError, kInstallManually, kOr, kCancelPackage});
        break;
    case Mode::ProcessingError:
        SetDlgItemTextW(Handle(), kError, LoadStringResource(UpdateCentreText::kProcessingFailed).c_str());
        ShowLine({kError, kContinue, kWithoutPackage});
        break;
    case Mode::ManualInstall:
        ShowItem(kRetryButton, false);
        m_view.EnableClose(false);
        SetStatusText(LoadStringResource(UpdateCentreText::kInstalling));
        break;
    }
}

/// As one sentence, in place of the status.
void VeskUpdateDownloadDlg::ShowLine(std::initializer_list<int> controls) const {
    const int gap = Platform::MeasureText(L" ", DT_SINGLELINE).cx;
    RECT place = RectInParent(GetDlgItem(Handle(), kStatus));
    for (const int id : controls) {
        place.right = place.left + Platform::MeasureText(GetDlgItemTextW(Handle(), id), DT_SINGLELINE).cx;
        MoveWindowTo(GetDlgItem(Handle(), id), place);
        ShowItem(id, true);
        place.left = place.right + gap;
    }
}

void VeskUpdateDownloadDlg::EnableStop(bool enabled) const {
    EnableWindow(GetDlgItem(Handle(), kStopButton), enabled);
    EnableWindow(GetDlgItem(Handle(), kProgress), enabled);
}

// The ways out

void VeskUpdateDownloadDlg::Retry() {
    if (!m_view.RetryInstall())
        return;
    SetMode(Mode::Normal);
    ShowItem(kRetryButton, false);
    EnableStop(CanStop());
    m_view.EnableClose(CanStop());
    RefreshStates(false);
    ShowWaiting();
}

void VeskUpdateDownloadDlg::InstallManually() {
    const auto report = [dialog = Handle()](bool installed) { PostMessageW(dialog, kManualInstallDone, installed, 0); };
    SetMode(Mode::ManualInstall);
    m_manualInstall = std::make_unique<UpdateUtil::Thread>(
        [report, &installer = m_context.GetInstaller(), package = PackageParsedName(m_package)] {
            report(installer.ManualInstall(package));
        },
        [report](const std::string&) { report(false); });
    m_manualInstall->Start();
}

void VeskUpdateDownloadDlg::OnManualInstallDone(bool installed) {
    m_manualInstall.reset();
    if (!installed)
        SetMode(Mode::InstallError);
    else if (!GoOn())
        m_context.GetInstaller().FinishManualInstall();
}

bool VeskUpdateDownloadDlg::GoOnWithoutPackage() {
    m_context.GetStatesTracker().ExcludePackage(m_package);
    return GoOn();
}

bool VeskUpdateDownloadDlg::GoOn() {
    const auto rows = m_context.GetStatesTracker().GetProcessedPackages();
    if (std::ranges::all_of(*rows, [](const auto& row) { return row.state == PackageStatesTracker::Complete; })) {
        SetMode(Mode::Normal);
        return false;
    }
    Retry();
    return true;
}
