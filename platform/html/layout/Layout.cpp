#include "platform/html/layout/Layout.h"

#include "platform/Rect.h"
#include "platform/html/layout/BoxBuilder.h"

#include <utility>

namespace Platform::Html {
namespace {

// Each level of nested tables triples the work on what is inside it.
constexpr std::int64_t kSpareSteps = 150'000;
constexpr std::int64_t kStepsPerElement = 40;

/// A bar narrows its box, which can make a box inside it need one too.
constexpr int kMostPasses = 3;

const litehtml::web_color kCanvasColour(0xFF, 0xFF, 0xFF);

/// What the scrolling boxes around it leave to be seen of a box's bars.
RECT VisiblePart(const Box& box, RECT area) {
    for (const Box* outer = box.ParentBox(); outer; outer = outer->ParentBox()) {
        if (!outer->CanScroll())
            continue;
        const RECT window = outer->ScrollWindow();
        IntersectRect(&area, &area, &window);
    }
    return area;
}

} // namespace

Layout::Layout(const NodePtr& root, const Cascade& cascade, bool forPaper, Container::PictureLoader loadPicture)
    : m_styles(Style::Origin(forPaper)), m_container(forPaper, std::move(loadPicture)) {
    m_document = m_container.MakeDocument([&](const litehtml::document::ptr& document) {
        BoxBuilder builder(document, m_container, cascade);
        auto box = builder.Build(root, *m_styles);
        m_boxes = builder.Boxes();
        m_elementCount = builder.ElementCount();
        return box;
    });
    for (Box* box : m_boxes) {
        if (box->CanScroll())
            m_scrollBoxes.push_back(box);
        if (box->is_body() && box->ParentBox() && !m_body)
            m_body = box;
    }
}

void Layout::Arrange(const Viewport& viewport) {
    if (m_arranged && viewport == m_container.viewport)
        return;
    m_arranged = true;
    m_container.viewport = viewport;
    m_container.Allow(kSpareSteps + kStepsPerElement * static_cast<std::int64_t>(m_elementCount));
    for (Box* box : m_scrollBoxes)
        box->ForgetScrollBars();

    Place(viewport.width ? *viewport.width : LeastWidth());
    for (Box* box : m_scrollBoxes)
        box->ScrollTo(box->Source().Extras().scroll);
}

bool Layout::FollowNewWidth(const Node& element, const Cascade& cascade) {
    if (!m_body || &m_body->Source() != &element || m_body->get_display() != litehtml::display_block)
        return false;
    m_body->ChangeStyle(m_body->ParentBox()->OwnStyle().Child(cascade.DeclarationsOf(element)));
    m_arranged = false;
    return true;
}

int Layout::LeastWidth() {
    if (m_body && !m_body->FollowsParentWidth())
        return 1;
    m_container.measuring = true;
    const int width = Root().render(0, 0, 1);
    m_container.measuring = false;
    return std::clamp(width, 1, kFarthestCoordinate);
}

void Layout::Place(int width) {
    bool needsRoom = true;
    for (int pass = 0; needsRoom && pass < kMostPasses; ++pass) {
        m_document->render(width);
        needsRoom = false;
        for (Box* box : m_scrollBoxes)
            needsRoom |= box->UpdateScrollBars();
    }
}

Box* Layout::Find(const Node& node) const {
    if (&node == &Root().Source())
        return &Root();
    if (m_boxOfNode.empty()) {
        for (Box* box : m_boxes)
            m_boxOfNode[&box->Source()] = box;
    }
    const auto found = m_boxOfNode.find(&node);
    return found == m_boxOfNode.end() ? nullptr : found->second;
}

Box* Layout::BoxAt(POINT point) const {
    if (const RECT view = Root().Location(HtmlBox::Margin); !PtInRect(&view, point))
        return nullptr;
    if (const auto bar = ScrollBarAt(point))
        return bar->first;
    Box* box = Box::Around(Root().get_element_by_point(point.x, point.y, point.x, point.y).get());
    return box ? box : &Root();
}

std::optional<std::pair<Box*, ScrollBar>> Layout::ScrollBarAt(POINT point) const {
    for (Box* box : m_scrollBoxes) {
        for (const bool vertical : {true, false}) {
            const auto bar = box->Bar(vertical);
            if (const RECT area = bar ? VisiblePart(*box, bar->Area()) : RECT{}; PtInRect(&area, point))
                return std::pair(box, *bar);
        }
    }
    return std::nullopt;
}

void Layout::Draw(Painter& painter) {
    const RECT visible = painter.Visible();
    if (IsRectEmpty(&visible))
        return;
    DrawCanvas(painter);
    // A behaviour may draw this very page again, into another context.
    Painter* const outer = std::exchange(m_container.painter, &painter);
    const litehtml::position clip(visible.left, visible.top, Width(visible), Height(visible));
    m_document->draw(0, 0, 0, &clip);
    m_container.painter = outer;
    DrawScrollBars(painter);
}

/// Unless the root says otherwise, the body's colour fills the view, over white on screen.
void Layout::DrawCanvas(Painter& painter) const {
    if (Root().OwnStyle().Find("background-color"))
        return;
    if (!m_container.IsForPaper())
        painter.Fill(painter.Visible(), kCanvasColour);
    if (const litehtml::background* background = m_body ? m_body->get_background() : nullptr)
        painter.Fill(painter.Visible(), background->m_color);
}

void Layout::DrawScrollBars(Painter& painter) const {
    for (const Box* box : m_scrollBoxes) {
        for (const bool vertical : {true, false}) {
            if (const auto bar = box->Bar(vertical)) {
                painter.PushClip(VisiblePart(*box, bar->Area()));
                bar->Draw(painter);
                painter.PopClip();
            }
        }
    }
}

} // namespace Platform::Html
