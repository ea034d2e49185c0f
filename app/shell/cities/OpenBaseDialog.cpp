#include "app/shell/cities/OpenBaseDialog.h"

#include "app/shell/OpenCityFile.h"
#include "app/shell/OwnUpdates.h"
#include "app/shell/cities/KnownCities.h"
#include "app/shell/start/StartMessages.h"
#include "app/view/OpenFrames.h"
#include "core/Exceptions.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/log/Log.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "ui/html/view/ElementHTMLite.h"

namespace {

constexpr int kListPlaceholder = 1059;
constexpr int kUpdateCentreLink = 1066;

constexpr COLORREF kListBorderColour = RGB(102, 153, 153);
constexpr COLORREF kListColour = RGB(255, 255, 255);
constexpr COLORREF kLinkColour = RGB(0, 141, 223);
constexpr COLORREF kHoveredLinkColour = RGB(240, 0, 0);

template <class Step>
void LoggingFailure(const Step& step) try {
    step();
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"OpenBaseDialog") << "Can't open the city: " << error.what();
}

std::wstring PageHead() {
    NONCLIENTMETRICSW metrics{.cbSize = sizeof metrics};
    if (!SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0))
        metrics.lfMessageFont = {.lfHeight = 11, .lfFaceName = L"Tahoma"};

    return std::wstring(L"<html><head><style>html {font-family:") + metrics.lfMessageFont.lfFaceName + L";font-size:" +
           std::to_wstring(std::abs(metrics.lfMessageFont.lfHeight)) +
           L"px;}"
           L"body {margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px;}"
           L" a { color:yellow; } a:visited{ color:'#006633'; } a:hover{ color:red; }"
           L"</style></head><body>";
}

} // namespace

class OpenBaseDialog::BasesViewWindow final : public WindowObject {
public:
    BasesViewWindow(OpenBaseDialog& dialog, const RECT& rect, const std::wstring& page) {
        constexpr DWORD kStyle = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | WS_BORDER;
        if (!Create({.style = kStyle, .rect = rect, .parent = dialog.Handle()}))
            throw Tesvil::exception("can't create the list of cities");
        m_html.SetContent(page);
        m_html.SetEventHandler(&dialog);
    }

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The scroll bar's thumb may be dragged beyond the window.
        if (message == WM_LBUTTONDOWN)
            SetCapture(Handle());
        else if (message == WM_LBUTTONUP)
            ReleaseCapture();

        switch (message) {
        case WM_PAINT: Paint(); return 0;
        case WM_NCPAINT: PaintBorder(Handle(), kListBorderColour); return 0;
        case WM_GETPARTS: m_html.AddParts(PartsOf(lParam), {}); return 0;
        case WM_MOUSEWHEEL:
        case WM_SWIPE:
            if (m_html.HandleMouseMessage(ClientRectOf(Handle()), message, wParam, InClient(lParam)))
                return TRUE;
            break;
        case WM_SETCURSOR:
        case WM_MOUSEMOVE:
        case WM_LBUTTONDOWN:
        case WM_LBUTTONUP:
            if (m_html.HandleMouseMessage(ClientRectOf(Handle()), message, wParam, lParam))
                return TRUE;
        }
        return WindowObject::OnMessage(message, wParam, lParam);
    }

    LPARAM InClient(LPARAM screenPoint) const {
        POINT point = PointFromLParam(screenPoint);
        ScreenToClient(Handle(), &point);
        return MAKELPARAM(point.x, point.y);
    }

    void Paint() {
        const PaintScope dc(Handle());
        const RECT client = ClientRectOf(Handle());
        FillSolidRect(dc, client, kListColour);
        m_html.Paint(dc, 0, 0, client.right, client.bottom);
    }

    ElementHTMLite m_html;
};

OpenBaseDialog::OpenBaseDialog() = default;

OpenBaseDialog::~OpenBaseDialog() = default;

INT_PTR OpenBaseDialog::DoModal() {
    const INT_PTR result = ModalDialog::DoModal();
    m_listWindow.reset();
    if (const auto show = std::exchange(m_showChoice, nullptr))
        LoggingFailure(show);
    return result;
}

DialogTemplate OpenBaseDialog::GetTemplate() const {
    using namespace DialogItems;
    return {.caption = L"Открыть базу города",
            .width = 304,
            .height = 186,
            .items = {Button(IDOK, L"Открыть из файла", {169, 168, 75, 14}),
                      Button(IDCANCEL, L"Закрыть", {249, 168, 50, 14}),
                      Hidden(Label(kListPlaceholder, {}, {4, 4, 295, 159}, WS_DISABLED)),
                      Label(kNoId, L"Больше городов в ", {4, 171, 56, 10}),
                      Label(kUpdateCentreLink, L"Центре Обновлений", {60, 171, 75, 10})},
            // At the start it has no owner. Window managers keep such dialogs above all else that the program shows.
            .exStyle = GetActiveWindow() ? WS_EX_DLGMODALFRAME : 0,
            .helpPage = L"cities.html#more"};
}

bool OpenBaseDialog::OnInitDialog() {
    m_cities.emplace(*GetKnownCities().Get());
    const std::wstring page = PageHead() + m_cities->GetTableHtml() + L"</body></html>";
    m_listWindow = std::make_unique<BasesViewWindow>(*this, ItemRect(kListPlaceholder), page);

    m_link.SubclassWindow(Item(kUpdateCentreLink));
    m_link.SetHyperLinkExtendedStyle(HLINK_COMMANDBUTTON | HLINK_IMAGELEFT);
    m_link.SetColors(kLinkColour, kLinkColour);
    m_link.SetHoverColor(kHoveredLinkColour);
    return true;
}

void OpenBaseDialog::OnClicked(int id) {
    if (id == kUpdateCentreLink)
        OnUpdateCentreLink();
}

void OpenBaseDialog::OnLink(const std::wstring& href) {
    LoggingFailure([&] {
        const std::wstring* path = m_cities->FindPath(href);
        if (!path)
            return;
        const auto base = FindCity(*path);
        if (!base)
            return ShowCityNotFound(*path);
        m_showChoice = [base] { ShowCity(base); };
        EndDialog(IDOK);
    });
}

void OpenBaseDialog::OnInvalidate(const RECT& area) {
    if (m_listWindow && m_listWindow->Handle())
        InvalidateRect(m_listWindow->Handle(), &area, FALSE);
}

void OpenBaseDialog::OnOpenFromFile() {
    if (!OpenCityFile(Handle()))
        return;
    m_showChoice = [] { OpenFrames::Instance().BringMainFrameForward(); };
    EndDialog(IDOK);
}

void OpenBaseDialog::OnUpdateCentreLink() {
    EndDialog(IDOK);
    m_showChoice = OwnUpdates::RequestUpdateCentre;
}
