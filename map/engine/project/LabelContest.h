#pragma once

#include "map/engine/geometry/GeoPoint.h"

#include <limits>
#include <memory>
#include <tuple>
#include <vector>

namespace jqMap {

/// The room that a label takes: a turned rectangle, in map units.
struct LabelBox {
    /// Half of its extent in the direction of a unit vector.
    double Reach(GeoDoublePoint direction) const;
    /// Between the middles.
    double DistanceTo(const LabelBox& other) const;
    bool Overlaps(const LabelBox& other) const;

    GeoDoublePoint centre;
    GeoDoublePoint axis;
    double halfWidth;
    double halfHeight;
};

/// Decides which labels get a place. None gets one that meets room which it may not go over. Two claims are rivals when
/// they overlap, are made for the same label, or would repeat a name nearby. Of equal rank, the one with fewer rivals
/// is the stronger, unless it is makeshift or a later choice.
///
/// A claim is granted when each of its stronger rivals has lost to one that is granted.
class LabelContest {
public:
    /// What a label would go over, from the least to the worst. The lesser have a lower rank.
    enum Obstacle { kNothing, kLesserNames, kLesserSymbols, kTakenRoom };

    struct Claim {
        LabelBox box;
        int rank;
        /// 0 for a label's first choice. Its further choices are added right after it, in order.
        int choice;
        /// Settles ties; must not depend on the view.
        std::uint32_t objectId;
        /// Labels with an equal one keep apart. 0 is for those that may stand side by side.
        std::size_t name = 0;
        /// The worst that it may go over.
        Obstacle covers = kLesserNames;
        /// Gives way to all of its rank that have a better place.
        bool makeshift = false;
    };

    /// The gap is left between the ends of labels that repeat a name.
    void Clear(double repeatGap = 0);
    /// For a symbol. There may be hundreds of thousands of these, in heaps. The rank tells who may cover it.
    void TakeRoom(const LabelBox& box, int rank = std::numeric_limits<int>::max()) {
        m_taken.push_back({box, rank, kLesserSymbols});
        m_room.reset();
    }
    /// Takes the room of the claims so far that have no stronger rival, so that further ones can be made elsewhere.
    void TakeRoomOfNames();
    /// Whether it meets nothing worse than it may go over. Asks about the room that was taken before the last call of
    /// TakeRoomOfNames.
    bool IsFree(const Claim& claim) const;
    /// Claims are numbered from 0 in the order of these calls.
    void Add(const Claim& claim) { m_claims.push_back(claim); }
    const Claim& GetClaim(std::size_t index) const { return m_claims[index]; }

    /// To be called when all claims are known. Those beyond the reach, which is counted from rival to rival, have
    /// hardly a say, so that a claim's fate is the same wherever all within it and a few more are known. Minor labels
    /// have a reach of their own.
    void Decide(double reach = std::numeric_limits<double>::max(),
                double minorReach = std::numeric_limits<double>::max());
    /// Looks only now at the room that is taken, and at no more claims than matter for this one. No room may be taken
    /// after the first question.
    bool IsGranted(std::uint32_t index);

private:
    struct Bounds;
    class Grid;

    struct Room {
        LabelBox box;
        int rank;
        Obstacle toHigher; ///< what it is to labels of a higher rank
    };

    /// By which one of two rivals goes before the other.
    using Strength = std::tuple<int, bool, double, std::uint32_t, std::uint32_t>;

    static constexpr std::uint32_t kNone = -1;

    struct Rival {
        std::uint32_t index;
        std::uint32_t next; ///< of the same claim's
        bool onlyRepeats;   ///< a name, without an overlap
    };

    /// A claim's among its rivals.
    struct Standing {
        std::uint32_t firstRival = kNone;
        int rivals = 0;
        Strength strength;
        bool isDecided = false;
        bool isGranted = true;
        double reach = 0; ///< the way to the farthest claim by which that is certain
    };

    void ArrangeRoom();
    void FindRivals();
    void AddRivals(std::uint32_t a, std::uint32_t b, bool onlyRepeat);
    void AddRepeats();
    Strength StrengthOf(std::uint32_t index) const;
    /// Whether the predicate holds for one of the claim's rivals.
    template <class Predicate>
    bool AnyRival(std::uint32_t index, const Predicate& predicate) const;
    bool IsStronger(std::uint32_t one, std::uint32_t other) const;
    /// With all on which it depends.
    const Standing& Decided(std::uint32_t index);
    /// When all stronger rivals are decided.
    void DecideOn(std::uint32_t index);
    double ReachOf(std::uint32_t index) const { return m_claims[index].rank < 0 ? m_minorReach : m_reach; }

    double m_repeatGap = 0;
    double m_reach = 0;
    double m_minorReach = 0;
    std::vector<Room> m_taken;
    std::shared_ptr<const Grid> m_room; ///< has what is taken
    std::vector<Claim> m_claims;
    std::vector<Standing> m_standings;
    std::vector<Rival> m_rivals;
};

} // namespace jqMap
