#include "ui/search/catalogue/CCoolRubricatorDlg.h"

#include "api/util/rasters/RasterSets.h"
#include "api/util/values/CriteriaSet.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Characters.h"
#include "core/text/ParseUnsigned.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/Messages.h"
#include "stat/counting/UiElementsCounter.h"
#include "strings/CatalogueText.h"
#include "ui/dialogs/HtmlWindow.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/search/catalogue/PageHtmlBuilder.h"
#include "ui/search/catalogue/RubricatorModel.h"
#include "ui/search/groups/SearchRequest.h"
#include "ui/search/rubrics/Rubrics.h"

namespace CoolRubricator {
namespace {

constexpr int kLabel = 1299;
constexpr int kSearchField = 1232;
constexpr int kPlaceholder = 1293;
constexpr int kShowOnStartBox = 1139;

constexpr UINT kFocusSearchField = WM_USER + 100;
constexpr std::size_t kShortestQuery = 2;

constexpr SIZE kLeastSize{530, 350};
constexpr int kMargin = 6;
constexpr COLORREF kPageFrameColour = RGB(189, 214, 199);

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    return {.caption = LoadStringResource(CatalogueText::kTitle),
            .style = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN,
            .width = 351,
            .height = 290,
            .items = {Label(kLabel, LoadStringResource(CatalogueText::kRubric), {6, 6, 30, 12}),
                      Edit(kSearchField, {37, 4, 304, 12}), Hidden(Label(kPlaceholder, {}, {6, 22, 339, 251})),
                      CheckBox(kShowOnStartBox, LoadStringResource(CatalogueText::kShowOnStart), {212, 275, 141, 15})},
            .helpPage = L"search.html#catalogue"};
}

int WindowHeightFor(int screenHeight) {
    return screenHeight < 600 ? kLeastSize.cy : screenHeight < 768 ? 400 : screenHeight < 1200 ? 500 : 680;
}

std::shared_ptr<HtmlUi::ZipArchivePathAdapter> PageFolder(City& city) {
    return HtmlUi::GetResourceArchive().GetAdapter(L"CoolRubricatorUI/", &city);
}

} // namespace

CCoolRubricatorDlg::CCoolRubricatorDlg(BaseViewThreadContext& context)
    : m_context(context), m_model(std::make_shared<RubricatorModel>(context.GetCity())),
      m_idle(context.GetMessageLoopImitation(), this) {
    if (!Create(MakeTemplate(), context.GetFrame()->Handle(), &context.GetMessageLoopImitation()))
        throw Tesvil::exception("Can't create the catalogue window");

    m_page = std::make_unique<HtmlWindow>(
        GetDlgItem(Handle(), kPlaceholder),
        std::make_shared<VeskUtil::JoinedImageMap>(m_model, PageFolder(context.GetCity())->Images()),
        [this] { return GeneratePageHtml(); }, [this](const std::wstring& action) { OnAction(action); });
    LayOut();
}

CCoolRubricatorDlg::~CCoolRubricatorDlg() {
    m_page.reset();
    Destroy();
}

bool CCoolRubricatorDlg::OpensOnStartup(BaseViewThreadContext& context) {
    RuntimeOptions* options = context.GetRuntimeOptions();
    const std::optional<bool> chosen = options ? options->GetShowRubricatorOnStartup()->Get() : std::nullopt;
    return chosen.value_or(context.GetCity().GetDataFile().get_options().rubon);
}

bool CCoolRubricatorDlg::PrepareShow() {
    if (!m_model->LeaveEmptySearch())
        return false;
    ShowMainScreen();
    return true;
}

// The window

BOOL CCoolRubricatorDlg::PreTranslateMessage(MSG* message) {
    // A click gives the page the focus, but it has no use for keys: what is typed next is a search.
    if (m_page && message->hwnd == m_page->Handle() &&
        (message->message == WM_KEYDOWN || message->message == WM_CHAR)) {
        message->hwnd = GetDlgItem(Handle(), kSearchField);
        SetFocus(message->hwnd);
    }
    return VeskModelessDialogBase::PreTranslateMessage(message);
}

bool CCoolRubricatorDlg::OnInitDialog() {
    const RECT page = RectInParent(GetDlgItem(Handle(), kPlaceholder));
    m_pageTop = page.top;
    m_pageBottomMargin = ClientRectOf(Handle()).bottom - page.bottom;
    FitToScreen();
    SetRubricatorIcon(Handle());
    CheckDlgButton(Handle(), kShowOnStartBox, OpensOnStartup(m_context));
    return true;
}

void CCoolRubricatorDlg::FitToScreen() {
    RECT window = WindowRectOf(Handle());
    const int height = WindowHeightFor(GetSystemMetrics(SM_CYSCREEN));
    window.left -= (kLeastSize.cx - Width(window)) / 2;
    window.top -= (height - Height(window)) / 2;
    MoveWindow(Handle(), window.left, window.top, kLeastSize.cx, height, FALSE);
}

void CCoolRubricatorDlg::LayOut() {
    const RECT client = ClientRectOf(Handle());
    const RECT page{kMargin, m_pageTop, client.right - kMargin, client.bottom - m_pageBottomMargin};
    MoveWindowTo(m_page->Handle(), page);

    const HWND label = GetDlgItem(Handle(), kLabel), field = GetDlgItem(Handle(), kSearchField);
    const RECT labelRect = RectInParent(label), fieldRect = RectInParent(field);
    MoveWindowTo(label, {page.left - 1, labelRect.top, labelRect.right, labelRect.bottom});
    MoveWindowTo(field, {fieldRect.left, fieldRect.top, page.right + 1, fieldRect.bottom});

    const HWND box = GetDlgItem(Handle(), kShowOnStartBox);
    const RECT boxRect = RectInParent(box);
    MoveWindowTo(box, {client.right - Width(boxRect), client.bottom - Height(boxRect), client.right, client.bottom});
    InvalidateRect(Handle(), nullptr, TRUE);
}

void CCoolRubricatorDlg::PaintPageFrame(HDC dc) const {
    RECT frame = RectInParent(m_page->Handle());
    InflateRect(&frame, 1, 1);
    FillSolidRect(dc, ClientRectOf(Handle()), GetSysColor(COLOR_BTNFACE));
    FillSolidRect(dc, frame, kPageFrameColour);
}

INT_PTR CCoolRubricatorDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!m_page)
        return VeskModelessDialogBase::OnMessage(message, wParam, lParam);

    switch (message) {
    case WM_SIZE: LayOut(); return TRUE;
    case WM_GETMINMAXINFO:
        reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = {kLeastSize.cx, kLeastSize.cy};
        return TRUE;
    case WM_ERASEBKGND: PaintPageFrame(reinterpret_cast<HDC>(wParam)); return TRUE;

    case WM_SHOWWINDOW:
        if (wParam)
            PostMessageW(Handle(), kFocusSearchField, 0, 0);
        break;
    case kFocusSearchField:
        if (IsWindowVisible(Handle()))
            FocusSearchField();
        return TRUE;

    case WM_COMMAND:
        if (OnCommand(LOWORD(wParam), HIWORD(wParam)))
            return TRUE;
    }
    return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
}

bool CCoolRubricatorDlg::OnCommand(int id, UINT notification) {
    if (id == kSearchField && notification == EN_CHANGE) {
        OnQueryChanged();
        return true;
    }
    if (id != kShowOnStartBox || notification != BN_CLICKED)
        return false;
    if (RuntimeOptions* options = m_context.GetRuntimeOptions())
        options->GetShowRubricatorOnStartup()->Set(IsDlgButtonChecked(Handle(), kShowOnStartBox) == BST_CHECKED);
    return true;
}

/// What is typed next replaces the text of the search before.
void CCoolRubricatorDlg::FocusSearchField() const {
    const HWND field = GetDlgItem(Handle(), kSearchField);
    SendMessageW(field, EM_SETSEL, 0, -1);
    SetFocus(field);
}

// The pages

std::wstring CCoolRubricatorDlg::GeneratePageHtml() const {
    return PageHtmlBuilder(*PageFolder(m_context.GetCity()), *m_model).Render(m_model->GetState());
}

void CCoolRubricatorDlg::OnAction(const std::wstring& action) {
    if (action == L"MainScreen") {
        if (m_model->GoMainScreen())
            ShowMainScreen();
    } else if (const std::uint32_t mainRubric = NumberOfLink(action, kRubricScreenAction)) {
        m_model->OpenRubricScreen(mainRubric);
        m_page->Render();
    } else if (const std::uint32_t rubric = NumberOfLink(action, kOpenRubricAction)) {
        OpenRubric(rubric);
    }
}

void CCoolRubricatorDlg::ShowMainScreen() {
    SetDlgItemTextW(Handle(), kSearchField, L"");
    m_page->Render();
}

void CCoolRubricatorDlg::OpenRubric(std::uint32_t rubric) {
    if (m_model->GetFoundScreen())
        m_context.GetUiElementsCounter().Count(L"Переход с экрана поиска на рубрику из результатов поиска");

    const auto criteria = VeskUtil::CreateCriteriaSet();
    SetRubricCriterion(*criteria.Get(), rubric);
    std::wstring description = L"<caption>";
    description += LoadStringResource(CatalogueText::kSearchCaption) + L"</caption>";
    description += FormatRubricText(m_context.GetCity(), rubric, CatalogueText::kRubricCriterion, true);
    RunSearchRequest(m_context.GetMapView(), m_context.GetDirectoryCollection(),
                     {criteria, FormatRubricCaption(m_context.GetCity(), rubric), description});
    ShowWindow(Handle(), SW_HIDE);
}

// Searching

std::wstring CCoolRubricatorDlg::Query() const {
    return std::wstring(Trimmed(GetDlgItemTextW(Handle(), kSearchField)));
}

BOOL CCoolRubricatorDlg::OnIdle() {
    const std::wstring query = Query();
    const auto* found = m_model->GetFoundScreen();
    if (query.size() < kShortestQuery || (found && found->query == query) || query == m_failedQuery)
        return FALSE;

    m_failedQuery = query;
    m_model->SearchRubrics(query, m_page->GetScrollPosition());
    if (!found)
        m_context.GetUiElementsCounter().Count(L"Перехода в экран поиска рубрикатора");
    m_failedQuery.clear();
    m_page->Render();
    return FALSE;
}

void CCoolRubricatorDlg::OnQueryChanged() {
    const auto* found = m_model->GetFoundScreen();
    if (!found || Query().size() >= kShortestQuery)
        return;

    const RubricatorModelStates::PreviousScreen previous = found->previous;
    std::visit([this](const auto& screen) { m_model->SetState(screen); }, previous.screen);
    m_page->Render();
    m_page->SetScrollPosition(previous.scrollPosition);
}

} // namespace CoolRubricator
