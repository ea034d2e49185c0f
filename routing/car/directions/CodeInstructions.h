#pragma once

#include "routing/car/geometry/DirectionGeometry.h"
#include "routing/car/route/IRouteItem.h"

#include <memory>
#include <string>
#include <utility>

/// What a driver is told to do, without the words: the user interface finds them by visiting the instruction.
namespace VeskRouting {

/// Anticlockwise.
enum RouteTurnType : int {
    kStraightOn,
    kBearLeft,
    kTurnLeft,
    kSharpLeft,
    kUTurn,
    kSharpRight,
    kTurnRight,
    kBearRight,
};

struct BeginCodeInstruction;
struct CircleCodeInstruction;
struct CodeInstructionBase;
struct CrossCodeInstruction;
struct EndCodeInstruction;
struct ForkCodeInstruction;
struct FullCircleCodeInstruction;
struct ManeuverCodeInstruction;
struct StopOnCircleCodeInstruction;
struct StopUTurnCodeInstruction;

class ICodeInstructionVisitor {
public:
    virtual ~ICodeInstructionVisitor() = default;

    virtual void VisitBegin(const BeginCodeInstruction& instruction) = 0;
    virtual void VisitEnd(const EndCodeInstruction& instruction) = 0;
    virtual void VisitCircle(const CircleCodeInstruction& instruction) = 0;
    virtual void VisitStopOnCircle(const StopOnCircleCodeInstruction& instruction) = 0;
    virtual void VisitFullCircle(const FullCircleCodeInstruction& instruction) = 0;
    virtual void VisitManeuver(const ManeuverCodeInstruction& instruction) = 0;
    virtual void VisitFork(const ForkCodeInstruction& instruction) = 0;
    /// No instruction calls it.
    virtual void VisitReserved(const CodeInstructionBase&) {}
    virtual void VisitCross(const CrossCodeInstruction& instruction) = 0;
    virtual void VisitStopUTurn(const StopUTurnCodeInstruction& instruction) = 0;
};

struct CodeInstructionBase {
    explicit CodeInstructionBase(RoadNameRef road, std::wstring text = {})
        : road(std::move(road)), text(std::move(text)) {}
    virtual ~CodeInstructionBase() = default;

    virtual void Accept(ICodeInstructionVisitor& visitor) const = 0;

    RoadNameRef road;
    /// Only a maneuver has one.
    std::wstring text;
};

using InstructionPtr = std::shared_ptr<const CodeInstructionBase>;

/// Set off along the road.
struct BeginCodeInstruction final : CodeInstructionBase {
    BeginCodeInstruction(RoadNameRef road, Compass compass) : CodeInstructionBase(std::move(road)), compass(compass) {}
    void Accept(ICodeInstructionVisitor& visitor) const override { visitor.VisitBegin(*this); }

    Compass compass;
};

/// No builder makes it.
struct EndCodeInstruction final : CodeInstructionBase {
    explicit EndCodeInstruction(RoadNameRef road) : CodeInstructionBase(std::move(road)) {}
    void Accept(ICodeInstructionVisitor& visitor) const override { visitor.VisitEnd(*this); }
};

/// Leave the roundabout for the road.
struct CircleCodeInstruction final : CodeInstructionBase {
    CircleCodeInstruction(RoadNameRef road, int exits) : CodeInstructionBase(std::move(road)), exits(exits) {}
    void Accept(ICodeInstructionVisitor& visitor) const override { visitor.VisitCircle(*this); }

    /// The one to take is the last of them.
    int exits;
};

/// The leg ends on the roundabout.
struct StopOnCircleCodeInstruction final : CodeInstructionBase {
    StopOnCircleCodeInstruction(RoadNameRef road, int exits) : CodeInstructionBase(std::move(road)), exits(exits) {}
    void Accept(ICodeInstructionVisitor& visitor) const override { visitor.VisitStopOnCircle(*this); }

    /// Those that are passed.
    int exits;
};

/// Go round the roundabout and back along the road.
struct FullCircleCodeInstruction final : CodeInstructionBase {
    explicit FullCircleCodeInstruction(RoadNameRef road) : CodeInstructionBase(std::move(road)) {}
    void Accept(ICodeInstructionVisitor& visitor) const override { visitor.VisitFullCircle(*this); }
};

/// The city file has words of its own for leaving the road.
struct ManeuverCodeInstruction final : CodeInstructionBase {
    ManeuverCodeInstruction(RoadNameRef road, std::wstring text)
        : CodeInstructionBase(std::move(road), std::move(text)) {}
    void Accept(ICodeInstructionVisitor& visitor) const override { visitor.VisitManeuver(*this); }
};

/// No builder makes it.
struct ForkCodeInstruction final : CodeInstructionBase {
    ForkCodeInstruction(RoadNameRef road, int branch) : CodeInstructionBase(std::move(road)), branch(branch) {}
    void Accept(ICodeInstructionVisitor& visitor) const override { visitor.VisitFork(*this); }

    int branch;
};

/// Take the road at a junction.
struct CrossCodeInstruction final : CodeInstructionBase {
    CrossCodeInstruction(RoadNameRef road, RouteTurnType turn, bool ambiguous)
        : CodeInstructionBase(std::move(road)), turn(turn), ambiguous(ambiguous) {}
    void Accept(ICodeInstructionVisitor& visitor) const override { visitor.VisitCross(*this); }

    RouteTurnType turn;
    /// Another road lies in much the same direction.
    bool ambiguous;
};

/// Turn round at a stop.
struct StopUTurnCodeInstruction final : CodeInstructionBase {
    StopUTurnCodeInstruction() : CodeInstructionBase({}) {}
    void Accept(ICodeInstructionVisitor& visitor) const override { visitor.VisitStopUTurn(*this); }
};

} // namespace VeskRouting
