#include "directory/grid/DirectoryViewCell.h"

#include "api/util/ApiCall.h"
#include "api/util/rasters/RasterSets.h"
#include "api/util/rasters/Rasters.h"
#include "core/log/Log.h"
#include "core/text/Utf8.h"
#include "platform/Rect.h"
#include "platform/windows/Windows.h"
#include "ui/frame/tooltips/TooltipInfoFiller.h"
#include "ui/html/view/ElementHTMLite.h"
#include "ui/html/view/HtmlAttribFinder.h"

using namespace VeskCore;
using Expandable = IDirectoryExpandableViewCellController;

namespace {

constexpr POINT kNowhere{-1, -1};

bool Succeeds(HRESULT result, const char* call) {
    if (FAILED(result) && result != E_NOTIMPL)
        VeskLog::Log<VeskLog::ERROR>(L"DirectoryViewGrid") << call << " of a cell failed: " << result;
    return SUCCEEDED(result);
}

bool Answers(const ComPtr<Expandable>& controller, HRESULT (Expandable::*question)(VARIANT_BOOL*)) {
    VARIANT_BOOL answer = VARIANT_FALSE;
    return controller && SUCCEEDED((controller.Get()->*question)(&answer)) && answer;
}

} // namespace

DirectoryViewCell::DirectoryViewCell(ComPtr<Controller> controller) : m_controller(std::move(controller)) {}

DirectoryViewCell::~DirectoryViewCell() = default;

void DirectoryViewCell::Attach(ICellHost& host) {
    m_host = &host;
    m_html = m_controller.As<IDirectoryHTMLViewCellController>();
    if (!m_html || !Succeeds(m_controller->OnAttach(this), "OnAttach")) {
        m_host = nullptr;
        m_html = nullptr;
    }
}

void DirectoryViewCell::Detach() {
    DropDocument();
    m_html = nullptr;
    if (std::exchange(m_host, nullptr))
        m_controller->OnDetach();
    // A controller that forgets to let go of its cell must not be kept by it.
    m_controller = nullptr;
}

HRESULT DirectoryViewCell::get_View(IDirectoryView** view) {
    return ApiResult(view, [&] {
        if (!m_host)
            RefuseCall(E_FAIL);
        return m_host->GetViewObject();
    });
}

HRESULT DirectoryViewCell::Update() {
    if (!m_host)
        return S_FALSE;
    m_needsLoad = true;
    return ApiCall([&] { m_host->OnCellChanged(); });
}

int DirectoryViewCell::Measure(int width) {
    m_layingOut = true;
    if (m_needsLoad)
        Load();
    if (std::exchange(m_measuredWidth, width) != width)
        m_height = m_document ? m_document->MeasureHeight(width) : 0;
    m_layingOut = false;
    return *m_height;
}

void DirectoryViewCell::Load() {
    const auto controller = m_html;
    Bstr content;
    ComPtr<IRasterSet> images;
    if (controller && Succeeds(controller->MakeContent(content.Receive()), "MakeContent"))
        controller->get_Images(images.Receive());
    else
        content = {};

    m_needsLoad = false;
    m_measuredWidth = -1;
    if (!m_host || content.View().empty()) {
        m_document.reset();
        return;
    }

    // The same element takes the new content, so that a click that it has yet to report is not lost.
    if (!m_document)
        m_document = std::make_unique<ElementHTMLite>();
    m_document->SetEventHandler(this);
    m_document->SetImages(VeskUtil::ReadImageMap(images));
    m_document->SetContent(m_host->WrapContent(std::wstring(content.View())));
}

void DirectoryViewCell::DropDocument() {
    if (!m_document)
        return;
    m_document.reset();
    m_needsLoad = true;
}

void DirectoryViewCell::Paint(HDC dc, const RECT& rect) {
    m_layingOut = true;
    if (m_document)
        m_document->Paint(dc, rect.left, rect.top, Width(rect), Height(rect));
    m_layingOut = false;
}

void DirectoryViewCell::OnInvalidate(const RECT&) {
    if (m_host && !m_layingOut)
        m_host->RepaintCell(*this);
}

void DirectoryViewCell::OnMouse(UINT message, WPARAM keys, POINT point) {
    if (m_document)
        m_document->HandleMouseMessage({0, 0, m_measuredWidth, m_height.value_or(0)}, message, keys,
                                       MAKELPARAM(point.x, point.y));
}

void DirectoryViewCell::OnMouseLeave() {
    OnMouse(WM_MOUSEMOVE, 0, kNowhere);
}

void DirectoryViewCell::ShowCursor(POINT point) {
    const auto controller = m_html;
    VARIANT_BOOL done = VARIANT_FALSE;
    if (controller && controller->OnSetCursor(Bstr(GetElementId(point)).Get(), &done) == S_OK && done)
        return;
    OnMouse(WM_SETCURSOR, 0, point);
}

std::wstring DirectoryViewCell::GetElementId(POINT point) const {
    return FindAttribute(point, HtmlAttribFinder::kId);
}

std::wstring DirectoryViewCell::GetLink(POINT point) const {
    return FindAttribute(point, HtmlAttribFinder::kHref);
}

std::wstring DirectoryViewCell::FindAttribute(POINT point, unsigned kind) const {
    return m_document ? HtmlAttribFinder(m_document.get(), point, kind).Get(kind) : std::wstring();
}

void DirectoryViewCell::AddParts(WindowParts& parts, POINT corner) const {
    if (m_document)
        m_document->AddParts(parts, corner);
}

std::unique_ptr<EmbeddedToolTipInfo> DirectoryViewCell::GetToolTip(POINT point) {
    auto tip = AskControllerForTip(point);
    if (!tip)
        tip = ReadTipAttributes(point);
    if (tip && m_document && IsRectEmpty(&tip->rect))
        tip->rect = m_document->FindElementAtPoint(point.x, point.y).Location(HtmlBox::Border);
    return tip;
}

std::unique_ptr<EmbeddedToolTipInfo> DirectoryViewCell::AskControllerForTip(POINT point) {
    const auto controller = m_html;
    const auto filler = CreateTooltipInfoFiller();
    VARIANT_BOOL done = VARIANT_FALSE;
    if (!controller || controller->HitTest(Bstr(GetElementId(point)).Get(), filler.Get(), &done) != S_OK || !done)
        return nullptr;
    return filler->MakeTooltip();
}

std::unique_ptr<EmbeddedToolTipInfo> DirectoryViewCell::ReadTipAttributes(POINT point) const {
    using Finder = HtmlAttribFinder;
    if (!m_document)
        return nullptr;

    const Finder found(m_document.get(), point,
                       Finder::kTooltipCaption | Finder::kTooltipDescription | Finder::kTooltipIcon);
    const auto filler = CreateTooltipInfoFiller();
    filler->SetCaption(Bstr(found.Get(Finder::kTooltipCaption)).Get());
    filler->SetDescription(Bstr(found.Get(Finder::kTooltipDescription)).Get());

    const auto images = m_document->GetImages();
    const std::wstring iconName = found.Get(Finder::kTooltipIcon);
    if (const auto icon = images && !iconName.empty() ? images->Get(iconName) : nullptr) {
        const std::span file(icon->GetData(), static_cast<std::size_t>(icon->GetDataSize()));
        filler->SetImage(VeskUtil::CreateRasterFromMemory(file).Get());
    }
    return filler->MakeTooltip();
}

void DirectoryViewCell::OnLink(const std::wstring& href) {
    const ComPtr<DirectoryViewCell> self = this;
    if (const auto controller = m_html)
        Succeeds(controller->OnLink(Bstr(href).Get()), "OnLink");
}

void DirectoryViewCell::OnButton(const std::wstring& id) {
    const ComPtr<DirectoryViewCell> self = this;
    Click(id);
}

void DirectoryViewCell::OnLeftClick(int x, int y) {
    const ComPtr<DirectoryViewCell> self = this;
    const bool couldExpand = CanExpand();
    if (!Click(GetElementId({x, y})) && couldExpand)
        SetExpanded(true);
}

/// False when the controller leaves the click to the grid.
bool DirectoryViewCell::Click(const std::wstring& elementId) {
    const auto controller = m_html;
    const HRESULT result = controller ? controller->OnClick(Bstr(elementId).Get()) : S_OK;
    Succeeds(result, "OnClick");
    return result != S_FALSE && result != E_NOTIMPL;
}

/// The one that the card marks as such, or else the first.
void DirectoryViewCell::FollowDefaultLink() {
    const HtmlElement root = m_document ? m_document->GetRootElement() : HtmlElement();
    HtmlElement link = root.SelectFirst("a[href][vesk_purpose=default]");
    if (!link)
        link = root.SelectFirst("a[href]");
    if (link)
        OnLink(Utf8ToWide(*link.Attribute("href")));
}

bool DirectoryViewCell::CanExpand() const {
    return Answers(m_html.As<Expandable>(), &Expandable::get_CanExpand);
}

bool DirectoryViewCell::CanCollapse() const {
    return Answers(m_html.As<Expandable>(), &Expandable::get_CanCollapse);
}

void DirectoryViewCell::Activate() {
    if (CanExpand())
        SetExpanded(true);
    else if (CanCollapse())
        SetExpanded(false);
    else if (!Click({}))
        FollowDefaultLink();
}

void DirectoryViewCell::SetExpanded(bool expanded) {
    const auto controller = m_html.As<Expandable>();
    if (!controller)
        return;

    // Before the call, for most controllers update their cell themselves, and some have it laid out at once.
    Update();
    const HRESULT result = expanded ? controller->Expand() : controller->Collapse();
    if (Succeeds(result, "Expand or Collapse") && m_host)
        m_host->RevealCell(*this);
}
