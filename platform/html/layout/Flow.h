#pragma once

#include "platform/html/layout/Floats.h"

#include <algorithm>
#include <utility>

namespace Platform::Html {

/// How far the content of an independent box has been laid out. Margins that meet are held back until something
/// solid follows, and then count as one.
class Flow {
public:
    explicit Flow(Context& context) : floats(context) {}

    /// Floats in a box that still waits move along with its top.
    void AddMargin(float margin) {
        if (m_waiting.empty())
            floats.Settle();
        else if (const float distance = NextTopAfter(margin) - NextTop(); distance != 0)
            floats.MoveUnsettled(distance);
        m_largestMargin = std::max(m_largestMargin, margin);
        m_lowestMargin = std::min(m_lowestMargin, margin);
    }

    /// The end of the last solid thing.
    float Bottom() const { return m_bottom; }

    /// Where something solid would start now.
    float NextTop() const { return NextTopAfter(0); }

    float NextTopAfter(float margin) const {
        const float margins = std::max(m_largestMargin, margin) + std::min(m_lowestMargin, margin);
        return m_bottom + (m_besideFloats > 0 ? std::max(0.0f, margins - m_besideFloats) : margins);
    }

    /// The box will start where the next solid thing does.
    void Await(Box& box) { m_waiting.push_back(&box); }

    /// False when something solid has come since the innermost open box began to wait.
    bool IsWaiting() const { return !m_waiting.empty(); }

    /// For a box that has turned out empty. It stays with the top of its parent if that still waits.
    void EndEmpty(const Box& box) {
        if (m_waiting.front() != &box)
            return;
        PlaceWaiting(NextTop());
        m_besideFloats = std::min(m_besideFloats, std::max(0.0f, m_largestMargin + m_lowestMargin));
    }

    /// The next box starts below floats that end there. Its margin, and those that meet it, lie beside them.
    void Clear(float bottom) {
        if (IsWaiting())
            Start();
        m_besideFloats = bottom - m_bottom;
        m_bottom = Checked(bottom);
    }

    /// Something solid starts; returns where.
    float Start() {
        MoveTo(NextTop());
        floats.Settle();
        PlaceWaiting(m_bottom);
        return m_bottom;
    }

    /// Forgets the margins that were held back.
    void MoveTo(float bottom) {
        m_bottom = Checked(bottom);
        m_largestMargin = m_lowestMargin = m_besideFloats = 0;
    }

    Floats floats;
    std::vector<float> baselines; ///< Of all lines so far.

private:
    void PlaceWaiting(float top) {
        for (Box* box : std::exchange(m_waiting, {}))
            box->y = top;
    }

    float m_bottom = 0;
    float m_largestMargin = 0;
    float m_lowestMargin = 0;
    float m_besideFloats = 0; ///< So much of the margins lies above the bottom.
    std::vector<Box*> m_waiting;
};

} // namespace Platform::Html
