#include "routing/car/directions/InstructionCode.h"

#include "core/text/Conversion.h"

namespace VeskRouting {
namespace {

constexpr const char* kCompassNames[] = {"north", "north-east", "east", "south-east",
                                         "south", "south-west", "west", "north-west"};
constexpr const char* kTurnNames[] = {"straight", "bear-left",   "left",  "sharp-left",
                                      "u-turn",   "sharp-right", "right", "bear-right"};

struct Namer final : ICodeInstructionVisitor {
    void VisitBegin(const BeginCodeInstruction& begin) override {
        code = std::string("begin ") + kCompassNames[begin.compass];
    }
    void VisitEnd(const EndCodeInstruction&) override { code = "end"; }
    void VisitCircle(const CircleCodeInstruction& circle) override { code = "circle " + std::to_string(circle.exits); }
    void VisitStopOnCircle(const StopOnCircleCodeInstruction& circle) override {
        code = "stop-on-circle " + std::to_string(circle.exits);
    }
    void VisitFullCircle(const FullCircleCodeInstruction&) override { code = "full-circle"; }
    void VisitManeuver(const ManeuverCodeInstruction& maneuver) override {
        code = "maneuver " + WideToAnsi(maneuver.text);
    }
    void VisitFork(const ForkCodeInstruction& fork) override { code = "fork " + std::to_string(fork.branch); }
    void VisitCross(const CrossCodeInstruction& cross) override {
        code = std::string("cross ") + kTurnNames[cross.turn] + (cross.ambiguous ? " ambiguous" : "");
    }
    void VisitStopUTurn(const StopUTurnCodeInstruction&) override { code = "stop-u-turn"; }

    std::string code;
};

} // namespace

std::string InstructionCode(const CodeInstructionBase& instruction) {
    Namer namer;
    instruction.Accept(namer);
    return namer.code;
}

} // namespace VeskRouting
