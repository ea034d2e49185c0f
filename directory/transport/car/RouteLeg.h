#pragma once

#include "directory/transport/car/CarRouteSearch_CurrentState.h"

/// A point of a car route, with the instructions that lead from it to the next as far as they are told. These are
/// numbered from 1; number 0 is the point itself.
class RouteLeg {
public:
    /// Without `details` it has no instructions to tell. The state must outlive it.
    RouteLeg(const CarRouteState& state, int point, bool details);

    City& GetCity() const { return m_state.GetDirectory().GetCity(); }
    VeskRouting::IDirectionItem& GetItem(int number) const { return *m_route->GetItem(m_point + number); }
    int GetInstructionCount() const { return m_instructionCount; }
    bool IsFirst() const { return m_point == 0; }
    bool IsLast() const { return m_state.GetRoutePoints().back() == m_point; }

    std::wstring MakeTitleHtml() const;
    /// The name of the picture with the point's letter.
    std::wstring MakeMarkerImage() const;
    std::wstring MakeLink(int number) const { return CarRouteState::MakePartLink(m_point + number); }

    /// Of the whole leg, told or not. Each is empty when it comes to nothing.
    std::wstring FormatLength() const;
    std::wstring FormatDuration() const;
    /// Of one instruction.
    std::wstring FormatLengthOf(int number) const;

private:
    const CarRouteState& m_state;
    VeskRouting::DirectionsPtr m_route;
    int m_point;
    CarRouteState::PointSummary m_summary;
    int m_instructionCount;
};
