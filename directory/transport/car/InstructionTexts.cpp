#include "directory/transport/car/InstructionTexts.h"

#include "city/BaseQueryCache.h"
#include "core/Exceptions.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "core/text/WordList.h"
#include "strings/CarRouteText.h"
#include "strings/SearchFieldText.h"

#include <algorithm>
#include <array>

using namespace CarRouteText;
using namespace VeskRouting;

namespace {

constexpr UINT kNoWord = 0;

/// By Compass.
constexpr std::array<UINT, 8> kGeoDirectionNames{kNorthWord, kNorthEastWord, kEastWord, kSouthEastWord,
                                                 kSouthWord, kSouthWestWord, kWestWord, kNorthWestWord};
constexpr int kLeftBranch = 1;

struct TurnWords {
    UINT first;
    UINT second;
};

/// By RouteTurnType.
using TurnTable = std::array<TurnWords, 8>;

constexpr TurnTable kTurnNouns{{
    {kNoWord, kStraight},
    {kSlightNoun, kLeft},
    {kTurnNoun, kLeft},
    {kSharpNoun, kLeft},
    {kNoWord, kUTurnNoun},
    {kSharpNoun, kRight},
    {kTurnNoun, kRight},
    {kSlightNoun, kRight},
}};

constexpr TurnTable kTurnVerbs{{
    {kNoWord, kStraight},
    {kSlightVerb, kMoreLeft},
    {kTurnVerb, kLeft},
    {kTurnVerb, kLeft},
    {kNoWord, kUTurnVerb},
    {kTurnVerb, kRight},
    {kTurnVerb, kRight},
    {kSlightVerb, kMoreRight},
}};

/// What one use of the instructions says differently from another.
struct Wording {
    const TurnTable& turns = kTurnNouns;
    UINT begin = kHead;
    UINT beginWithStreet = kHeadAlong;
    bool html = false;
    bool boldStreets = false;
};

/// "по улице", "на улицу".
enum class StreetForm { kDative, kAccusative };

std::wstring GetGeoDirectionName(Compass compass) {
    if (compass < kNorth || compass > kNorthWest)
        throw Tesvil::exception("Не определен RouteGeoDirection в GetGeoDirectionName");
    return LoadStringResource(kGeoDirectionNames[compass]);
}

std::wstring GetTurnTypeName(const TurnTable& table, RouteTurnType turn) {
    if (turn < kStraightOn || turn > kBearRight)
        throw Tesvil::exception("Не определен RouteTurnType в GetTurnTypeName");

    const auto [first, second] = table[turn];
    return first == kNoWord ? LoadStringResource(second)
                            : LoadStringResource(first) + L' ' + LoadStringResource(second);
}

template <class Query>
std::wstring Declined(Query& names, std::uint32_t row, StreetForm form) {
    return form == StreetForm::kDative ? names.name_d(row) : names.name_v(row);
}

/// "ул. Ленина", but "улица Ленина" and "Северный микрорайон".
std::wstring WithWordForStreet(const std::wstring& name) {
    constexpr UINT kWordsForPlaces[] = {SearchFieldText::kStreetWords, SearchFieldText::kDistrictWords,
                                        SearchFieldText::kMicrodistrictWords};
    const bool hasItsKind = std::ranges::any_of(kWordsForPlaces, [&](UINT words) { return HoldsWordOf(name, words); });
    return hasItsKind ? name : LoadStringResource(kStreet) + L' ' + name;
}

std::wstring MakeStreetName(BaseQueryCache& data, const RoadNameRef& road, StreetForm form) {
    if (auto* streets = road.street != 0 ? data.street_query() : nullptr) {
        const std::wstring declined = Declined(*streets, road.street, form);
        return declined.empty() ? WithWordForStreet(streets->get(road.street).name) : declined;
    }

    auto* roads = road.road_names.empty() ? nullptr : data.road_name_query();
    if (!roads)
        return {};
    const std::wstring declined = Declined(*roads, road.road_names.front(), form);
    return declined.empty() ? roads->name(road.road_names.front()) : declined;
}

class InstructionWriter final : public ICodeInstructionVisitor {
public:
    InstructionWriter(BaseQueryCache& data, IDirectionItem& item, const Wording& wording)
        : m_data(data), m_item(item), m_wording(wording) {}

    std::wstring Write() {
        if (const InstructionPtr instruction = m_item.GetInstruction())
            instruction->Accept(*this);
        return m_text;
    }

private:
    void VisitBegin(const BeginCodeInstruction& begin) override {
        const std::wstring direction = GetGeoDirectionName(begin.compass);
        Say(begin, FillStringResource(
                       begin.road.IsNamed() ? m_wording.beginWithStreet : m_wording.begin,
                       {{L"{direction_name}", direction}, {L"{street_name}", Street(begin, StreetForm::kDative)}}));
    }

    void VisitEnd(const EndCodeInstruction&) override {}

    void VisitCircle(const CircleCodeInstruction& circle) override {
        Say(circle, FillStringResource(circle.road.IsNamed() ? kCircleOnto : kCircle,
                                       {{L"{N}", std::to_wstring(circle.exits)},
                                        {L"{street_descr}", Street(circle, StreetForm::kAccusative)}}));
    }

    void VisitStopOnCircle(const StopOnCircleCodeInstruction& stop) override {
        Say(stop, FillStringResource(stop.exits == 0 ? kStopOnCircle : kStopAfterExit,
                                     {{L"{N}", std::to_wstring(stop.exits)}}));
    }

    void VisitFullCircle(const FullCircleCodeInstruction& circle) override {
        Say(circle, LoadStringResource(kFullCircle));
    }

    void VisitManeuver(const ManeuverCodeInstruction& maneuver) override { m_text = Quoted(maneuver.text); }

    void VisitFork(const ForkCodeInstruction& fork) override {
        const std::wstring side = LoadStringResource(fork.branch == kLeftBranch ? kLeft : kRight);
        Say(fork,
            FillStringResource(fork.road.IsNamed() ? kForkOnto : kFork,
                               {{L"{direction}", side}, {L"{street_name}", Street(fork, StreetForm::kAccusative)}}));
    }

    void VisitCross(const CrossCodeInstruction& cross) override {
        std::wstring text = GetTurnTypeName(m_wording.turns, cross.turn);
        if (cross.road.IsNamed()) {
            const bool straight = cross.turn == kStraightOn;
            text += L' ' + LoadStringResource(straight ? kAlong : kOnto) + L' ';
            text += Street(cross, straight ? StreetForm::kDative : StreetForm::kAccusative);
        }
        Say(cross, text);
    }

    void VisitStopUTurn(const StopUTurnCodeInstruction&) override { m_text = LoadStringResource(kStopUTurn); }

    void Say(const CodeInstructionBase& instruction, const std::wstring& text) {
        m_text = instruction.text.empty() ? text : L'(' + Quoted(instruction.text) + L") " + text;
    }

    std::wstring Street(const CodeInstructionBase& instruction, StreetForm form) {
        if (m_item.GetText().empty())
            m_item.SetText(MakeStreetName(m_data, instruction.road, form));

        const std::wstring name = Quoted(m_item.GetText());
        return m_wording.boldStreets ? L"<b>" + name + L"</b>" : name;
    }

    std::wstring Quoted(const std::wstring& text) const { return m_wording.html ? HtmlEscape(text) : text; }

    BaseQueryCache& m_data;
    IDirectionItem& m_item;
    Wording m_wording;
    std::wstring m_text;
};

} // namespace

std::wstring MakeInstructionText(BaseQueryCache& data, IDirectionItem& item) {
    return InstructionWriter(data, item, {}).Write();
}

std::wstring MakeInstructionScreenText(BaseQueryCache& data, IDirectionItem& item) {
    return InstructionWriter(data, item, {.html = true}).Write();
}

std::wstring MakeInstructionPrintText(BaseQueryCache& data, IDirectionItem& item, bool continues) {
    const Wording wording{.turns = kTurnVerbs,
                          .begin = continues ? kDriveOn : kDrive,
                          .beginWithStreet = continues ? kDriveOnAlong : kDriveAlong,
                          .html = true,
                          .boldStreets = true};
    return InstructionWriter(data, item, wording).Write();
}
