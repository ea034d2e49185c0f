#pragma once

#include "platform/Types.h"

#include <optional>
#include <vector>

namespace jqMap {

class IJQDevice;

/// Where a balloon stands.
struct BalloonPosition {
    POINT offset{}; ///< from its anchor to its centre
    int level = 0;  ///< the ring around the anchor, from 1 for the nearest
};

/// Offers places for one balloon at a time, the best first.
class IPlacedStrategy {
public:
    virtual void Start(IJQDevice& device, SIZE size) = 0;
    /// Nothing when all have been offered.
    virtual std::optional<BalloonPosition> NextPosition() = 0;

protected:
    ~IPlacedStrategy() = default;
};

/// Ten places on each of four rings: above and below the anchor, beside it, and on the diagonals. The rings are
/// measured with the first device, once.
class BalloonAnglePlacedStrategy final : public IPlacedStrategy {
public:
    void Start(IJQDevice& device, SIZE size) override;
    std::optional<BalloonPosition> NextPosition() override;

private:
    struct Candidate {
        SIZE gap;        ///< between the anchor and the balloon
        POINT direction; ///< the signs of the offset
        int level;
    };

    void AddCandidates(SIZE gap, int level);

    std::vector<Candidate> m_candidates;
    std::size_t m_next = 0;
    SIZE m_half{};
};

} // namespace jqMap
