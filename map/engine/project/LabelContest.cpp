#include "map/engine/project/LabelContest.h"

#include <algorithm>
#include <functional>
#include <numbers>
#include <numeric>
#include <span>
#include <tuple>

namespace jqMap {
namespace {

constexpr double kNever = std::numeric_limits<double>::infinity();
constexpr double kMakeshiftGap = 1.3; ///< as a multiple of the gap between equal names elsewhere

double Dot(GeoDoublePoint a, GeoDoublePoint b) {
    return a.x * b.x + a.y * b.y;
}

GeoDoublePoint Across(GeoDoublePoint direction) {
    return {-direction.y, direction.x};
}

/// One order for all, or some would beat each other in a circle. The fewer rivals a claim has, the fewer names make way
/// for it. Equal claims are as strong as chance has it: if their strength rose along a street, as the numbers of its
/// pieces may, all but the last would have a stronger rival. Of equal lines at one place, the last wins.
auto StrengthOf(const LabelContest::Claim& claim, int rivals, std::uint32_t index) {
    constexpr double kRivalsPerChoice = 2.5; ///< by which a later choice must have less
    const auto [x, y] = claim.box.centre;
    const double turns = (x * std::numbers::phi + y * std::numbers::e) / 1000;
    const double chance = (turns - std::floor(turns)) / 2; // less than two costs can differ by
    return std::tuple(claim.rank, !claim.makeshift, chance - rivals - kRivalsPerChoice * claim.choice, claim.objectId,
                      index);
}

/// The level rectangle around a box.
struct Bounds {
    Bounds() = default;
    explicit Bounds(const LabelBox& box, std::size_t number = 0) : index(static_cast<std::uint32_t>(number)) {
        const double across = std::abs(box.Reach({1, 0})), along = std::abs(box.Reach({0, 1}));
        left = box.centre.x - across;
        right = box.centre.x + across;
        top = box.centre.y - along;
        bottom = box.centre.y + along;
    }

    double left, right, top, bottom;
    std::uint32_t index;
    bool startsInStrip = true;
};

bool ShareHeight(const Bounds& a, const Bounds& b) {
    return (b.top < a.bottom) & (a.top < b.bottom);
}

} // namespace

/// Deals boxes out to the level strips that they reach into, so that each is compared with its neighbours only.
class LabelContest::Strips {
public:
    /// There must be at least one box.
    template <class Items, class Projection = std::identity>
    explicit Strips(const Items& items, Projection boxOf = {}) {
        std::vector<Bounds> boxes;
        boxes.reserve(items.size());
        for (const auto& item : items)
            boxes.emplace_back(std::invoke(boxOf, item), boxes.size());
        ChooseHeight(boxes);
        for (const Bounds& box : boxes)
            for (std::size_t strip = StripAt(box.top), last = StripAt(box.bottom); strip <= last; ++strip)
                ++m_starts[strip];
        std::partial_sum(m_starts.begin(), m_starts.end(), m_starts.begin());
        m_boxes.resize(m_starts.back());
        for (const Bounds& box : boxes)
            for (std::size_t first = StripAt(box.top), last = StripAt(box.bottom), strip = first; strip <= last;
                 ++strip)
                (m_boxes[--m_starts[strip]] = box).startsInStrip = strip == first;
        for (std::size_t strip = 0; strip < GetCount(); ++strip)
            std::sort(m_boxes.data() + m_starts[strip], m_boxes.data() + m_starts[strip + 1],
                      [](const Bounds& a, const Bounds& b) { return a.left < b.left; });
    }

    std::size_t GetCount() const { return m_starts.size() - 1; }
    /// From the left.
    std::span<const Bounds> GetBoxes(std::size_t strip) const {
        return {m_boxes.data() + m_starts[strip], m_boxes.data() + m_starts[strip + 1]};
    }

    /// Asks about the boxes whose bounds meet those, about some of them several times.
    template <class Predicate>
    bool AnyAt(const Bounds& place, const Predicate& predicate) const {
        if (place.bottom < m_top)
            return false;
        const std::size_t end = std::min(StripAt(place.bottom) + 1, GetCount());
        for (std::size_t strip = StripAt(std::max(place.top, m_top)); strip < end; ++strip) {
            const std::span<const Bounds> boxes = GetBoxes(strip);
            auto box = std::ranges::lower_bound(boxes, place.left - m_greatestWidth, {}, &Bounds::left);
            for (; box != boxes.end() && box->left < place.right; ++box)
                if (place.left < box->right && ShareHeight(*box, place) && predicate(box->index))
                    return true;
        }
        return false;
    }

private:
    /// Whatever their sizes, there are no more strips than boxes, and most boxes lie in one.
    void ChooseHeight(const std::vector<Bounds>& boxes) {
        constexpr double kBoxesHigh = 3;
        double bottom = m_top = boxes.front().top, heights = 0;
        for (const Bounds& box : boxes) {
            m_top = std::min(m_top, box.top);
            bottom = std::max(bottom, box.bottom);
            m_greatestWidth = std::max(m_greatestWidth, box.right - box.left);
            heights += box.bottom - box.top;
        }
        m_stripsPerUnit = boxes.size() / std::max({1.0, kBoxesHigh * heights, bottom - m_top});
        m_starts.resize(StripAt(bottom) + 2);
    }

    std::size_t StripAt(double y) const { return static_cast<std::int64_t>((y - m_top) * m_stripsPerUnit); }

    double m_top = 0;
    double m_stripsPerUnit = 0;
    double m_greatestWidth = 0;
    std::vector<std::size_t> m_starts; ///< of each strip's boxes, and their end
    std::vector<Bounds> m_boxes;
};

double LabelBox::Reach(GeoDoublePoint direction) const {
    return halfWidth * std::abs(Dot(axis, direction)) + halfHeight * std::abs(Dot(Across(axis), direction));
}

double LabelBox::DistanceTo(const LabelBox& other) const {
    const GeoDoublePoint way{other.centre.x - centre.x, other.centre.y - centre.y};
    return std::sqrt(Dot(way, way));
}

bool LabelBox::Overlaps(const LabelBox& other) const {
    const GeoDoublePoint gap{other.centre.x - centre.x, other.centre.y - centre.y};
    const double cosine = std::abs(Dot(axis, other.axis)), sine = std::abs(Dot(Across(axis), other.axis));
    const auto reachesOver = [&](const LabelBox& a, const LabelBox& b) {
        return (std::abs(Dot(gap, a.axis)) < a.halfWidth + b.halfWidth * cosine + b.halfHeight * sine) &
               (std::abs(Dot(gap, Across(a.axis))) < a.halfHeight + b.halfWidth * sine + b.halfHeight * cosine);
    };
    return reachesOver(*this, other) & reachesOver(other, *this);
}

void LabelContest::Clear(double repeatGap) {
    m_repeatGap = repeatGap;
    m_taken.clear();
    m_room.reset();
    m_claims.clear();
}

void LabelContest::ArrangeRoom() {
    if (!m_room && !m_taken.empty())
        m_room = std::make_shared<Strips>(m_taken, &Room::box);
}

bool LabelContest::IsFree(const Claim& claim) const {
    return !m_room || !m_room->AnyAt(Bounds(claim.box), [&](std::uint32_t index) {
        const auto& [box, rank, toHigher] = m_taken[index];
        return (rank < claim.rank ? toHigher : kTakenRoom) > claim.covers && box.Overlaps(claim.box);
    });
}

void LabelContest::TakeRoomOfNames() {
    LabelContest names; // without the many minor labels, which no name gives way to
    std::ranges::copy_if(m_claims, std::back_inserter(names.m_claims),
                         [](const Claim& each) { return each.rank >= 0; });
    names.m_taken.swap(m_taken);
    names.Decide(0);
    m_taken.swap(names.m_taken);
    // A name is no more than a lesser one to its equals, and to itself.
    for (std::size_t index = 0; index < names.m_claims.size(); ++index)
        if (names.IsGranted(index))
            m_taken.push_back({names.m_claims[index].box, names.m_claims[index].rank - 1, kLesserNames});
    m_room.reset();
    ArrangeRoom();
}

void LabelContest::Decide(double reach, double minorReach) {
    m_reach = reach;
    m_minorReach = minorReach;
    m_rivals.clear();
    m_fates.assign(m_claims.size(), {});
    if (m_claims.empty())
        return;
    for (std::uint32_t index = 0; index < m_claims.size(); ++index)
        for (int earlier = 1; earlier <= m_claims[index].choice; ++earlier)
            m_rivals.push_back({index - earlier, index});
    FindOverlaps(Strips(m_claims, &Claim::box));
    m_firstRepeat = m_rivals.size();
    FindRepeats();
    ArrangeRoom();
    for (const std::uint32_t index : PutStrongerFirst())
        DecideOn(index);
    DecideOnDoubtful();
}

void LabelContest::DecideOn(std::uint32_t index) {
    Fate& fate = m_fates[index];
    double reachOfLoss = kNever;
    for (std::uint32_t each = fate.rivals; each != kNone; each = m_rivals[each].next) {
        const std::uint32_t stronger = m_rivals[each].stronger;
        const auto& [isGranted, reach, rivals] = m_fates[stronger];
        const double way = m_claims[index].box.DistanceTo(m_claims[stronger].box);
        // To await the fate of one with a rank below 0, another would have to look further.
        if (each >= m_firstRepeat && m_claims[stronger].rank < 0)
            reachOfLoss = std::min(reachOfLoss, way);
        else if (isGranted)
            reachOfLoss = std::min(reachOfLoss, way + reach);
        else
            fate.reach = std::max(fate.reach, way + reach);
    }
    // What isn't free leaves nobody in doubt.
    if (reachOfLoss > ReachOf(index) && !IsFree(m_claims[index]))
        fate = {false};
    else if (reachOfLoss < kNever)
        fate = {false, reachOfLoss};
}

/// If all were refused whose fates depend on claims beyond the reach, long streets would lose their names. Of rivals,
/// that of the highest rank stays, and of equal ones any, in another order than before: in the same one nearly all
/// would lose.
void LabelContest::DecideOnDoubtful() {
    const auto isInDoubt = [&](std::uint32_t index) { return m_fates[index].reach > ReachOf(index); };
    const auto chanceOf = [&](std::uint32_t index) {
        const Claim& claim = m_claims[index];
        const double turns = (claim.box.centre.x * std::numbers::e + claim.box.centre.y * std::numbers::phi) / 1000;
        return std::tuple(claim.rank, turns - std::floor(turns), claim.objectId, index);
    };
    std::vector<bool> isLost(m_claims.size(), m_reach == 0);
    const auto compare = [&](std::uint32_t one, std::uint32_t other) {
        if (isInDoubt(one) && (isInDoubt(other) ? chanceOf(one) < chanceOf(other) : m_fates[other].isGranted))
            isLost[one] = true;
    };
    for (const auto& [stronger, weaker, next] : m_rivals) {
        compare(stronger, weaker);
        compare(weaker, stronger);
    }
    for (std::uint32_t index = 0; index < m_claims.size(); ++index)
        if (isInDoubt(index))
            m_fates[index] = {!isLost[index]};
}

void LabelContest::FindOverlaps(const Strips& strips) {
    for (std::size_t strip = 0; strip < strips.GetCount(); ++strip) {
        const std::span<const Bounds> boxes = strips.GetBoxes(strip);
        for (auto a = boxes.begin(); a != boxes.end(); ++a)
            for (auto b = a + 1; b != boxes.end() && b->left < a->right; ++b)
                // Those that share several strips are compared in the first.
                if ((a->startsInStrip | b->startsInStrip) && ShareHeight(*a, *b) &&
                    m_claims[a->index].box.Overlaps(m_claims[b->index].box))
                    m_rivals.push_back({a->index, b->index});
    }
}

void LabelContest::FindRepeats() {
    const auto startOf = [&](std::uint32_t index) {
        const Claim& claim = m_claims[index];
        return std::pair(claim.name, claim.box.centre.x - claim.box.halfWidth);
    };
    std::vector<std::uint32_t> named;
    for (std::uint32_t index = 0; index < m_claims.size(); ++index)
        if (m_claims[index].name != 0)
            named.push_back(index);
    std::ranges::sort(named, {}, startOf);
    for (auto a = named.begin(); a != named.end(); ++a) {
        const auto& [box, rank, choice, objectId, name, covers, makeshift] = m_claims[*a];
        const double reach = box.halfWidth + kMakeshiftGap * m_repeatGap;
        for (auto b = a + 1; b != named.end() && startOf(*b) < std::pair(name, box.centre.x + reach); ++b) {
            const Claim& other = m_claims[*b];
            const bool isSameLabel = *a - choice == *b - other.choice;
            const double gap = makeshift || other.makeshift ? kMakeshiftGap : 1;
            if (!isSameLabel && box.DistanceTo(other.box) < box.halfWidth + gap * m_repeatGap + other.box.halfWidth)
                m_rivals.push_back({*a, *b});
        }
    }
}

std::vector<std::uint32_t> LabelContest::PutStrongerFirst() {
    std::vector<int> counts(m_claims.size());
    for (const auto [a, b, next] : m_rivals) {
        // Minor labels aren't known wherever a name can decide on others.
        counts[a] += m_claims[b].rank >= 0 || m_claims[a].rank < 0;
        counts[b] += m_claims[a].rank >= 0 || m_claims[b].rank < 0;
    }
    std::vector<decltype(StrengthOf(m_claims[0], 0, 0))> strengths;
    for (std::uint32_t index = 0; index < m_claims.size(); ++index)
        strengths.push_back(StrengthOf(m_claims[index], counts[index], index));
    std::ranges::sort(strengths, std::greater());
    std::vector<std::uint32_t> order, places(m_claims.size());
    for (const auto& strength : strengths) {
        places[std::get<4>(strength)] = order.size();
        order.push_back(std::get<4>(strength));
    }
    for (std::uint32_t index = 0; index < m_rivals.size(); ++index) {
        auto& [stronger, weaker, next] = m_rivals[index];
        if (places[stronger] > places[weaker])
            std::swap(stronger, weaker);
        next = std::exchange(m_fates[weaker].rivals, index);
    }
    return order;
}

} // namespace jqMap
