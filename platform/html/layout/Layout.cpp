#include "platform/html/layout/Layout.h"

#include "platform/Rect.h"
#include "platform/html/boxes/BoxBuilder.h"
#include "platform/html/layout/Blocks.h"
#include "platform/html/layout/IntrinsicWidths.h"
#include "platform/html/layout/Placement.h"
#include "platform/html/paint/BoxPainting.h"
#include "platform/html/paint/Painter.h"

#include <cmath>
#include <ranges>

namespace Platform::Html {
namespace {

// Each level of tables with percentages for heights doubles the work on what is inside it.
constexpr std::size_t kSpareSteps = 150'000;
constexpr std::size_t kStepsPerElement = 40;
constexpr std::size_t kStepsPerLetter = 4; // one word can take thousands of lines

/// A bar narrows its box, which can make it or a box inside it need one more.
constexpr int kMostPasses = 4;

/// No sheet ends with the mere rim of a box.
constexpr int kLeastContentOnSheet = 2;

/// A text that is no higher stays on one sheet.
constexpr int kMostWholeText = 160;

constexpr Colour kCanvasColour{0xFF, 0xFF, 0xFF};

/// For a rectangle of the view that lies in this frame.
RECT VisiblePart(RECT area, const Box* frame) {
    const RECT window = VisibleWindowOf(frame);
    IntersectRect(&area, &area, &window);
    return area;
}

const Box* BlockAround(const Box* box) {
    while (box->kind == Box::Kind::Inline && box->parent)
        box = box->parent;
    return box;
}

} // namespace

Layout::Layout(const NodePtr& root, const Cascade& cascade, bool forPaper, Context::PictureLoader loadPicture)
    : m_forPaper(forPaper), m_styles(Style::Origin(forPaper)), m_context(m_tree, std::move(loadPicture)) {
    BuildBoxes(m_tree, root, cascade, *m_styles);
    for (Box& box : m_tree.boxes) {
        if (box.isMadeUp)
            continue;
        m_boxes.push_back(&box);
        if (box.scrolling)
            m_scrollBoxes.push_back(&box);
        if (!m_body && box.parent && box.node->Is("body"))
            m_body = &box;
    }
}

void Layout::Arrange(const Viewport& viewport) {
    if (m_viewport == viewport)
        return;
    m_viewport = viewport;
    m_display.reset();
    m_cutter.reset();
    m_context.Allow(kSpareSteps + kStepsPerElement * m_tree.elementCount + kStepsPerLetter * m_tree.text.size());
    if (!m_forPaper) {
        for (Box* box : m_scrollBoxes)
            ResetScrollBars(*box);
    }

    Place();
    for (int pass = 1; pass < kMostPasses && !m_forPaper && AddScrollBars(); ++pass)
        Place();
    for (Box* box : m_scrollBoxes)
        ScrollTo(*box, box->node->Extras().scroll);
}

void Layout::Place() {
    Box& root = Root();
    const auto [width, height] = *m_viewport;
    root.edges = EdgesOf(root, width.value_or(0));
    root.width =
        width ? *width : Checked(std::ceil(ContentWidths(m_context, root).least + root.edges.RimWidth() - kSlack));
    LayOutContent(m_context, root, SpaceInside(root, {}, height));
    root.height = height ? *height : root.contentHeight + root.edges.RimHeight();
    PlaceOnPage(m_context, root);

    const SIZE content = root.scrolling->content;
    root.place = {0, 0, width.value_or(content.cx + BarRoom(root, true)),
                  height.value_or(content.cy + BarRoom(root, false))};
}

bool Layout::AddScrollBars() {
    bool added = false;
    for (Box* box : m_scrollBoxes)
        added |= AddNeededScrollBars(*box);
    return added;
}

bool Layout::FollowNewWidth(const Node& element, const Cascade& cascade) {
    if (!m_body || m_body->node.get() != &element || m_body->parent != &Root())
        return false;
    m_body->style = &Root().style->Child(cascade.DeclarationsOf(element));
    Root().contentWidths.reset();
    m_viewport.reset();
    return true;
}

bool Layout::FollowNewLook(const Node& element, const Cascade& cascade) {
    const Box* const top = Find(element);
    if (!top || !top->parent)
        return false;
    const auto isInTop = [&](const Box& box) {
        const Box* around = &box;
        while (around && around != top)
            around = around->parent;
        return around != nullptr;
    };
    std::unordered_map<const Box*, Style*> styles;
    // The parts that are made up to complete a table have no say in the styles of what they hold.
    const auto styleOf = [&](const Box* box) {
        while (box->isMadeUp)
            box = box->parent;
        const auto found = styles.find(box);
        return found == styles.end() ? box->style : found->second;
    };
    const auto first = std::ranges::find(m_tree.boxes, top, [](const Box& box) { return &box; });
    for (auto box = first; box != m_tree.boxes.end() && isInTop(*box); ++box) {
        Style& style =
            styleOf(box->parent)->Child(box->isMadeUp ? "display:block" : cascade.DeclarationsOf(*box->node));
        if (!TakeSamePlace(*box->style, style))
            return false;
        styles[&*box] = &style;
    }
    for (auto box = first; box != m_tree.boxes.end() && styles.contains(&*box); ++box)
        box->style = styles[&*box];
    return true;
}

std::shared_ptr<const DisplayList> Layout::Display() const {
    if (!m_display) {
        std::size_t most = 0;
        for (const Box& box : m_tree.boxes)
            most += 1 + box.fragments.size();
        m_display = std::make_shared<DisplayList>(MakeDisplayList(Root(), most));
    }
    return m_display;
}

Box* Layout::Find(const Node& node) const {
    if (&node == Root().node.get())
        return &Root();
    if (m_boxOfNode.empty()) {
        for (Box* box : m_boxes)
            m_boxOfNode[box->node.get()] = box;
    }
    const auto found = m_boxOfNode.find(&node);
    return found == m_boxOfNode.end() ? nullptr : found->second;
}

Box* Layout::BoxAt(POINT point) const {
    if (!PtInRect(&Root().place, point))
        return nullptr;
    if (const auto bar = ScrollBarAt(point))
        return bar->first;
    const auto list = Display();
    for (const DisplayItem& item : *list | std::views::reverse) {
        const RECT place = InView(item.place, item.frame);
        if (item.kind == DisplayItem::Kind::Marker || !PtInRect(&place, point))
            continue;
        if (const RECT window = VisibleWindowOf(item.frame); PtInRect(&window, point))
            return item.box;
    }
    return &Root();
}

std::optional<std::pair<Box*, ScrollBar>> Layout::ScrollBarAt(POINT point) const {
    for (Box* box : m_scrollBoxes) {
        for (const bool vertical : {true, false}) {
            const auto bar = BarOf(*box, vertical);
            if (const RECT area = bar ? VisiblePart(bar->Area(), box->frame) : RECT{}; PtInRect(&area, point))
                return std::pair(box, *bar);
        }
    }
    return std::nullopt;
}

std::vector<HtmlShownElement> Layout::ShownElements() const {
    std::unordered_map<const Box*, RECT> areas;
    const auto list = Display();
    for (const DisplayItem& item : *list) {
        const RECT area = VisiblePart(InView(item.place, item.frame), item.frame);
        if (item.kind != DisplayItem::Kind::Surface || IsRectEmpty(&area))
            continue;
        // An inline element that holds nothing but blocks shows through them.
        const Box* box = item.box;
        while (areas.emplace(box, area).second && box->parent && box->parent->kind == Box::Kind::Inline)
            box = box->parent;
    }

    std::vector<HtmlShownElement> shown;
    for (const Box* box : m_boxes) {
        if (const auto area = areas.find(box); area != areas.end())
            shown.push_back({HtmlElement(box->node), area->second});
    }
    return shown;
}

std::shared_ptr<const Cutter> Layout::PageCutter() const {
    if (!m_cutter)
        m_cutter = std::make_shared<Cutter>(Bands(), EndOfContent());
    return m_cutter;
}

/// Only margins lie below it.
int Layout::EndOfContent() const {
    // The root holds the margins, and other boxes may reach out of its sight.
    int end = 0;
    for (const Box* box : m_boxes | std::views::drop(1))
        end = std::max<int>(end, box->place.bottom);
    return std::min<int>(end, ScrollInfoOf(Root()).content.cy);
}

/// The rows that should stay on one sheet.
std::vector<Band> Layout::Bands() const {
    std::vector<Band> bands;
    std::unordered_map<const Box*, Band> texts;
    const auto list = Display();
    for (const DisplayItem& item : *list) {
        const RECT& place = item.place;
        const bool isText = item.kind == DisplayItem::Kind::Text;
        if (isText) {
            Band& text = texts.try_emplace(BlockAround(item.box), place.top, place.bottom, false).first->second;
            text = {std::min<int>(text.top, place.top), std::max<int>(text.bottom, place.bottom), false};
        }
        const int contentTop = place.top + static_cast<int>(item.box->edges.RimTop());
        if (isText || item.box->kind == Box::Kind::Replaced)
            bands.push_back({place.top, place.bottom, isText});
        else if (item.box->kind != Box::Kind::Inline)
            bands.push_back({place.top, std::min(place.bottom, contentTop + kLeastContentOnSheet), false});
    }
    for (const auto& [block, text] : texts) {
        if (text.bottom - text.top <= kMostWholeText)
            bands.push_back(text);
    }
    return bands;
}

float Layout::RemainderOfLineAt(int row) const {
    const DisplayItem* first = nullptr;
    const auto list = Display();
    for (const DisplayItem& item : *list) {
        const int top = item.place.top;
        if (item.kind == DisplayItem::Kind::Text && top >= row && (!first || top < first->place.top))
            first = &item;
    }
    return first ? first->remainder.y : 0;
}

void Layout::Draw(Painter& painter) {
    if (const RECT visible = painter.Visible(); IsRectEmpty(&visible))
        return;
    DrawCanvas(painter);
    DrawDisplayList(painter, m_context, *Display());
    DrawScrollBars(painter);
}

/// Unless the root says otherwise, the body's colour fills the view, over white on screen.
void Layout::DrawCanvas(Painter& painter) const {
    if (Root().style->Find("background-color"))
        return;
    if (!m_forPaper)
        painter.Fill(painter.Visible(), kCanvasColour);
    if (m_body && m_body->style->background.repeat != Repeat::Expand)
        painter.Fill(painter.Visible(), m_body->style->background.colour);
}

void Layout::DrawScrollBars(Painter& painter) const {
    for (const Box* box : m_scrollBoxes) {
        for (const bool vertical : {true, false}) {
            if (const auto bar = BarOf(*box, vertical)) {
                painter.PushClip(VisiblePart(bar->Area(), box->frame));
                bar->Draw(painter);
                painter.PopClip();
            }
        }
    }
}

} // namespace Platform::Html
