#include "platform/windows/drive/ScreenReader.h"

#include "platform/drawing/raster/Blending.h"
#include "platform/windows/WindowPlane.h"
#include "platform/windows/display/FrontBuffer.h"
#include "platform/windows/drive/TextAssembly.h"
#include "platform/windows/tree/Window.h"

namespace Platform {
namespace {

/// What dialogs give to the controls that need no id.
constexpr WORD kIdOfLabels = 0xFFFF;

/// A window of any level, as it was when the tree was looked at.
struct Pane {
    HWND handle;
    RECT rect;      ///< Of the client area.
    Region visible; ///< With what its children and translucent windows cover.
    WindowPart self;
};

struct TopLevel {
    ShownWindow shown;
    bool translucent;
    std::shared_ptr<FrontBuffer> pixels;
    std::vector<Pane> panes; ///< Parents before their children, lower siblings before upper ones.
};

void CollectPanes(const Window& window, Region visible, std::vector<Pane>& panes) {
    const auto origin = Widen(ScreenOrigin(window));
    const RECT rect = Shifted(window.ClientRect(), origin);
    visible.Intersect(Shifted(window.ShownClientRect(), origin));
    WindowPart self{.rect = window.ClientRect(),
                    .enabled = IsEnabledWithAncestors(window),
                    .focused = window.queue->focus == window.handle};
    if (window.parent && window.id && static_cast<WORD>(window.id) != kIdOfLabels)
        self.id = static_cast<int>(window.id);
    panes.push_back({window.handle, rect, visible, self});

    // What is seen through a child, as the controls in a group box are, counts as lying on it.
    std::vector<const Window*> children(window.children.begin(), window.children.end());
    std::ranges::stable_partition(children, &Window::Covers);

    const std::size_t firstChild = panes.size();
    for (const Window* child : children) {
        if (!child->HasVisibleStyle())
            continue;
        const std::size_t start = panes.size();
        CollectPanes(*child, visible, panes);
        if (child->Covers())
            visible.Subtract(Shifted(child->rect, {rect.left, rect.top}));
        std::rotate(panes.begin() + firstChild, panes.begin() + start, panes.end());
    }
}

std::vector<TopLevel> CollectTopLevels() {
    const SIZE screen = TheDisplay().ScreenSize();
    Region uncovered = RECT{0, 0, screen.cx, screen.cy};
    std::vector<TopLevel> levels;
    const Lock lock = LockScheduler();
    for (const Window* window : Screen().windows) {
        if (!IsOnScreen(*window) || !window->frame.front)
            continue;
        const bool hasTitleBar = (window->style & WS_CAPTION) == WS_CAPTION;
        TopLevel& level = levels.emplace_back(ShownWindow{window->handle, window->rect, hasTitleBar, window->text},
                                              (window->exStyle & WS_EX_LAYERED) != 0, window->frame.front);
        CollectPanes(*window, uncovered, level.panes);
        if (!level.translucent)
            uncovered.Subtract(window->rect);
    }
    return levels;
}

bool Veils(const TopLevel& level, POINT point) {
    if (!level.translucent || !PtInRect(&level.shown.rect, point))
        return false;
    const Point unit{point.x - level.shown.rect.left, point.y - level.shown.rect.top};
    bool veils = false;
    level.pixels->Read([&](const Surface& pixels) {
        const Point inside = Scaled(unit, pixels.fineness);
        veils =
            Extent{inside, inside}.IsInside(pixels.Bounds()) && AlphaOf(pixels.Row(inside.y)[inside.x]) > kOpaque / 2;
    });
    return veils;
}

using Above = std::span<const TopLevel>;

bool Shows(const Pane& pane, Above above, POINT point) {
    return pane.visible.Contains(point) &&
           std::ranges::none_of(above, [&](const TopLevel& level) { return Veils(level, point); });
}

std::vector<ShownText> TextsOf(const TopLevel& level, Above above) {
    std::vector<Letter> letters;
    Fineness fineness;
    level.pixels->Read([&](const Surface& pixels) {
        letters = Letters::Legible(pixels);
        fineness = pixels.fineness;
    });
    for (Letter& letter : letters) {
        letter.cell = Shifted(Unscaled(letter.cell, fineness), {level.shown.rect.left, level.shown.rect.top});
        for (int* blank : {&letter.blankBefore, &letter.blankAfter})
            *blank = *blank ? std::max(Narrow(fineness.ToUnits(*blank)), 1) : 0;
    }
    std::erase_if(letters, [&](const Letter& letter) { return !Shows(level.panes[0], above, MiddleOf(letter.cell)); });
    return AssembleTexts(std::move(letters));
}

/// Sends the message to each pane on its own thread, with its own copy of the question as lParam.
template <class Question>
std::map<HWND, Question> AskAll(const std::vector<TopLevel>& levels, UINT message, const Question& question,
                                const std::function<void()>& settle) {
    const auto answers = std::make_shared<std::map<HWND, Question>>(); // guarded by the scheduler's lock
    const auto ask = [=](HWND window) {
        Question answer = question;
        CallProcedure(window, message, 0, reinterpret_cast<LPARAM>(&answer));
        const Lock lock = LockScheduler();
        (*answers)[window] = std::move(answer);
    };
    for (const TopLevel& level : levels)
        for (const Pane& pane : level.panes)
            if (!pane.visible.IsEmpty())
                ChangeWindow(pane.handle,
                             [&](Window& window) { PostCall(*window.queue, std::bind(ask, pane.handle)); });
    settle();
    const Lock lock = LockScheduler();
    return *answers;
}

/// The window itself, and then what it has told.
WindowParts AllParts(const Pane& pane, const WindowParts& told) {
    WindowParts parts{pane.self};
    for (WindowPart part : told) {
        WindowPart& self = parts.front();
        part.enabled &= pane.self.enabled;
        const bool named = (part.id && part.id != self.id) || !part.link.empty() || !part.anchor.empty();
        if (part.rect != self.rect || named || !self.tag.empty()) {
            parts.push_back(std::move(part));
            continue;
        }
        self.tag = part.tag;
        self.checked = part.checked;
        self.enabled = part.enabled;
        self.focused |= part.focused;
    }
    return parts;
}

std::optional<ShownPart> Shown(const WindowPart& part, const Pane& pane, Above above) {
    Region area = Shifted(part.rect, {pane.rect.left, pane.rect.top});
    area.Intersect(pane.visible);
    if (area.IsEmpty())
        return std::nullopt;
    ShownPart shown{part, MiddleOf(area.Bounds())};
    shown.rect = area.Bounds();
    const auto size = [](const RECT& rect) { return Width(rect) * Height(rect); };
    if (!area.Contains(shown.middle))
        shown.middle = MiddleOf(std::ranges::max(area.Rects(), {}, size));
    return Shows(pane, above, shown.middle) ? std::optional(shown) : std::nullopt;
}

} // namespace

std::vector<ShownWindow> ReadShownWindows(const std::function<void()>& settle) {
    const std::vector<TopLevel> levels = CollectTopLevels();
    std::map<HWND, WindowParts> told = AskAll(levels, WM_GETPARTS, WindowParts(), settle);

    std::vector<ShownWindow> windows;
    for (const TopLevel& level : levels) {
        const Above above(levels.data(), &level);
        ShownWindow& window = windows.emplace_back(level.shown);
        window.texts = TextsOf(level, above);
        for (const Pane& pane : level.panes)
            for (const WindowPart& part : AllParts(pane, told[pane.handle]))
                if (std::optional<ShownPart> shown = Shown(part, pane, above))
                    window.parts.push_back(std::move(*shown));
    }
    return windows;
}

std::optional<ShownPlane> ReadShownPlane(POINT point, const std::function<void()>& settle) {
    const std::vector<TopLevel> levels = CollectTopLevels();
    std::map<HWND, WindowPlane> told = AskAll(levels, WM_GETPLANE, WindowPlane{point}, settle);
    for (const TopLevel& level : levels) {
        for (const Pane& pane : level.panes) {
            const WindowPlane& plane = told[pane.handle];
            if (!plane.place)
                continue;
            const POINT place{Narrow(Coordinate{pane.rect.left} + plane.place->x),
                              Narrow(Coordinate{pane.rect.top} + plane.place->y)};
            const bool shows = Shows(pane, Above(levels.data(), &level), place);
            return ShownPlane{plane.scale, shows ? std::optional(place) : std::nullopt};
        }
    }
    return std::nullopt;
}

} // namespace Platform
