#pragma once

#include "map/engine/geometry/GeoPoint.h"

#include <limits>
#include <memory>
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
    /// Takes the room of the claims so far that are certain, so that further ones can be made elsewhere.
    void TakeRoomOfNames();
    /// Whether it meets nothing worse than it may go over. To be asked after TakeRoomOfNames or Decide, before any more
    /// room is taken.
    bool IsFree(const Claim& claim) const;
    /// Claims are numbered from 0 in the order of these calls.
    void Add(const Claim& claim) { m_claims.push_back(claim); }
    const Claim& GetClaim(std::size_t index) const { return m_claims[index]; }

    /// Claims beyond the reach, which is counted from rival to rival, have hardly a say, so that a claim's fate is the
    /// same wherever all within it and a few more are known. Minor labels have a reach of their own. With none, only
    /// those are granted that have no stronger rival.
    void Decide(double reach = std::numeric_limits<double>::max(),
                double minorReach = std::numeric_limits<double>::max());
    bool IsGranted(std::size_t index) const { return m_fates[index].isGranted; }

private:
    class Strips;

    struct Room {
        LabelBox box;
        int rank;
        Obstacle toHigher; ///< what it is to labels of a higher rank
    };

    static constexpr std::uint32_t kNone = -1;

    struct Rivals {
        std::uint32_t stronger;
        std::uint32_t weaker;
        std::uint32_t next = kNone; ///< with the same weaker one
    };

    struct Fate {
        bool isGranted = true;
        double reach = 0;             ///< the way to the farthest claim by which that is certain
        std::uint32_t rivals = kNone; ///< the first with a stronger one
    };

    void ArrangeRoom();
    void FindOverlaps(const Strips& strips);
    void FindRepeats();
    /// Of rivals, and of all claims, whose order it returns.
    std::vector<std::uint32_t> PutStrongerFirst();
    /// When the fates of all stronger claims are known.
    void DecideOn(std::uint32_t index);
    void DecideOnDoubtful();
    double ReachOf(std::uint32_t index) const { return m_claims[index].rank < 0 ? m_minorReach : m_reach; }

    double m_repeatGap = 0;
    double m_reach = 0;
    double m_minorReach = 0;
    std::vector<Room> m_taken;
    std::shared_ptr<const Strips> m_room; ///< has what is taken
    std::vector<Claim> m_claims;
    std::vector<Rivals> m_rivals;
    std::size_t m_firstRepeat = 0; ///< in them, of those that would only repeat a name
    std::vector<Fate> m_fates;
};

} // namespace jqMap
