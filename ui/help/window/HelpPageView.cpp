#include "ui/help/window/HelpPageView.h"

#include "chm/ChmFile.h"
#include "core/drawing/OffscreenDC.h"
#include "core/drawing/WindowPainting.h"
#include "core/log/Log.h"
#include "core/text/Characters.h"
#include "core/text/Conversion.h"
#include "core/text/Escaping.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "ui/help/window/HelpAddress.h"
#include "ui/html/MessageBoxFont.h"
#include "ui/html/view/ElementHTMLite.h"

#include <algorithm>

namespace {

constexpr int kLineStep = 32;
constexpr const wchar_t* kRoot = L"/";

std::vector<HtmlElement> LinksOf(const HtmlElement& root) {
    std::vector<HtmlElement> links;
    root.Visit([&](const HtmlElement& element) {
        if (element.TagName() == "a" && element.Attribute("href"))
            links.push_back(element);
        return false;
    });
    return links;
}

} // namespace

class HelpPageView::Page final : public ElementHTMLite {
public:
    explicit Page(std::shared_ptr<ChmFile> file) : m_file(std::move(file)) {}

private:
    LRESULT OnLoadData(HtmlDataRequest& request) override {
        request.data = Fetch(AnsiToWide(request.url));
        if (request.type == HtmlDataType::Style)
            request.data = WideToAnsi(DecodeHelpText(request.data));
        return 0;
    }

    std::string Fetch(const std::wstring& url) try {
        return IsOutsideLink(url) ? "" : m_file->Read(ResolveHelpLink(kRoot, url).path).value_or("");
    } catch (const std::runtime_error& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"Help") << "Can't read a part of a page: " << error.what();
        return {};
    }

    std::shared_ptr<ChmFile> m_file;
};

HelpPageView::HelpPageView(HWND parent, LinkHandler onLink) : m_onLink(std::move(onLink)) {
    if (!Create({.style = WS_CHILD | WS_VISIBLE, .parent = parent, .classStyle = 0, .className = L"VeskHelpPage"}))
        throw std::runtime_error("can't create help page window");
}

HelpPageView::~HelpPageView() = default;

bool HelpPageView::Load(const std::shared_ptr<ChmFile>& file, const std::wstring& path) {
    const auto bytes = file->Read(path);
    if (!bytes)
        return false;

    auto page = std::make_unique<Page>(file);
    if (!page->SetContent(SystemLookStyle() + DecodeHelpText(*bytes), path))
        throw std::runtime_error("help page is too complex");
    page->SetEventHandler(this);
    m_page = std::move(page);

    // Painting gives the page its size, without which it cannot be scrolled.
    Paint(OffscreenDC(nullptr, {0, 0, 1, 1}));
    InvalidateRect(Handle(), nullptr, FALSE);
    return true;
}

std::wstring HelpPageView::GetTitle() const {
    const std::wstring element = AnsiToWide(m_page->GetRootElement().SelectFirst("title").OuterHtml());
    const std::size_t start = element.find(L'>') + 1;
    return std::wstring(Trimmed(HtmlUnescape(element.substr(start, element.rfind(L'<') - start))));
}

POINT HelpPageView::GetScrollPosition() const {
    return m_page ? m_page->GetRootElement().ScrollInfo().position : POINT{};
}

void HelpPageView::ScrollTo(POINT position) {
    m_page->GetRootElement().SetScrollPosition(position);
    InvalidateRect(Handle(), nullptr, FALSE);
}

void HelpPageView::ScrollToFragment(const std::wstring& fragment) {
    HtmlElement target = m_page->FindElementById(fragment);
    if (!target)
        target = m_page->GetRootElement().FindByAttribute("name", WideToAnsi(fragment));
    if (target)
        ScrollTo({0, GetScrollPosition().y + target.Location(HtmlBox::Margin).top});
}

void HelpPageView::OnInvalidate(const RECT& area) {
    InvalidateRect(Handle(), &area, FALSE);
}

LRESULT HelpPageView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!m_page)
        return WindowObject::OnMessage(message, wParam, lParam);

    switch (message) {
    case WM_PAINT: Paint(PaintScope(Handle())); return 0;
    case WM_GETPARTS: m_page->AddParts(PartsOf(lParam), {}); return 0;
    case WM_SETCURSOR: return m_page->HandleMouseMessage({}, message, wParam, lParam);
    case WM_MOUSEMOVE:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_MOUSEWHEEL: OnMouse(message, wParam, lParam); return 0;
    case WM_SWIPE: return OnMouse(message, wParam, lParam);
    case WM_KEYDOWN:
        if (OnKey(wParam))
            return 0;
        [[fallthrough]];
    case WM_SYSKEYDOWN: return SendMessageW(GetParent(Handle()), message, wParam, lParam);
    default: return WindowObject::OnMessage(message, wParam, lParam);
    }
}

void HelpPageView::Paint(HDC dc) {
    const RECT client = ClientRectOf(Handle());
    FillSolidRect(dc, client, GetSysColor(COLOR_WINDOW));
    m_page->Paint(dc, 0, 0, client.right, client.bottom);
}

bool HelpPageView::OnMouse(UINT message, WPARAM wParam, LPARAM lParam) {
    POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    if (IsWheelOrSwipe(message))
        ScreenToClient(Handle(), &point);
    else if (message == WM_LBUTTONDOWN)
        SetCapture(Handle());
    else if (message == WM_LBUTTONUP)
        ReleaseCapture();

    return m_page->HandleMouseMessage(ClientRectOf(Handle()), message, wParam, MAKELPARAM(point.x, point.y));
}

bool HelpPageView::OnKey(WPARAM key) {
    const HtmlElement root = m_page->GetRootElement();
    const auto [at, view, content] = root.ScrollInfo();
    const int pageStep = std::max<int>(view.cy - kLineStep, kLineStep);
    switch (key) {
    case VK_UP: ScrollTo({at.x, at.y - kLineStep}); break;
    case VK_DOWN: ScrollTo({at.x, at.y + kLineStep}); break;
    case VK_LEFT: ScrollTo({at.x - kLineStep, at.y}); break;
    case VK_RIGHT: ScrollTo({at.x + kLineStep, at.y}); break;
    case VK_PRIOR: ScrollTo({at.x, at.y - pageStep}); break;
    case VK_SPACE:
    case VK_NEXT: ScrollTo({at.x, at.y + pageStep}); break;
    case VK_HOME: ScrollTo({}); break;
    case VK_END: ScrollTo({0, content.cy}); break;
    case VK_TAB: FocusNextLink(GetKeyState(VK_SHIFT) < 0); break;
    case VK_RETURN:
        if (const auto link = root.SelectFirst("a:focus").Attribute("href"))
            m_onLink(AnsiToWide(*link));
        break;
    default: return false;
    }
    return true;
}

void HelpPageView::FocusNextLink(bool backwards) {
    std::vector<HtmlElement> links = LinksOf(m_page->GetRootElement());
    if (links.empty())
        return;
    if (backwards)
        std::ranges::reverse(links);

    auto link = std::ranges::find_if(links, [](const HtmlElement& each) { return each.State() & kHtmlStateFocus; });
    if (link != links.end())
        link++->ChangeState(0, kHtmlStateFocus);
    if (link == links.end())
        link = links.begin();

    link->ChangeState(kHtmlStateFocus, 0);
    link->ScrollIntoView();
    InvalidateRect(Handle(), nullptr, FALSE);
}
