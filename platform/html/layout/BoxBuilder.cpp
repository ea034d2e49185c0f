#include "platform/html/layout/BoxBuilder.h"

#include "platform/html/tree/Ascii.h"

#include <charconv>
#include <utility>

#include <litehtml/el_space.h>

namespace Platform::Html {
namespace {

constexpr std::size_t kMostElements = 400'000;
constexpr std::size_t kLongestWord = 256;
constexpr int kWidestSpan = 100;
constexpr int kLastListNumber = 9999;

/// For each cell the library looks through all rows above it.
constexpr std::int64_t kMostGridWork = 400'000'000;

int NumberOf(const Node& element, std::string_view attribute, int largest) {
    int number = 1;
    if (const std::string* text = element.Attribute(attribute))
        std::from_chars(text->data(), text->data() + text->size(), number);
    return std::clamp(number, 1, largest);
}

/// Not in the middle of a character.
std::size_t WordLength(std::string_view text) {
    const auto isContinuation = [](char c) { return (c & 0xC0) == 0x80; };
    std::size_t length = 0;
    while (length < text.size() && !IsBlank(text[length]) && (length < kLongestWord || isContinuation(text[length])))
        ++length;
    return length;
}

/// The foot of a table may be written before its body.
std::vector<NodePtr> InShownOrder(const Node& parent) {
    std::vector<NodePtr> children = parent.Children();
    if (parent.Is("table"))
        std::ranges::stable_partition(children, [](const NodePtr& child) { return !child->Is("tfoot"); });
    return children;
}

bool HoldsOnlyTableParts(const Box& box) {
    return box.get_display() == litehtml::display_table ||
           (IsPlaceless(box) && box.get_display() != litehtml::display_inline);
}

} // namespace

BoxBuilder::BoxBuilder(litehtml::document::ptr document, Container& container, const Cascade& cascade)
    : m_document(std::move(document)), m_container(container), m_cascade(cascade) {}

std::shared_ptr<Box> BoxBuilder::Build(const NodePtr& root, Style& origin) {
    return AddBox(nullptr, root, origin.Child(m_cascade.DeclarationsOf(*root)));
}

std::shared_ptr<Box> BoxBuilder::AddBox(Box* parent, const NodePtr& node, Style& style) {
    Count();
    const bool isReplaced = node->Is("img") || IsCheckBox(*node);
    const std::shared_ptr<Box> box = isReplaced ? std::make_shared<ReplacedBox>(m_document, m_container, node, style)
                                                : std::make_shared<Box>(m_document, m_container, node, style);
    if (parent)
        parent->appendChild(box);
    box->ResolveStyle();
    m_boxes.push_back(box.get());

    const litehtml::style_display display = box->get_display();
    if (display == litehtml::display_table_cell)
        NoteCell(*box);
    if (display == litehtml::display_table_row)
        m_grid = {m_grid.rows + 1, m_grid.columns, 0};
    if (display == litehtml::display_list_item && parent) {
        const int number = NumberOf(parent->Source(), "start", kLastListNumber) + node->Ordinal() - 1;
        box->set_attr("list_index", std::to_string(std::min(number, kLastListNumber)).c_str());
    }

    EndWordAt(*box);
    if (node->Is("table")) {
        const Grid outer = std::exchange(m_grid, {});
        AddChildren(*box);
        m_grid = outer;
    } else if (!isReplaced) {
        AddChildren(*box);
    }
    EndWordAt(*box);
    return box;
}

void BoxBuilder::EndWordAt(const Box& box) {
    if (box.get_display() != litehtml::display_inline || !IsPlaceless(box))
        m_openWord = nullptr;
}

void BoxBuilder::AddChildren(Box& box) {
    const Node& node = box.Source();
    if (const std::string* caption = node.Is("input") ? node.Attribute("value") : nullptr)
        AddText(box, *caption);
    for (const NodePtr& child : InShownOrder(node))
        AddChild(box, child);
}

void BoxBuilder::AddChild(Box& box, const NodePtr& child) {
    if (!child->IsElement())
        return AddText(box, HoldsOnlyTableParts(box) ? Trim(child->Text()) : child->Text());
    Style& style = box.OwnStyle().Child(m_cascade.DeclarationsOf(*child));
    if (style.Get("display") != "none")
        AddBox(&box, child, style);
}

void BoxBuilder::NoteCell(Box& cell) {
    const int columns = NumberOf(cell.Source(), "colspan", kWidestSpan);
    const int rows = NumberOf(cell.Source(), "rowspan", kLastListNumber);
    if (columns > 1)
        cell.set_attr("colspan", std::to_string(columns).c_str());
    if (rows > 1)
        cell.set_attr("rowspan", std::to_string(rows).c_str());

    m_grid.columnsInRow += columns;
    // A cell that reaches down pushes those of later rows aside.
    m_grid.columns = std::max(m_grid.columns + (rows > 1 ? columns : 0), m_grid.columnsInRow);
    if (m_grid.rows * m_grid.rows * m_grid.columns > kMostGridWork ||
        m_grid.rows * m_grid.columns > static_cast<std::int64_t>(kMostElements))
        throw LayoutTooCostly();
}

void BoxBuilder::AddText(Box& parent, std::string_view text) {
    const bool keepsBlanks = parent.get_white_space() >= litehtml::white_space_pre;
    while (!text.empty()) {
        if (!IsBlank(text[0])) {
            AddWord(parent, Take(text, WordLength(text)));
        } else if (keepsBlanks) {
            AddSpace(parent, Take(text, 1));
        } else {
            TakeWhile(text, IsBlank);
            AddSpace(parent, " ");
        }
    }
}

void BoxBuilder::AddWord(Box& parent, std::string_view text) {
    Word& word = AddTextElement<Word>(parent, text);
    if (m_openWord)
        m_openWord->Join(word);
    else
        m_openWord = &word;
}

void BoxBuilder::AddSpace(Box& parent, std::string_view blank) {
    AddTextElement<litehtml::el_space>(parent, blank);
    m_openWord = nullptr;
}

template <class Kind>
Kind& BoxBuilder::AddTextElement(Box& parent, std::string_view text) {
    Count();
    const auto element = std::make_shared<Kind>(std::string(text).c_str(), m_document);
    parent.appendChild(element);
    element->parse_styles(false);
    return *element;
}

void BoxBuilder::Count() {
    if (++m_elementCount > kMostElements)
        throw LayoutTooCostly();
}

} // namespace Platform::Html
