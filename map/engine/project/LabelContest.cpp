#include "map/engine/project/LabelContest.h"

#include <algorithm>
#include <tuple>

namespace jqMap {
namespace {

double Dot(GeoDoublePoint a, GeoDoublePoint b) {
    return a.x * b.x + a.y * b.y;
}

auto Strength(const LabelContest::Claim& claim) {
    return std::tuple(claim.fixed, claim.rank, -claim.choice, claim.objectId, claim.box.centre.x, claim.box.centre.y);
}

} // namespace

double LabelBox::Reach(GeoDoublePoint direction) const {
    return halfWidth * std::abs(Dot(axis, direction)) + halfHeight * std::abs(Dot({-axis.y, axis.x}, direction));
}

bool LabelBox::Overlaps(const LabelBox& other) const {
    const GeoDoublePoint gap{other.centre.x - centre.x, other.centre.y - centre.y};
    for (const GeoDoublePoint& side : {axis, {-axis.y, axis.x}, other.axis, {-other.axis.y, other.axis.x}})
        if (std::abs(Dot(gap, side)) >= Reach(side) + other.Reach(side))
            return false;
    return true;
}

void LabelContest::Decide() {
    m_rivals.clear();
    for (std::uint32_t index = 0; index < m_claims.size(); ++index)
        for (int earlier = 1; earlier <= m_claims[index].choice; ++earlier)
            m_rivals.push_back({index - earlier, index});
    FindOverlaps();

    // In turn: the claims that are not certain, those that lose to a certain one, and those that are refused.
    m_refused.assign(m_claims.size(), false);
    for (int step = 0; step < kDepth; ++step) {
        std::vector<bool> beaten(m_claims.size());
        for (const auto [stronger, weaker] : m_rivals)
            if (!m_refused[stronger])
                beaten[weaker] = true;
        m_refused = std::move(beaten);
    }
}

void LabelContest::FindOverlaps() {
    struct Span {
        double left, right, top, bottom;
        std::uint32_t claim;
    };
    std::vector<Span> spans;
    spans.reserve(m_claims.size());
    for (const Claim& claim : m_claims) {
        const auto [x, y] = claim.box.centre;
        const double across = claim.box.Reach({1, 0}), along = claim.box.Reach({0, 1});
        spans.push_back({x - across, x + across, y - along, y + along, static_cast<std::uint32_t>(spans.size())});
    }
    std::ranges::sort(spans, {}, &Span::left);
    for (auto a = spans.begin(); a != spans.end(); ++a)
        for (auto b = a + 1; b != spans.end() && b->left < a->right; ++b)
            if ((b->top < a->bottom) & (a->top < b->bottom) && m_claims[a->claim].box.Overlaps(m_claims[b->claim].box))
                AddRivals(a->claim, b->claim);
}

void LabelContest::AddRivals(std::uint32_t a, std::uint32_t b) {
    if (std::pair(Strength(m_claims[a]), a) < std::pair(Strength(m_claims[b]), b))
        std::swap(a, b);
    if (!m_claims[b].fixed)
        m_rivals.push_back({a, b});
}

} // namespace jqMap
