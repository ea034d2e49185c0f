#include "platform/html/HtmlPrintDocument.h"

#include "platform/html/Page.h"
#include "platform/html/paint/Painter.h"

using namespace Platform::Html;

namespace {

constexpr std::size_t kMostPages = 10'000;

Slice PageAfter(const std::vector<Slice>& slices, const Cutter& cutter) {
    if (slices.empty())
        return {0, 0, -kFarthestCoordinate};
    return {cutter.NextTop(slices.back()), 0, slices.back().bottom};
}

/// Adds the pages that follow those which are there.
void CutIntoPages(std::vector<Slice>& slices, const Cutter& cutter, int pageHeight,
                  const HtmlPrintDocument::PageCallback& ask) {
    for (Slice page = PageAfter(slices, cutter); slices.empty() || page.top < cutter.End();
         page = PageAfter(slices, cutter)) {
        if (slices.size() == kMostPages)
            return slices.clear();
        const int proposed = cutter.CutNear(page.top + pageHeight, page.top) - page.top;
        UINT height = proposed;
        if (ask)
            ask(static_cast<UINT>(slices.size()), page.top, height);
        const bool isSound = height > 0 && height <= 2 * kFarthestCoordinate;
        page.bottom = cutter.CutNear(page.top + (isSound ? static_cast<int>(height) : proposed), page.top);
        slices.push_back(page);
    }
}

} // namespace

HtmlPrintDocument::HtmlPrintDocument(std::string_view media)
    : m_page(std::make_unique<Page>(
          true, [this](HtmlNotification& notification) { return m_callback ? m_callback(notification) : 0; })) {
    m_page->SetMedia(media);
}

HtmlPrintDocument::~HtmlPrintDocument() = default;

bool HtmlPrintDocument::Load(std::string_view bytes, std::string_view baseUrl) {
    m_slices.clear();
    m_size = {};
    return m_page->Load(bytes, baseUrl);
}

HtmlElement HtmlPrintDocument::Root() const {
    return HtmlElement(m_page->Root());
}

int HtmlPrintDocument::LeastWidth() {
    m_slices.clear();
    m_size = {};
    m_page->SetViewport({});
    const auto layout = m_page->CurrentLayout();
    return layout ? ScrollInfoOf(layout->Root()).content.cx : 0;
}

int HtmlPrintDocument::Measure(int viewWidth, SIZE page, int keptPages) {
    std::vector<Slice> slices = std::exchange(m_slices, {});
    slices.resize(std::clamp<std::size_t>(keptPages, 0, slices.size()));
    m_size = {};
    if (viewWidth <= 0 || viewWidth > kFarthestCoordinate || page.cx <= 0 || page.cy <= 0)
        return 0;
    m_page->SetViewport({viewWidth, std::nullopt});
    const auto layout = m_page->CurrentLayout();
    if (!layout)
        return 0;
    m_size = ScrollInfoOf(layout->Root()).content;
    m_viewWidth = viewWidth;
    m_scale = static_cast<double>(page.cx) / viewWidth;
    const auto pageHeight = static_cast<int>(std::clamp<double>(page.cy / m_scale, 1, kFarthestCoordinate));
    CutIntoPages(slices, *layout->PageCutter(), pageHeight, m_pageCallback);
    m_slices = std::move(slices);
    return static_cast<int>(m_slices.size());
}

bool HtmlPrintDocument::Render(HDC dc, POINT corner, int pageIndex) {
    if (!dc || pageIndex < 0 || pageIndex >= std::ssize(m_slices))
        return false;
    const auto layout = m_page->CurrentLayout();
    if (!layout)
        return false;
    const Slice& slice = m_slices[pageIndex];
    Painter painter(dc, corner, m_scale, m_viewWidth, slice, layout->RemainderOfLineAt(slice.top));
    layout->Draw(painter);
    return true;
}
