#include "update/centre/pages/VeskUpdateMainDlg.h"

#include "app/shell/OpenCityFile.h"
#include "app/view/OpenFrames.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/LoadImage.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Conversion.h"
#include "core/text/Counts.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "platform/drawing/WinImage.h"
#include "platform/programs/Resources.h"
#include "platform/system/Errors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "strings/UpdateCentreText.h"
#include "ui/frame/VeskPaintManager.h"
#include "update/centre/VeskUpdateMainView.h"
#include "update/client/PackageSelection.h"
#include "update/client/PackageStatesTracker.h"
#include "update/client/ProxyLogin.h"
#include "update/client/UpdateRun.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/packages/PackageLists.h"

using UpdateServerLib::V3::PackageCategory;
using UpdateServerLib::V3::PackageInfo;

namespace {

constexpr int kRetryLink = 1078;
constexpr int kLogoPlace = 1140;
constexpr int kSummary = 1237;
constexpr int kOpenFileLink = 1238;
constexpr int kListPlace = 1253;
constexpr int kTitle = 1254;
constexpr int kHint = 1255;

constexpr int kLogo = 1003;
constexpr int kRefreshButton = 1009;
constexpr int kSettingsButton = 1011;

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    return {.style = WS_CHILD | DS_CONTROL,
            .width = 335,
            .height = 280,
            .items = {Button(IDOK, L"Установить", {237, 249, 91, 24}), Hidden(Label(kSummary, {}, {7, 257, 220, 16})),
                      Hidden(Label(kOpenFileLink, LoadStringResource(UpdateCentreText::kOpenFile), {7, 246, 220, 10})),
                      Hidden(Label(kListPlace, {}, {7, 40, 321, 203})),
                      Label(kTitle, L"Центр обновлений Velm", {92, 7, 142, 10}),
                      // Over the hint's second line, which is empty then.
                      Hidden(Label(kRetryLink, L"Повторить попытку", {92, 27, 84, 10})),
                      Label(kHint, LoadStringResource(UpdateCentreText::kChoose), {92, 18, 236, 19}),
                      Hidden(Label(kLogoPlace, {}, {7, 7, 77, 27}))},
            .exStyle = 0};
}

bool HaveSamePackages(const UpdateUtil::InfoFilesSnapshot& one, const UpdateUtil::InfoFilesSnapshot& other) {
    const auto areSame = [](const UpdateUtil::SharedPackages& first, const UpdateUtil::SharedPackages& second) {
        return CollectPackageFullNames(*first) == CollectPackageFullNames(*second);
    };
    return areSame(one.GetUpdates(), other.GetUpdates()) && areSame(one.GetNotInstalled(), other.GetNotInstalled()) &&
           areSame(one.GetInstalled(), other.GetInstalled()) && areSame(one.GetUntrusted(), other.GetUntrusted()) &&
           areSame(one.GetUndescribed(), other.GetUndescribed());
}

} // namespace

VeskUpdateMainDlg::VeskUpdateMainDlg(VeskUpdateMainView& view, VeskUpdateContext& context)
    : m_view(view), m_context(context),
      m_logo(LoadImageFromMemory(Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(kLogo), L"PNG"))),
      m_strip({{kRefreshButton, UpdateCentreText::kRefresh}, {kSettingsButton, UpdateCentreText::kSettings}}) {
    if (!Create(MakeTemplate(), view.Handle(), &context.GetMessageLoopImitation()))
        throw std::runtime_error("can't create the page of packages");
    ConnectSignals();
}

VeskUpdateMainDlg::~VeskUpdateMainDlg() = default;

bool VeskUpdateMainDlg::OnInitDialog() {
    m_initialRect = WindowRectOf(Handle());
    m_height = Height(m_initialRect);
    SendDlgItemMessageW(Handle(), kTitle, WM_SETFONT, reinterpret_cast<WPARAM>(GetVeskPaintManager().GetBoldFont()),
                        TRUE);
    m_retryLink.SubclassCommandLink(GetDlgItem(Handle(), kRetryLink), [this] { m_view.RefreshCatalogue(); });
    m_openFileLink.SubclassCommandLink(GetDlgItem(Handle(), kOpenFileLink), [this] { OpenCityFile(Handle()); });
    m_list.reset(
        new MainPackagesList(m_context, GetDlgItem(Handle(), kListPlace), *this, [this] { OnListRendered(); }));
    PlaceControls();

    const auto state = m_context.GetEngine().GetPackagesCatalog()->GetSynchronizeState();
    if (state == UpdateUtil::SynchronizeOk) {
        m_list->SetState(UpdateUtil::SynchronizeWithServer);
        OnPackagesChanged();
    }
    OnCatalogueState(state);
    return true;
}

/// The texts begin right of the logo, whatever its size.
void VeskUpdateMainDlg::PlaceControls() {
    const auto rectOf = [this](int id) { return RectInParent(GetDlgItem(Handle(), id)); };
    const int logoWidth = m_logo ? m_logo->getSize().cx : 0;
    const int shift = logoWidth - Width(rectOf(kLogoPlace));
    for (const int id : {kTitle, kHint, kRetryLink}) {
        RECT rect = rectOf(id);
        OffsetRect(&rect, shift, 0);
        MoveWindowTo(GetDlgItem(Handle(), id), rect);
    }
    m_strip.Layout(Handle(), {rectOf(kListPlace).right - m_strip.GetSize().cx, rectOf(kTitle).top});
}

/// Whatever stands below it keeps its distance from the page's end.
void VeskUpdateMainDlg::FitList() {
    if (!m_list)
        return;
    const int height = ClientRectOf(Handle()).bottom, growth = height - std::exchange(m_height, height);
    for (const int id : {IDOK, kSummary, kOpenFileLink}) {
        RECT rect = RectInParent(GetDlgItem(Handle(), id));
        OffsetRect(&rect, 0, growth);
        MoveWindowTo(GetDlgItem(Handle(), id), rect);
    }
    RECT list = RectInParent(m_list->Handle());
    list.bottom += growth;
    MoveWindowTo(m_list->Handle(), list);
}

void VeskUpdateMainDlg::ConnectSignals() {
    auto& catalogue = m_context.GetEngine().GetPackagesCatalog()->GetSignaller();
    m_connections.push_back(
        catalogue.ConnectSynchronizeStateChanged(std::bind_front(&VeskUpdateMainDlg::OnCatalogueState, this)));
    m_connections.push_back(catalogue.ConnectCatalogUpdated([this] { OnPackagesChanged(); }));
    m_connections.push_back(m_context.GetPackageSelection().ConnectSelectionChanged(
        [this](const std::shared_ptr<const Names>& changed) { UpdateCheckBoxes(*changed); }));
    m_connections.push_back(m_context.GetRun().ConnectStateChanged([this](auto) { StopAwaitingSizes(); }));
}

/// A run overtakes the query, which nobody answers then.
void VeskUpdateMainDlg::StopAwaitingSizes() {
    const auto state = m_context.GetEngine().GetPackagesCatalog()->GetSynchronizeState();
    if (std::exchange(m_sizeQueryPending, false) && state == UpdateUtil::SynchronizeOk)
        ShowPackages();
}

INT_PTR VeskUpdateMainDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_ERASEBKGND: PaintBackground(reinterpret_cast<HDC>(wParam)); return TRUE;
    case WM_GETPARTS: m_strip.AddParts(PartsOf(lParam)); return TRUE;
    case WM_SIZE: FitList(); return TRUE;
    case WM_LBUTTONUP: OnStripButton(m_strip.HitTest(PointFromLParam(lParam))); return TRUE;
    case WM_DESTROY: m_connections.clear(); break;

    case WM_SETCURSOR: {
        POINT point = PointFromLParam(GetMessagePos());
        ScreenToClient(Handle(), &point);
        return reinterpret_cast<HWND>(wParam) == Handle() && m_strip.SetCursorIfOverButton(point);
    }
    }
    return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
}

void VeskUpdateMainDlg::PaintBackground(HDC dc) const {
    FillSolidRect(dc, ClientRectOf(Handle()), GetSysColor(COLOR_BTNFACE));
    m_strip.Draw(dc);
    if (!m_logo)
        return;
    const auto [left, top, right, bottom] = RectInParent(GetDlgItem(Handle(), kLogoPlace));
    const auto [width, height] = m_logo->getSize();
    m_logo->draw(dc, {left, top, left + width, top + height});
}

void VeskUpdateMainDlg::OnStripButton(int id) {
    if (id == kRefreshButton)
        m_view.RefreshCatalogue();
    else if (id == kSettingsButton)
        m_view.ShowSettingsDialog();
}

// The catalogue

void VeskUpdateMainDlg::OnCatalogueState(UpdateUtil::SynchronizeType state) {
    if (state != UpdateUtil::SynchronizeOk)
        return ShowConnection(state);
    if (m_sizeQueryPending)
        return;

    const Names updates = CollectPackageFullNames(*m_snapshot->GetUpdates());
    if (updates.empty() || m_context.GetEngine().GetPackageDownloader()->IsRunning())
        ShowPackages();
    else
        AskRealSizes(updates);
}

void VeskUpdateMainDlg::ShowConnection(UpdateUtil::SynchronizeType state) {
    SetDlgItemTextW(Handle(), kHint, DescribeConnection(state).c_str());
    ShowWindow(m_retryLink.Handle(), state == UpdateUtil::SynchronizeFail ? SW_SHOW : SW_HIDE);
    m_list->SetState(state);
    UpdateInstallButton();
}

std::wstring VeskUpdateMainDlg::DescribeConnection(UpdateUtil::SynchronizeType state) const {
    if (state == UpdateUtil::SynchronizeLocked)
        return LoadStringResource(UpdateCentreText::kLocked);
    if (state == UpdateUtil::SynchronizeWithServer)
        return LoadStringResource(UpdateCentreText::kConnecting);
    if (const auto trouble = UpdateUtil::FindLockTrouble())
        return Platform::ErrorText(trouble->error);
    if (m_context.GetEngine().IsDiskFull())
        return Platform::ErrorText(ERROR_DISK_FULL);
    return LoadStringResource(m_context.GetProxyLogin().IsQuestionOpen() ? UpdateCentreText::kNeedsLogin
                                                                         : UpdateCentreText::kNoConnection);
}

void VeskUpdateMainDlg::AskRealSizes(const Names& fullNames) {
    m_sizeQueryPending = true;
    m_context.GetEngine().GetPackageDownloader()->DescribeRealSizes(
        {fullNames.begin(), fullNames.end()},
        [lifetime = std::weak_ptr(m_lifetime)](const MainPackagesList::RealSizes& sizes) {
            if (const auto dialog = lifetime.lock())
                dialog->OnRealSizes(sizes);
        });
}

void VeskUpdateMainDlg::OnRealSizes(const MainPackagesList::RealSizes& sizes) {
    m_sizeQueryPending = false;
    // It takes no other request before. A download that runs by now has stopped the query itself.
    UpdateUtil::UpdateUtilContext& engine = m_context.GetEngine();
    if (!engine.GetPackageDownloader()->IsRunning())
        engine.GetPackageDownloader()->Stop();

    if (!Handle() || engine.GetPackagesCatalog()->GetSynchronizeState() != UpdateUtil::SynchronizeOk)
        return;
    m_list->SetRealSizes(sizes);
    ShowPackages();
}

void VeskUpdateMainDlg::UpdateHint() const {
    // It goes on running without a city when the first one has been installed.
    const auto isCity = [](const auto& entry) { return HasCategory(entry.second, PackageCategory::City); };
    const bool hasNoCity =
        OpenFrames::Instance().IsRunningWithoutCityData() && std::ranges::none_of(*m_snapshot->GetInstalled(), isCity);
    const UpdateUtil::SharedPackages offered = m_snapshot->GetNotInstalled();
    UINT text =
        offered->empty() && !m_snapshot->HasUpdates() ? UpdateCentreText::kNothingNew : UpdateCentreText::kChoose;
    if (hasNoCity)
        text = std::ranges::any_of(*offered, isCity) ? UpdateCentreText::kNoCities : UpdateCentreText::kNoCitiesOffered;
    SetDlgItemTextW(Handle(), kHint, LoadStringResource(text).c_str());
}

void VeskUpdateMainDlg::ShowPackages() {
    UpdateHint();
    ShowWindow(m_retryLink.Handle(), SW_HIDE);
    m_list->SetState(UpdateUtil::SynchronizeOk);
    ResetSelection();
}

void VeskUpdateMainDlg::OnPackagesChanged() {
    const auto former = std::exchange(m_snapshot, m_context.GetEngine().GetPackagesCatalog()->GetSnapshot());
    // The catalogue is also built anew without a change, which must not undo what the user has ticked.
    if (HaveSamePackages(*former, *m_snapshot))
        return;
    if (m_list->GetState() == UpdateUtil::SynchronizeOk)
        UpdateHint();
    ResetSelection();
    ShowPage();
}

void VeskUpdateMainDlg::ShowPage() {
    SelectUpdates();
    m_list->Render();
}

// The selection

void VeskUpdateMainDlg::SelectUpdates() {
    m_context.GetPackageSelection().SetSelectedMany(CollectPackageFullNames(*m_snapshot->GetUpdates()), true);
}

void VeskUpdateMainDlg::ResetSelection() {
    m_context.GetPackageSelection().Refresh();
    m_list->Reload();
    UpdateInstallButton();
}

void VeskUpdateMainDlg::OnListRendered() {
    if (!std::exchange(m_defaultsApplied, true))
        SelectUpdates();
    UpdateCheckBoxes(m_context.GetPackageSelection().GetSelectedNames());
}

void VeskUpdateMainDlg::OnButtonClicked(const std::wstring& elementId) {
    const auto package = PackagesHTMLView::FindCheckedPackage(elementId);
    if (!package)
        return;
    const std::string fullName = WideToAnsi(*package);
    PackageSelection& selection = m_context.GetPackageSelection();
    selection.SetSelected(fullName, !selection.IsSelected(fullName));
    // The click has changed the box even when the selection refuses.
    UpdateCheckBoxes({fullName});
}

void VeskUpdateMainDlg::UpdateCheckBoxes(const Names& fullNames) {
    for (const std::string& fullName : fullNames) {
        const SelectionState state = m_context.GetPackageSelection().GetSelectionState(fullName);
        m_list->SetChecked(AnsiToWide(fullName), state.selected);
        m_list->SetCheckEnabled(AnsiToWide(fullName), !state.locked);
    }
    UpdateInstallButton();
}

void VeskUpdateMainDlg::UpdateInstallButton() const {
    ShowWindow(m_openFileLink.Handle(), OpenFrames::Instance().IsRunningWithoutCityData() ? SW_SHOW : SW_HIDE);
    const bool isReady = m_list->GetState() == UpdateUtil::SynchronizeOk;
    const Names selected = isReady ? m_context.GetPackageSelection().GetSelectedNames() : Names();
    EnableWindow(GetDlgItem(Handle(), IDOK), !selected.empty());
    UpdateSummary(selected);
}

void VeskUpdateMainDlg::UpdateSummary(const Names& selected) const {
    const auto& realSizes = *m_list->GetRealSizes();
    unsigned count = 0;
    std::uint64_t size = 0;
    for (const std::string& fullName : selected) {
        const PackageInfo* package = FindOffered(fullName);
        if (!package)
            continue;
        const auto real = realSizes.find(fullName);
        size += real == realSizes.end() ? static_cast<std::uint32_t>(package->dataSize) : real->second.size;
        ++count;
    }
    const auto shownSize = static_cast<std::uint32_t>(std::min<std::uint64_t>(size, UINT32_MAX));
    const std::wstring text = FillStringResource(UpdateCentreText::kSummary, {{L"{CHOOSED}", SelectedWord(count)},
                                                                              {L"{PACKAGES}", PackageCountText(count)},
                                                                              {L"{SIZE}", FileSizeText(shownSize)}});
    SetDlgItemTextW(Handle(), kSummary, text.c_str());
    ShowWindow(GetDlgItem(Handle(), kSummary), count == 0 ? SW_HIDE : SW_SHOW);
}

const PackageInfo* VeskUpdateMainDlg::FindOffered(const std::string& fullName) const {
    for (const auto& packages : {m_snapshot->GetUpdates(), m_snapshot->GetNotInstalled()}) {
        for (const auto& [name, package] : *packages) {
            if (package.fullName == fullName)
                return &package;
        }
    }
    return nullptr;
}

void VeskUpdateMainDlg::OnOK() {
    if (IsWindowEnabled(GetDlgItem(Handle(), IDOK)))
        m_view.InstallPackages(m_list->GetRealSizes());
}
