#include "map/engine/project/LabelContest.h"

#include <algorithm>
#include <functional>
#include <numbers>
#include <numeric>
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

} // namespace

/// The level rectangle around a box.
struct LabelContest::Bounds {
    Bounds() = default;
    explicit Bounds(const LabelBox& box, std::size_t number = 0) : index(static_cast<std::uint32_t>(number)) {
        const double across = std::abs(box.Reach({1, 0})), along = std::abs(box.Reach({0, 1}));
        left = box.centre.x - across;
        right = box.centre.x + across;
        top = box.centre.y - along;
        bottom = box.centre.y + along;
    }

    /// Without branches: no processor could foresee them.
    bool Meets(const Bounds& other) const {
        return (other.left < right) & (left < other.right) & (other.top < bottom) & (top < other.bottom);
    }

    double left, right, top, bottom;
    std::uint32_t index;
    bool startsInColumn = true, startsInRow = true;
};

/// Deals boxes out to the cells that they reach into, so that each is compared with its neighbours only.
class LabelContest::Grid {
public:
    /// There must be at least one box.
    template <class Items, class Projection = std::identity>
    explicit Grid(const Items& items, Projection boxOf = {}) {
        std::vector<Bounds> boxes;
        boxes.reserve(items.size());
        for (const auto& item : items)
            boxes.emplace_back(std::invoke(boxOf, item), boxes.size());
        ChooseCells(boxes);
        const auto forEachCell = [&](const auto& visit) {
            for (const Bounds& box : boxes)
                AnyCell(box, [&](std::size_t cell, bool startsInColumn, bool startsInRow) {
                    visit(box, cell, startsInColumn, startsInRow);
                    return false;
                });
        };
        forEachCell([this](const Bounds&, std::size_t cell, bool, bool) { ++m_starts[cell]; });
        std::partial_sum(m_starts.begin(), m_starts.end(), m_starts.begin());
        m_boxes.resize(m_starts.back());
        forEachCell([this](const Bounds& box, std::size_t cell, bool startsInColumn, bool startsInRow) {
            Bounds& dealt = m_boxes[--m_starts[cell]] = box;
            dealt.startsInColumn = startsInColumn;
            dealt.startsInRow = startsInRow;
        });
    }

    /// Visits each pair of boxes whose bounds meet.
    template <class Visit>
    void ForEachPair(const Visit& visit) const {
        for (std::size_t cell = 0; cell + 1 < m_starts.size(); ++cell)
            for (auto a = m_boxes.begin() + m_starts[cell], end = m_boxes.begin() + m_starts[cell + 1]; a != end; ++a)
                for (auto b = a + 1; b != end; ++b)
                    // Those that share several cells are compared in the first.
                    if ((a->startsInColumn | b->startsInColumn) & (a->startsInRow | b->startsInRow) & a->Meets(*b))
                        visit(a->index, b->index);
    }

    /// Asks about the boxes whose bounds meet those, about some of them several times.
    template <class Predicate>
    bool AnyAt(const Bounds& place, const Predicate& predicate) const {
        const auto isMeant = [&](const Bounds& box) { return box.Meets(place) && predicate(box.index); };
        return m_all.Meets(place) && AnyCell(place, [&](std::size_t cell, bool, bool) {
                   return std::any_of(m_boxes.begin() + m_starts[cell], m_boxes.begin() + m_starts[cell + 1], isMeant);
               });
    }

private:
    /// Whatever their sizes, there are hardly more cells than boxes, and most boxes lie in few.
    void ChooseCells(const std::vector<Bounds>& boxes) {
        constexpr double kBoxesAcross = 2;
        const double count = boxes.size();
        m_all = boxes.front();
        double widths = 0, heights = 0;
        for (const Bounds& box : boxes) {
            m_all.left = std::min(m_all.left, box.left);
            m_all.right = std::max(m_all.right, box.right);
            m_all.top = std::min(m_all.top, box.top);
            m_all.bottom = std::max(m_all.bottom, box.bottom);
            widths += box.right - box.left;
            heights += box.bottom - box.top;
        }
        const double width = std::max({kBoxesAcross * widths, m_all.right - m_all.left, 1.0}) / count;
        const double height = std::max({kBoxesAcross * heights, m_all.bottom - m_all.top, 1.0}) / count;
        const double cells = (1 + (m_all.right - m_all.left) / width) * (1 + (m_all.bottom - m_all.top) / height);
        const double scale = std::sqrt(std::max(cells / count, 1.0));
        m_columnsPerUnit = 1 / (scale * width);
        m_rowsPerUnit = 1 / (scale * height);
        m_columns = ColumnAt(m_all.right) + 1;
        m_starts.resize(m_columns * (RowAt(m_all.bottom) + 1) + 1);
    }

    std::size_t ColumnAt(double x) const {
        return static_cast<std::int64_t>((std::clamp(x, m_all.left, m_all.right) - m_all.left) * m_columnsPerUnit);
    }
    std::size_t RowAt(double y) const {
        return static_cast<std::int64_t>((std::clamp(y, m_all.top, m_all.bottom) - m_all.top) * m_rowsPerUnit);
    }

    /// Whether the predicate holds for one of the cells that the place reaches into.
    template <class Predicate>
    bool AnyCell(const Bounds& place, const Predicate& predicate) const {
        const std::size_t left = ColumnAt(place.left), right = ColumnAt(place.right);
        const std::size_t top = RowAt(place.top), bottom = RowAt(place.bottom);
        for (std::size_t row = top; row <= bottom; ++row)
            for (std::size_t column = left; column <= right; ++column)
                if (predicate(row * m_columns + column, column == left, row == top))
                    return true;
        return false;
    }

    Bounds m_all;
    double m_columnsPerUnit = 0;
    double m_rowsPerUnit = 0;
    std::size_t m_columns = 0;
    std::vector<std::uint32_t> m_starts; ///< of each cell's boxes, and their end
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
        m_room = std::make_shared<Grid>(m_taken, &Room::box);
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
    names.FindRivals();
    ArrangeRoom();
    const std::size_t symbols = m_taken.size();
    for (std::uint32_t index = 0; index < names.m_claims.size(); ++index) {
        const Claim& claim = names.m_claims[index];
        const auto isStronger = [&](const Rival& rival) { return names.IsStronger(rival.index, index); };
        // A name is no more than a lesser one to its equals, and to itself.
        if (!names.AnyRival(index, isStronger) && IsFree(claim))
            m_taken.push_back({claim.box, claim.rank - 1, kLesserNames});
    }
    if (m_taken.size() > symbols)
        m_room.reset();
    ArrangeRoom();
}

void LabelContest::FindRivals() {
    m_rivals.clear();
    m_standings.assign(m_claims.size(), {});
    if (m_claims.empty())
        return;
    for (std::uint32_t index = 0; index < m_claims.size(); ++index)
        for (int earlier = 1; earlier <= m_claims[index].choice; ++earlier)
            AddRivals(index - earlier, index, false);
    Grid(m_claims, &Claim::box).ForEachPair([this](std::uint32_t a, std::uint32_t b) {
        if (m_claims[a].box.Overlaps(m_claims[b].box))
            AddRivals(a, b, false);
    });
    AddRepeats();
    for (std::uint32_t index = 0; index < m_claims.size(); ++index)
        m_standings[index].strength = StrengthOf(index);
}

void LabelContest::AddRivals(std::uint32_t a, std::uint32_t b, bool onlyRepeat) {
    for (const auto& [one, other] : {std::pair(a, b), std::pair(b, a)}) {
        Standing& standing = m_standings[one];
        m_rivals.push_back({other, std::exchange(standing.firstRival, m_rivals.size()), onlyRepeat});
        // Minor labels aren't known wherever a name can decide on others.
        standing.rivals += m_claims[other].rank >= 0 || m_claims[one].rank < 0;
    }
}

void LabelContest::AddRepeats() {
    struct Named {
        std::size_t name;
        double left;
        std::uint32_t index;
    };
    std::vector<Named> named;
    for (std::uint32_t index = 0; index < m_claims.size(); ++index)
        if (const Claim& claim = m_claims[index]; claim.name != 0)
            named.push_back({claim.name, claim.box.centre.x - claim.box.halfWidth, index});
    std::ranges::sort(named, {}, [](const Named& each) { return std::pair(each.name, each.left); });
    for (auto a = named.begin(); a != named.end(); ++a) {
        const auto& [box, rank, choice, objectId, name, covers, makeshift] = m_claims[a->index];
        const double end = box.centre.x + box.halfWidth + kMakeshiftGap * m_repeatGap;
        for (auto b = a + 1; b != named.end() && b->name == name && b->left < end; ++b) {
            const Claim& other = m_claims[b->index];
            const bool isSameLabel = a->index - choice == b->index - other.choice;
            const double gap = makeshift || other.makeshift ? kMakeshiftGap : 1;
            if (!isSameLabel && box.DistanceTo(other.box) < box.halfWidth + gap * m_repeatGap + other.box.halfWidth)
                AddRivals(a->index, b->index, true);
        }
    }
}

/// One order for all, or some would beat each other in a circle. The fewer rivals a claim has, the fewer names make way
/// for it. Equal claims are as strong as chance has it: if their strength rose along a street, as the numbers of its
/// pieces may, all but the last would have a stronger rival. Of equal lines at one place, the last wins.
LabelContest::Strength LabelContest::StrengthOf(std::uint32_t index) const {
    constexpr double kRivalsPerChoice = 2.5; ///< by which a later choice must have less
    const Claim& claim = m_claims[index];
    const auto [x, y] = claim.box.centre;
    const double turns = (x * std::numbers::phi + y * std::numbers::e) / 1000;
    const double chance = (turns - std::floor(turns)) / 2; // less than two costs can differ by
    return {claim.rank, !claim.makeshift, chance - m_standings[index].rivals - kRivalsPerChoice * claim.choice,
            claim.objectId, index};
}

template <class Predicate>
bool LabelContest::AnyRival(std::uint32_t index, const Predicate& predicate) const {
    for (std::uint32_t each = m_standings[index].firstRival; each != kNone; each = m_rivals[each].next)
        if (predicate(m_rivals[each]))
            return true;
    return false;
}

bool LabelContest::IsStronger(std::uint32_t one, std::uint32_t other) const {
    return m_standings[one].strength > m_standings[other].strength;
}

void LabelContest::Decide(double reach, double minorReach) {
    m_reach = reach;
    m_minorReach = minorReach;
    FindRivals();
}

/// If all were refused whose fates depend on claims beyond the reach, long streets would lose their names. Of rivals,
/// that of the highest rank stays, and of equal ones any, in another order than before: in the same one nearly all
/// would lose.
bool LabelContest::IsGranted(std::uint32_t index) {
    const auto isInDoubt = [this](std::uint32_t each) { return Decided(each).reach > ReachOf(each); };
    const auto chanceOf = [this](std::uint32_t each) {
        const Claim& claim = m_claims[each];
        const double turns = (claim.box.centre.x * std::numbers::e + claim.box.centre.y * std::numbers::phi) / 1000;
        return std::tuple(claim.rank, turns - std::floor(turns), claim.objectId, each);
    };
    ArrangeRoom();
    if (!isInDoubt(index))
        return m_standings[index].isGranted;
    return !AnyRival(index, [&](const Rival& rival) {
        return isInDoubt(rival.index) ? chanceOf(index) < chanceOf(rival.index) : m_standings[rival.index].isGranted;
    });
}

const LabelContest::Standing& LabelContest::Decided(std::uint32_t index) {
    std::vector<std::uint32_t> waiting{index}; // they may be too many for calls within calls
    while (!waiting.empty()) {
        const std::uint32_t last = waiting.back();
        if (!m_standings[last].isDecided)
            AnyRival(last, [&](const Rival& rival) {
                if (!m_standings[rival.index].isDecided && IsStronger(rival.index, last))
                    waiting.push_back(rival.index);
                return false;
            });
        if (waiting.back() != last)
            continue;
        waiting.pop_back();
        if (!m_standings[last].isDecided)
            DecideOn(last);
    }
    return m_standings[index];
}

void LabelContest::DecideOn(std::uint32_t index) {
    Standing& standing = m_standings[index];
    double reachOfLoss = kNever;
    AnyRival(index, [&](const Rival& rival) {
        if (!IsStronger(rival.index, index))
            return false;
        const Standing& stronger = m_standings[rival.index];
        const double way = m_claims[index].box.DistanceTo(m_claims[rival.index].box);
        // To await the fate of one with a rank below 0, another would have to look further.
        if (rival.onlyRepeats && m_claims[rival.index].rank < 0)
            reachOfLoss = std::min(reachOfLoss, way);
        else if (stronger.isGranted)
            reachOfLoss = std::min(reachOfLoss, way + stronger.reach);
        else
            standing.reach = std::max(standing.reach, way + stronger.reach);
        return false;
    });
    standing.isDecided = true;
    // What isn't free leaves nobody in doubt.
    const bool isTaken = reachOfLoss > ReachOf(index) && !IsFree(m_claims[index]);
    standing.isGranted = !isTaken && reachOfLoss == kNever;
    if (!standing.isGranted)
        standing.reach = isTaken ? 0 : reachOfLoss;
}

} // namespace jqMap
