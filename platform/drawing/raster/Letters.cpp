#include "platform/drawing/raster/Letters.h"

#include "platform/drawing/Cells.h"
#include "platform/drawing/PictureText.h"

#include <array>
#include <atomic>
#include <cmath>

namespace Platform {
namespace {

constexpr int kLargestCell = 2048;
constexpr int kChannels = 3;

/// Of 255, between ink and ground in one channel.
constexpr double kLeastContrast = 8;

/// How closely pixels must follow a letter's for it to show through a tint, or inverted.
constexpr double kLeastCorrelation = 0.95;

std::atomic<bool> recording = false;
thread_local int pictureTextDepth = 0;
thread_local std::size_t currentParagraph = 0;

int Channel(Pixel pixel, int channel) {
    return pixel >> channel * 8 & 0xFF;
}

int Brightness(Pixel pixel) {
    return Channel(pixel, 0) + Channel(pixel, 1) + Channel(pixel, 2);
}

int Distance(Pixel a, Pixel b) {
    int distance = 0;
    for (int channel = 0; a != b && channel < kChannels; ++channel)
        distance += std::abs(Channel(a, channel) - Channel(b, channel));
    return distance;
}

Pixel ColourAt(const Surface& surface, int x, int y) {
    return surface.Row(y)[x] & kColourBits;
}

/// A coordinate of one span, in another.
int Rescaled(Coordinate at, Coordinate from, int fromLength, Coordinate to, int toLength) {
    return Narrow(to + DivideDown((at - from) * toLength + fromLength / 2, fromLength).quotient);
}

RECT Rescaled(const RECT& rect, const Area& from, const Area& to) {
    const auto across = [&](int x) { return Rescaled(x, from.corner.x, from.width, to.corner.x, to.width); };
    const auto down = [&](int y) { return Rescaled(y, from.corner.y, from.height, to.corner.y, to.height); };
    return {across(rect.left), down(rect.top), across(rect.right), down(rect.bottom)};
}

class Correlation {
public:
    void Add(double x, double y) {
        ++m_count;
        m_x += x;
        m_y += y;
        m_xx += x * x;
        m_yy += y * y;
        m_xy += x * y;
    }

    /// From 0 to 1, whatever the sign.
    double Strength() const {
        const double spread = (m_count * m_xx - m_x * m_x) * (m_count * m_yy - m_y * m_y);
        return spread > 0 ? std::abs(m_count * m_xy - m_x * m_y) / std::sqrt(spread) : 0;
    }

private:
    double m_count = 0, m_x = 0, m_y = 0, m_xx = 0, m_yy = 0, m_xy = 0;
};

} // namespace

std::vector<Letter> WithoutWhiteSpace(std::span<const Letter> line) {
    std::vector<Letter> letters;
    int blank = 0;
    for (const Letter& letter : line) {
        if (!IsBlank(letter.character)) {
            letters.push_back(
                {letter.character, letter.cell, std::exchange(blank, 0), 0, letters.empty(), false, currentParagraph});
            continue;
        }
        blank += Width(letter.cell);
        if (!letters.empty())
            letters.back().blankAfter = blank;
    }
    if (!letters.empty())
        letters.back().closes = true;
    return letters;
}

void StartRecordingLetters() {
    recording = true;
}

bool RecordsLetters() {
    return recording.load(std::memory_order_relaxed) && pictureTextDepth == 0;
}

TextParagraph::TextParagraph(std::size_t key) : m_outer(std::exchange(currentParagraph, key)) {}

TextParagraph::~TextParagraph() {
    currentParagraph = m_outer;
}

Letters::Imprint::Imprint(const Letter& placed, const RECT& bounds)
    : letter(placed), drawn(bounds), samples(Width(placed.cell) * Height(placed.cell)) {}

Letters::Sample& Letters::Imprint::At(int x, int y) {
    return samples[(y - letter.cell.top) * Width(letter.cell) + x - letter.cell.left];
}

Letters::Role Letters::Imprint::RoleAt(POINT point) const {
    return samples[(point.y - letter.cell.top) * Width(letter.cell) + point.x - letter.cell.left].role;
}

template <class Self, class Visit>
void Letters::Imprint::ForEachKnown(Self& imprint, Visit visit) {
    const RECT& cell = imprint.letter.cell;
    auto* sample = imprint.samples.data();
    for (int y = cell.top; y < cell.bottom; ++y)
        for (int x = cell.left; x < cell.right; ++x, ++sample)
            if (sample->role != Role::Unknown)
                visit(*sample, x, y);
}

/// The samples hold what was there before. Ink is what has changed most.
void Letters::Imprint::FindInk(const Surface& after) {
    int greatest = 0;
    ForEachKnown(*this, [&](const Sample& sample, int x, int y) {
        greatest = std::max(greatest, Distance(sample.colour, ColourAt(after, x, y)));
    });
    ForEachKnown(*this, [&](Sample& sample, int x, int y) {
        const Pixel colour = ColourAt(after, x, y);
        const int change = Distance(sample.colour, colour);
        sample = {colour, change == 0 ? Role::Ground : 2 * change >= greatest ? Role::Ink : Role::Fringe};
    });
}

bool Letters::Imprint::HasInk() const {
    return std::ranges::find(samples, Role::Ink, &Sample::role) != samples.end();
}

bool Letters::Imprint::StandsOut() const {
    std::array<double, kChannels> ink{}, rest{};
    int inkCount = 0, restCount = 0;
    ForEachKnown(*this, [&](const Sample& sample, int, int) {
        const bool isInk = sample.role == Role::Ink;
        ++(isInk ? inkCount : restCount);
        for (int channel = 0; channel < kChannels; ++channel)
            (isInk ? ink : rest)[channel] += Channel(sample.colour, channel);
    });
    for (int channel = 0; inkCount && restCount && channel < kChannels; ++channel)
        if (std::abs(ink[channel] / inkCount - rest[channel] / restCount) >= kLeastContrast)
            return true;
    return false;
}

/// A caret or an underline changes some of the pixels; a selection may change all, but alike.
bool Letters::Imprint::IsOn(const Surface& surface) const {
    int inkBalance = 0, groundBalance = 0;
    bool untouched = true;
    ForEachKnown(*this, [&](const Sample& sample, int x, int y) {
        const bool kept = sample.colour == ColourAt(surface, x, y);
        untouched &= kept;
        if (sample.role != Role::Fringe)
            (sample.role == Role::Ink ? inkBalance : groundBalance) += kept ? 1 : -1;
    });
    if (untouched || (inkBalance > 0 && groundBalance >= 0))
        return true;

    Correlation correlation;
    ForEachKnown(*this, [&](const Sample& sample, int x, int y) {
        correlation.Add(Brightness(sample.colour), Brightness(ColourAt(surface, x, y)));
    });
    return correlation.Strength() >= kLeastCorrelation;
}

/// The cell's pixels within the clip region, all as ground; nothing when there are none.
std::optional<Letters::Imprint> Letters::Take(const Letter& letter, const Surface& surface, const Region& clip) {
    RECT bounds;
    if (!IntersectRect(&bounds, &letter.cell, &clip.Bounds()) ||
        std::max(Width(letter.cell), Height(letter.cell)) > kLargestCell)
        return std::nullopt;
    Region reached = bounds;
    if (clip.IsComplex())
        reached.Intersect(clip);
    if (reached.IsEmpty())
        return std::nullopt;

    Imprint imprint(letter, reached.Bounds());
    for (const RECT& rect : reached.Rects()) {
        for (int y = rect.top; y < rect.bottom; ++y) {
            Sample* sample = &imprint.At(rect.left, y);
            for (int x = rect.left; x < rect.right; ++x)
                *sample++ = {ColourAt(surface, x, y), Role::Ground};
        }
    }
    return imprint;
}

std::optional<Letters::Imprint> Letters::Moved(const Imprint& imprint, const Transfer& transfer, const Surface& target,
                                               const Region& clip) {
    const RECT& from = imprint.letter.cell;
    Letter letter = imprint.letter;
    const RECT to = letter.cell = Rescaled(from, transfer.from, transfer.to);
    for (int* blank : {&letter.blankBefore, &letter.blankAfter})
        *blank = *blank ? std::max(Rescaled(*blank, 0, transfer.from.width, 0, transfer.to.width), 1) : 0;

    std::optional<Imprint> moved = Take(letter, target, clip);
    if (!moved || !imprint.IsOn(transfer.source))
        return std::nullopt;
    const SIZE before{Width(from), Height(from)}, after{Width(to), Height(to)};
    Imprint::ForEachKnown(*moved, [&](Sample& sample, int x, int y) {
        sample.role = imprint.RoleAt(
            {from.left + (x - to.left) * before.cx / after.cx, from.top + (y - to.top) * before.cy / after.cy});
    });
    return moved;
}

/// A letter may be painted in pieces, as when it is scrolled into view.
void Letters::Complete(Imprint& imprint) const {
    const POINT middle = MiddleOf(imprint.letter.cell);
    const auto found = m_imprints.find({middle.y, middle.x});
    if (found == m_imprints.end())
        return;
    const Imprint& earlier = found->second;
    if (earlier.letter.character != imprint.letter.character || earlier.letter.cell != imprint.letter.cell)
        return;
    const bool changedNothing = !imprint.HasInk();
    for (std::size_t index = 0; index < imprint.samples.size(); ++index) {
        Sample& sample = imprint.samples[index];
        const Sample& old = earlier.samples[index];
        if (sample.role == Role::Unknown ||
            (changedNothing && old.role != Role::Unknown && old.colour == sample.colour))
            sample = old;
    }
}

void Letters::Remove(const RECT& area, const std::function<bool(const Imprint&)>& goes) {
    auto entry = m_imprints.lower_bound({area.top, area.left});
    while (entry != m_imprints.end() && entry->first.first < area.bottom) {
        const auto [y, x] = entry->first;
        if (x < area.left || x >= area.right)
            entry = m_imprints.lower_bound({x < area.left ? y : y + 1, area.left});
        else
            entry = goes(entry->second) ? m_imprints.erase(entry) : std::next(entry);
    }
}

/// They take the place of the letters on whose middle they are drawn.
void Letters::Put(Surface& surface, std::vector<Imprint> imprints) {
    if (imprints.empty())
        return;
    if (!surface.letters)
        surface.letters = std::make_shared<Letters>();
    Letters& letters = *surface.letters;
    for (Imprint& imprint : imprints)
        letters.Complete(imprint);
    for (const Imprint& imprint : imprints)
        letters.Remove(imprint.drawn, [](const Imprint&) { return true; });
    for (Imprint& imprint : imprints) {
        const POINT middle = MiddleOf(imprint.letter.cell);
        letters.m_imprints.insert_or_assign({middle.y, middle.x}, std::move(imprint));
    }
}

void Letters::Record(Surface& surface, const Region& clip, std::span<const Letter> letters,
                     const std::function<void()>& draw) {
    std::vector<Imprint> imprints;
    for (const Letter& letter : letters)
        if (std::optional<Imprint> imprint = Take(letter, surface, clip))
            imprints.push_back(std::move(*imprint));
    draw();
    for (Imprint& imprint : imprints)
        imprint.FindInk(surface);
    Put(surface, std::move(imprints));
}

void Letters::Carry(const Transfer& transfer, Surface& target, const Region& clip) {
    if (!transfer.source.letters && !target.letters)
        return;
    Region reached = clip;
    reached.Intersect(RectOf(transfer.to));

    std::vector<Imprint> arrived;
    const bool upright =
        std::min({transfer.from.width, transfer.from.height, transfer.to.width, transfer.to.height}) > 0;
    if (transfer.source.letters && upright) {
        for (const auto& [place, imprint] : transfer.source.letters->m_imprints)
            if (std::optional<Imprint> moved = Moved(imprint, transfer, target, reached))
                arrived.push_back(std::move(*moved));
    }
    Put(target, std::move(arrived));
    if (target.letters)
        target.letters->Remove(reached.Bounds(), [&](const Imprint& imprint) { return !imprint.IsOn(target); });
}

std::vector<Letter> Letters::Legible(const Surface& surface) {
    std::vector<Letter> legible;
    if (!surface.letters)
        return legible;
    for (const auto& [place, imprint] : surface.letters->m_imprints) {
        const bool hasMiddle = imprint.RoleAt(MiddleOf(imprint.letter.cell)) != Role::Unknown;
        if (hasMiddle && imprint.IsOn(surface) && imprint.StandsOut())
            legible.push_back(imprint.letter);
    }
    return legible;
}

} // namespace Platform

PictureText::PictureText() {
    ++Platform::pictureTextDepth;
}

PictureText::~PictureText() {
    --Platform::pictureTextDepth;
}
