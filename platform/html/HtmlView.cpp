#include "platform/html/HtmlView.h"

#include "platform/html/Mouse.h"
#include "platform/html/paint/Painter.h"
#include "platform/sync/Clock.h"

using namespace Platform::Html;

namespace {

constexpr UINT kAnimationTimer = 2;
constexpr UINT kShortestFrame = 20;

} // namespace

HtmlView::HtmlView()
    : m_page(std::make_unique<Page>(
          false, [this](HtmlNotification& notification) { return m_callback ? m_callback(*this, notification) : 0; })),
      m_mouse(std::make_unique<Mouse>(*m_page)) {}

HtmlView::~HtmlView() = default;

void HtmlView::SetMediaType(std::string_view media) {
    m_page->SetMedia(media);
}

bool HtmlView::Load(std::string_view bytes, std::string_view baseUrl) {
    return m_page->Load(bytes, baseUrl);
}

void HtmlView::Measure(SIZE size) {
    m_page->SetViewport({std::clamp(size.cx, 0, kFarthestCoordinate), std::clamp(size.cy, 0, kFarthestCoordinate)});
}

bool HtmlView::Render(HDC dc, const RECT& area) {
    m_page->OnShown();
    const auto layout = dc ? m_page->CurrentLayout() : nullptr;
    if (!layout)
        return false;
    Painter painter(dc, area);
    layout->Draw(painter);
    if (const UINT delay = painter.NextFrameDelay())
        AwaitFrame(std::max(delay, kShortestFrame));
    return true;
}

void HtmlView::AwaitFrame(UINT delay) {
    const DWORD due = GetTickCount() + delay;
    // What is awaited may be a slower picture that has gone from sight.
    if (m_frameDue && static_cast<int>(due - *m_frameDue) >= 0)
        return;
    m_frameDue = due;
    m_page->Send(HtmlTimerRequest{{kHtmlSetTimer}, kAnimationTimer, delay});
}

HtmlElement HtmlView::Root() const {
    return HtmlElement(m_page->Root());
}

HtmlElement HtmlView::ElementAt(POINT point) const {
    const auto layout = m_page->CurrentLayout();
    const Box* box = layout ? layout->BoxAt(point) : nullptr;
    return HtmlElement(box ? box->node : nullptr);
}

std::vector<HtmlShownElement> HtmlView::ShownElements() const {
    const auto layout = m_page->CurrentLayout();
    return layout ? layout->ShownElements() : std::vector<HtmlShownElement>();
}

bool HtmlView::OnMouse(const HtmlMouseEvent& event) {
    return m_mouse->Handle(event);
}

bool HtmlView::OnTimer(UINT id) {
    if (id != kAnimationTimer || !m_frameDue || static_cast<int>(GetTickCount() - *m_frameDue) < 0)
        return false;
    m_frameDue.reset();
    m_page->Invalidate();
    return true;
}
