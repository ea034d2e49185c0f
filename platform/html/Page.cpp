#include "platform/html/Page.h"

#include "platform/Rect.h"
#include "platform/drawing/Picture.h"
#include "platform/html/tree/Ascii.h"
#include "platform/html/tree/Markup.h"
#include "platform/html/tree/Parser.h"
#include "platform/system/FreeMemory.h"

#include <utility>

namespace Platform::Html {
namespace {

/// Some screens full of cards.
constexpr std::size_t kMostKeptElements = 1500;
constexpr std::size_t kFewestKeptLayouts = 4;

/// Of a page's picture files and their pixels together: a small file can be a large picture, and have many names.
constexpr std::size_t kMostPictureBytes = 384 << 20;
/// From here on photos are shown coarsely, so that there is room for an album.
constexpr std::size_t kMostFineBytes = 256 << 20;
/// More than one photo has. A page that had so many leaves none of them in memory.
constexpr std::size_t kManyPictureBytes = 72 << 20;
constexpr std::size_t kBytesInPixel = 4;

/// With an empty base, and for an address with a scheme or from the root, the address stays as it is.
std::string JoinUrl(const std::string& base, const std::string& url) {
    if (url.starts_with('/') || url.find(':') != url.npos)
        return url;
    return base.substr(0, base.find_last_of("/\\") + 1) + url;
}

class Raised {
public:
    explicit Raised(bool& flag) : m_flag(flag), m_before(std::exchange(flag, true)) {}
    ~Raised() { m_flag = m_before; }

private:
    bool& m_flag;
    bool m_before;
};

std::vector<RECT> Geometry(const Layout& layout) {
    std::vector<RECT> places;
    for (const Box* box : layout.Boxes())
        places.push_back(LocationOf(*box, HtmlBox::Border));
    return places;
}

/// How far a window must move to show a span, or the start of one that is too long.
int DistanceToShow(int start, int end, int windowStart, int windowEnd) {
    return std::min(start - windowStart, std::max(0, end - windowEnd));
}

} // namespace

Page::Page(bool forPaper, Notify notify) : m_forPaper(forPaper), m_notify(std::move(notify)) {}

Page::~Page() {
    DropLayout();
    if (m_shown && m_pictureBytes > kManyPictureBytes) { // one that only measured leaves them to that which shows them
        Picture::ForgetUnused();
        ReturnFreeMemory();
    }
    if (m_root)
        m_root->EditExtras().page = nullptr;
}

std::list<Page*>& Page::LaidOutPages() {
    // Never destroyed: a view in static storage may end at any point of the exit.
    static auto& pages = *new std::list<Page*>;
    return pages;
}

void Page::SetMedia(std::string_view media) {
    m_media = ToLower(media);
    OnTreeChanged();
}

bool Page::Load(std::string_view bytes, std::string_view baseUrl) {
    if (m_root)
        m_root->EditExtras().page = nullptr;
    const std::string html = DecodeMarkup(bytes);
    m_root = html.empty() ? nullptr : ParseDocument(html);
    const bool loaded = m_root != nullptr;
    if (loaded)
        m_root->EditExtras().page = this;
    m_baseUrl = baseUrl;
    m_revealed.reset();
    OnTreeChanged();
    Send({kHtmlDocumentComplete});
    return loaded;
}

void Page::SetViewport(const Viewport& viewport) {
    if (viewport == std::exchange(m_viewport, viewport))
        return;
    m_tooComplex = false;
    m_mustReveal = true;
}

std::shared_ptr<Layout> Page::CurrentLayout() {
    if (!m_root || m_busy || m_tooComplex)
        return nullptr;
    const Raised busy(m_busy);
    const unsigned changeCount = m_changeCount;
    try {
        const auto layout = m_layout ? m_layout : MakeLayout();
        layout->Arrange(m_viewport);
        if (std::exchange(m_mustReveal, false))
            ApplyReveal(*layout);
        if (changeCount == m_changeCount)
            KeepLayout(layout);
        return layout;
    } catch (const LayoutTooCostly&) {
        DropLayout();
        m_tooComplex = true;
        return nullptr;
    } catch (...) {
        DropLayout();
        throw;
    }
}

std::shared_ptr<const Cascade> Page::CurrentCascade() {
    if (!m_cascade) {
        const NodePtr root = m_root;
        m_cascade = std::make_shared<Cascade>(
            *root, m_media, [this](const std::string& url) { return Fetch(url, HtmlDataType::Style); });
    }
    return m_cascade;
}

std::shared_ptr<Layout> Page::MakeLayout() {
    const NodePtr root = m_root;
    m_pictureBytes = 0;
    auto loadPicture = [this](const std::string& url) -> std::shared_ptr<Picture> {
        if (m_pictureBytes >= kMostPictureBytes)
            return nullptr;
        const std::string file = Fetch(url, HtmlDataType::Image);
        auto picture = Picture::Decode(file, m_pictureBytes >= kMostFineBytes);
        m_pictureBytes += file.size() + (picture ? kBytesInPixel * picture->Size().cx * picture->Size().cy : 0);
        if (!picture && !file.empty()) // to find out that it is damaged may take as long as to read a large one
            m_pictureBytes += kMostPictureBytes / 16;
        return picture;
    };

    auto layout = std::make_shared<Layout>(root, *CurrentCascade(), m_forPaper, std::move(loadPicture));
    for (const Box* box : layout->Boxes())
        AttachBehavior(*box->node, box->style->behavior);
    return layout;
}

void Page::KeepLayout(std::shared_ptr<Layout> layout) {
    std::list<Page*>& pages = LaidOutPages();
    if (m_layout) {
        pages.splice(pages.begin(), pages, m_placeInLaidOut);
        return;
    }
    m_layout = std::move(layout);
    m_placeInLaidOut = pages.insert(pages.begin(), this);

    std::size_t elements = 0;
    for (const Page* page : pages)
        elements += page->m_layout->ElementCount();
    while (elements > kMostKeptElements && pages.size() > kFewestKeptLayouts) {
        elements -= pages.back()->m_layout->ElementCount();
        pages.back()->DropLayout();
    }
}

void Page::DropLayout() {
    if (m_layout)
        LaidOutPages().erase(m_placeInLaidOut);
    m_layout.reset();
    m_tooComplex = false;
    ++m_changeCount;
}

void Page::AttachBehavior(Node& element, std::string_view name) const {
    if (name == element.Extras().behaviorName)
        return;
    NodeExtras& extras = element.EditExtras();
    std::erase(extras.handlers, std::exchange(extras.behavior, nullptr));
    extras.behaviorName = name;
    HtmlBehaviorRequest request{{kHtmlAttachBehavior}, HtmlElement(element.shared_from_this()), std::string(name)};
    if (name.empty() || !m_notify(request) || !request.handler)
        return;
    extras.behavior = request.handler;
    extras.handlers.push_back(request.handler);
}

std::string Page::Fetch(const std::string& url, HtmlDataType type) const {
    HtmlDataRequest request{{kHtmlLoadData}, JoinUrl(m_baseUrl, url), type};
    m_notify(request);
    request.code = kHtmlDataLoaded;
    m_notify(request);
    return std::move(request.data);
}

std::optional<std::string> Page::StyleOf(const Node& element, const std::string& name) {
    const std::string declarations = CurrentCascade()->DeclarationsOf(element);
    const auto origin = Style::Origin(m_forPaper);
    const std::string* value = origin->Child(declarations).Find(name);
    return value ? std::optional(*value) : std::nullopt;
}

void Page::OnTreeChanged() {
    m_cascade.reset();
    DropLayout();
    Invalidate();
}

void Page::OnStyleSet(const Node& element, std::string_view name) {
    const bool mayFollow = m_layout && m_cascade && !m_busy && IsOneOf(name, {"width", "min-width"});
    if (!mayFollow || !m_layout->FollowNewWidth(element, *m_cascade))
        DropLayout();
    Invalidate();
}

void Page::ChangeStates(const NodeStates& states) {
    const auto change = [&] {
        for (const auto& [element, state] : states)
            element->SetState(state);
    };
    const NodePtr root = m_root;
    const auto layout = CurrentLayout();
    if (!layout) {
        change();
        return;
    }
    const auto cascade = CurrentCascade();
    const Cascade::Matches before = cascade->DynamicMatches(*root, states);
    change();
    Cascade::Matches differences;
    std::ranges::set_symmetric_difference(before, cascade->DynamicMatches(*root, states),
                                          std::inserter(differences, differences.end()));
    if (!differences.empty())
        Restyle(*layout, *cascade, differences);
}

void Page::Restyle(Layout& layout, const Cascade& cascade, const Cascade::Matches& changed) {
    std::shared_ptr<Layout> newLayout;
    const Layout* current = &layout;
    const bool isSameLayout =
        std::ranges::all_of(changed, [&](const auto& match) { return layout.FollowNewLook(*match.first, cascade); });
    if (!isSameLayout) {
        const std::vector<RECT> oldPlaces = Geometry(layout);
        DropLayout();
        newLayout = CurrentLayout();
        if (!newLayout || Geometry(*newLayout) != oldPlaces) {
            Invalidate();
            return;
        }
        current = newLayout.get();
    }
    RECT area{};
    for (const auto& [element, rule] : changed) {
        const Box* box = current->Find(*element);
        const RECT place = box ? LocationOf(*box, HtmlBox::Border) : RECT{};
        UnionRect(&area, &area, &place);
    }
    Send(HtmlRefreshRequest{{kHtmlRefreshArea}, area});
}

bool Page::Scroll(Box& box, POINT position) {
    m_revealed.reset();
    const POINT before = ScrollInfoOf(box).position;
    ScrollTo(box, position);
    const POINT after = ScrollInfoOf(box).position;
    // A view that has no size yet cannot tell how far it will be able to scroll.
    box.node->EditExtras().scroll = m_viewport.height ? after : position;
    if (after != before)
        Invalidate();
    return after != before;
}

void Page::Reveal(const NodePtr& element) {
    m_revealed = element;
    m_mustReveal = true;
    if (m_viewport.height)
        CurrentLayout();
    Invalidate();
}

void Page::ApplyReveal(Layout& layout) {
    const NodePtr element = m_revealed.lock();
    const Box* target = element ? layout.Find(*element) : nullptr;
    for (Box* box = target ? target->frame : nullptr; box; box = box->frame) {
        const RECT place = LocationOf(*target, HtmlBox::Border);
        const RECT window = ScrollWindowOf(*box);
        const POINT position = ScrollInfoOf(*box).position;
        ScrollTo(*box, {position.x + DistanceToShow(place.left, place.right, window.left, window.right),
                        position.y + DistanceToShow(place.top, place.bottom, window.top, window.bottom)});
        box->node->EditExtras().scroll = ScrollInfoOf(*box).position;
    }
}

void Page::OnShown() {
    m_shown = true;
    m_stale = false;
}

void Page::Invalidate() {
    if (m_shown && !std::exchange(m_stale, true))
        RepeatInvalidation();
}

void Page::RepeatInvalidation() {
    const RECT view{0, 0, m_viewport.width.value_or(0), m_viewport.height.value_or(0)};
    if (m_stale)
        Send(HtmlRefreshRequest{{kHtmlRefreshArea}, view});
}

} // namespace Platform::Html
