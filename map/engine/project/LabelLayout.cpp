#include "map/engine/project/LabelLayout.h"

#include "core/text/RussianCase.h"
#include "map/engine/data/MapText.h"
#include "map/engine/device/GraphLib.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "map/engine/project/RaisedPoints.h"
#include "platform/sync/SharedWork.h"

#include <array>
#include <bitset>
#include <numbers>

namespace jqMap {
namespace {

// Sizes are pixels of an ordinary screen.
constexpr double kMaxLabelSize = 250;
constexpr double kMaxMinorLabelSize = 64;
constexpr double kSideStep = 12;        ///< by which an area's name clears its middle when it cannot have it
constexpr double kRepeatDistance = 240; ///< along one line
constexpr double kRepeatGap = 200;      ///< between equal names, whatever lines they are written along
constexpr double kReach = 475;          ///< from name to name, of those that decide on one
constexpr double kMinorReach = 130;     ///< the same for house numbers and the like
constexpr double kLongStreet = 360;     ///< which rather has its name over lesser symbols than none: 400 of any picture
constexpr double kPadding = 3;
constexpr double kBeside = 18;     ///< from a line to the middle of its name, where it clears symbols on the line
constexpr double kFromOthers = 22; ///< at least, from there to lines of other names
constexpr double kSymbolGap = 0.5;
constexpr int kWrapWidth = 130;
constexpr int kPathLetterSpacing = 1;

constexpr double kMinStraightness = 0.985; ///< of the line under a name: its chord over its length
constexpr double kMinAreaSize = 0.7;       ///< as a share of its name's width
constexpr int kMaxRepeats = 500;

/// A line's name tries so many places for its choices: symbols may take most of them, or raised buildings hide them.
constexpr int kMostPlaces = 32;
constexpr int kMostPlacesAmongBuildings = 8; ///< where it takes long to look at one
constexpr double kPlaceGap = 4;              ///< on average: a short stretch has fewer places
constexpr int kMostChoices = 3;
constexpr double kChoiceGap = 30;
constexpr int kRankBehindBuildings = std::numeric_limits<int>::min();

/// Views of one nominal scale differ in their last digits. The layout is made for the next of eight steps in each
/// doubling, none of which is a round number.
double LayoutScale(int scale) {
    constexpr double kSteps = 8;
    constexpr double kPhase = 0.5;
    return std::exp2((std::ceil(std::log2(std::max(scale, 1)) * kSteps - kPhase) + kPhase) / kSteps);
}

double MaxSizeOf(int rank) {
    return rank < 0 ? kMaxMinorLabelSize : kMaxLabelSize;
}

tagGeoPoint ToMapPoint(GeoDoublePoint point) {
    return {ToCoordinate(point.x), ToCoordinate(point.y)};
}

/// From -1 at the start of its text to 1 at the end.
tagGeoPoint PointOf(const LabelBox& box, double share) {
    const double distance = share * box.halfWidth;
    return ToMapPoint({box.centre.x + distance * box.axis.x, box.centre.y + distance * box.axis.y});
}

GeoRect BoundsOf(const LabelBox& box) {
    const auto [x, y] = box.centre;
    const double across = box.Reach({1, 0}), along = box.Reach({0, 1});
    return {ToMapPoint({x - across, y - along}), ToMapPoint({x + across, y + along})};
}

/// A line of at least two points, for finding places by their distance along it. Beyond its ends it goes straight on.
class MeasuredLine {
public:
    explicit MeasuredLine(GeoChain line) : m_line(line), m_distances(line.size()) {
        for (std::size_t index = 1; index < line.size(); ++index)
            m_distances[index] = m_distances[index - 1] + PointDistance(line[index - 1], line[index]);
    }

    GeoDoublePoint PointAt(double distance) const {
        const std::size_t next = NextVertex(distance);
        const tagGeoPoint from = m_line[next - 1], to = m_line[next];
        const double start = m_distances[next - 1], length = m_distances[next] - start;
        const double share = length > 0 ? (distance - start) / length : 0;
        return {from.x + share * (double(to.x) - from.x), from.y + share * (double(to.y) - from.y)};
    }

    GeoChain VerticesBetween(double first, double last) const {
        return m_line.subspan(NextVertex(first), NextVertex(last) - NextVertex(first));
    }

private:
    std::size_t NextVertex(double distance) const {
        return std::lower_bound(m_distances.begin() + 1, m_distances.end() - 1, distance) - m_distances.begin();
    }

    GeoChain m_line;
    std::vector<double> m_distances; ///< of its points
};

/// The box of a name whose middle lies at that distance; false where the line bends too much.
bool PlaceAlong(const MeasuredLine& line, double distance, double width, double height, LabelBox& box) {
    const GeoDoublePoint from = line.PointAt(distance - width / 2), to = line.PointAt(distance + width / 2);
    const double dx = to.x - from.x, dy = to.y - from.y;
    const double chord = std::sqrt(dx * dx + dy * dy);
    if (chord <= kMinStraightness * width)
        return false;
    box = {{from.x + dx / 2, from.y + dy / 2}, {dx / chord, dy / chord}, width / 2, height / 2};
    return true;
}

/// Cuts the next line off the text: as many whole words as fit, and at least one.
std::string_view TakeLine(std::string_view& text, const LabelMetrics& metrics) {
    std::size_t end = std::min(text.find(' '), text.size());
    while (end < text.size()) {
        const std::size_t next = std::min(text.find(' ', end + 1), text.size());
        if (metrics.GetWidth(text.substr(0, next)) > kWrapWidth)
            break;
        end = next;
    }
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return line;
}

SIZE MeasureLines(std::string_view text, const LabelMetrics& metrics) {
    SIZE size{};
    while (!text.empty())
        size = {std::max(size.cx, metrics.GetWidth(TakeLine(text, metrics))), size.cy + metrics.GetHeight()};
    return size;
}

} // namespace

bool WrittenLabels::Serve(IJQDevice& shown) const {
    return device == &shown && area.BoundsCover(VisibleRectOf(shown));
}

/// Where a line's name may stand in one of its stretches.
struct LabelLayout::Places {
    /// From the best place on. After those beside it, each lies far from all before. False where the line bends too
    /// much. The side is 0 on the line, 1 or -1 beside it.
    bool Find(int number, int side, Label& label, LabelBox& box) const {
        constexpr double kSides[] = {0, 1, -1};
        const double turns = number * std::numbers::phi;
        label.distance = number < 3 ? std::clamp(best + kSides[number] * step, first, last)
                                    : std::lerp(first, last, turns - static_cast<int>(turns));
        if (!PlaceAlong(line, label.distance, width, height, box))
            return false;
        label.shift = {-side * gap * box.axis.y, side * gap * box.axis.x};
        box.centre = {box.centre.x + label.shift.x, box.centre.y + label.shift.y};
        return true;
    }

    tagGeoPoint middle;
    const MeasuredLine& line;
    double first, best, last, step;
    double width, height;
    double gap; ///< from the line to the middle of a name beside it
};

void LabelLayout::Begin(IJQDevice& device, double spare, std::span<const RECT> markers) {
    constexpr double kPixelsPerMetre = LabelMetrics::kPixelsPerTenth * 10000;
    m_added.clear();
    m_labels.clear();
    m_granted.clear();
    m_lines.clear();
    m_mayGoBeside = true;
    m_written.clear();
    m_buildings.clear();
    m_scale = device.GetTransform()->GetScale();
    m_unitsPerPixel = LayoutScale(m_scale) / (m_project.GetUnitFactor() * kPixelsPerMetre);
    m_contest.Clear(kRepeatGap * m_unitsPerPixel);
    m_visibleRect = Inflated(VisibleRectOf(device), spare * m_unitsPerPixel);
    m_markers.clear();
    for (const RECT& marker : markers)
        m_markers.push_back(BoxOf(marker, device));
    // Beyond the reach, the rivals of rivals are counted. Few names are nearly as long as they may be.
    m_searchRect = Inflated(m_visibleRect, (kReach + 2.4 * kRepeatGap + 2 * kMaxLabelSize) * m_unitsPerPixel);
    // Minor labels also decide on names behind raised buildings, which are longer than they.
    const int minorSizes = AreBuildingsRaised(m_project, device) ? 6 : 4;
    m_minorSearchRect = Inflated(m_visibleRect, minorSizes * kMaxMinorLabelSize * m_unitsPerPixel);
}

const LabelMetrics& LabelLayout::MetricsOf(int textCode) {
    const auto found = m_metrics.find(textCode);
    if (found != m_metrics.end())
        return found->second;
    const LOGFONTW& font = m_project.GetGraphLib().Find(kTextSymbol, textCode).GetFontSymbol().GetLogFont();
    return m_metrics.try_emplace(textCode, font).first->second;
}

void LabelLayout::AddParts(const Added& added) {
    const auto& [object, text, style, metrics] = added;
    if (!object.IsVisible())
        return;
    const Label label{text, style.textCode};
    const LabelContest::Claim claim{.rank = style.rank,
                                    .objectId = object.GetObjectId(),
                                    .covers = object.GetLength() >= kLongStreet * m_unitsPerPixel
                                                  ? LabelContest::kLesserSymbols
                                                  : LabelContest::kLesserNames};
    bool level = false;
    for (const GeoComplex& part : object.GetParts()) {
        if (!part.IsVisible())
            continue;
        if (part.GetType() == kPartAnnotation)
            m_written.push_back({part.GetText().value_or(FromMapText(text)),
                                 style.textCode,
                                 {part.GetPoints().begin(), part.GetPoints().end()}});
        else if (part.GetType() != kPartPolyline)
            level = true;
        else if (!text.empty() && part.GetPointCount() >= 2)
            m_lines.push_back({&part, label, claim, metrics});
    }
    if (level && !text.empty())
        AddLevel(added, label, claim);
}

void LabelLayout::AddSymbols(const GeoObject& object, int reach, int rank) {
    const double half = reach * LabelMetrics::kPixelsPerTenth * m_unitsPerPixel;
    for (const GeoComplex& part : object.GetParts()) {
        if (part.GetType() != kPartPoints)
            continue;
        for (const tagGeoPoint point : part.GetPoints())
            m_contest.TakeRoom({{double(point.x), double(point.y)}, {1, 0}, half, half}, rank);
    }
}

int LabelLayout::GetDown() const {
    return RaisedPoint(m_project, {0, 0}, kMaxRaise).y < 0 ? 1 : -1;
}

void LabelLayout::Enter(const Choice& choice) {
    m_labels.push_back(choice.label);
    m_contest.Add(choice.claim);
}

std::vector<LabelLayout::Choice> LabelLayout::ChooseAlong(const Line& line) const {
    auto [part, label, claim, metrics] = line;
    std::vector<Choice> choices;
    const double pixels = metrics->GetWidth(label.text) + kPathLetterSpacing * label.text.size() + 2 * kPadding;
    const double width = pixels * m_unitsPerPixel;
    const double height = (metrics->GetHeight() + 2 * kPadding) * m_unitsPerPixel;
    const double length = part->GetLength();
    if (std::hypot(width, height) > MaxSizeOf(claim.rank) * m_unitsPerPixel || length < width)
        return choices;
    const int count = std::clamp(ToCoordinate(length / (kRepeatDistance * m_unitsPerPixel)), 1, kMaxRepeats);
    const double stretch = length / count;
    // Each line has its names at another share of their stretches, or those of a street grid would all meet.
    const double share = 0.2 + 0.6 * std::fmod(claim.objectId * std::numbers::phi, 1.0);
    const double step = MaxSizeOf(claim.rank) / 2 * m_unitsPerPixel;
    const MeasuredLine measured(part->GetPoints());
    label.path = part->GetPoints();
    if (claim.rank >= 0)
        claim.name = std::hash<std::wstring>()(ToLowerRu(FromMapText(label.text)));
    for (int index = 0; index < count; ++index) {
        const double first = std::max(index * stretch, width / 2);
        const double last = std::max(std::min((index + 1) * stretch, length - width / 2), first);
        const double middle = std::midpoint(first, last);
        const tagGeoPoint centre = ToMapPoint(measured.PointAt(middle));
        if (GetSearchRect(claim.rank).ContainsPoint(centre))
            AddChoices({centre, measured, std::max(first, middle - 2 * step), std::lerp(first, last, share),
                        std::min(last, middle + 2 * step), step, width, height, kBeside * m_unitsPerPixel},
                       label, claim, choices);
    }
    return choices;
}

void LabelLayout::AddChoices(const Places& places, Label label, LabelContest::Claim claim,
                             std::vector<Choice>& choices) const {
    const LabelContest::Obstacle worst = claim.covers;
    const int most = m_buildings.empty() ? kMostPlaces : kMostPlacesAmongBuildings;
    const int count = std::min(most, 3 + ToCoordinate((places.last - places.first) / (kPlaceGap * m_unitsPerPixel)));
    bool isStraight = false;
    std::bitset<kMostPlaces> isHidden;
    std::vector<const GeoComplex*> neighbours;
    // What beats a name would also beat it a few pixels further on.
    const auto isNearChoice = [&] {
        return std::any_of(choices.end() - claim.choice, choices.end(), [&](const Choice& earlier) {
            return earlier.claim.box.DistanceTo(claim.box) < kChoiceGap * m_unitsPerPixel;
        });
    };
    const auto enterAll = [&](std::initializer_list<int> sides, LabelContest::Obstacle obstacle) {
        claim.covers = obstacle;
        for (int number = 0; number < count && claim.choice < kMostChoices; ++number)
            for (const int side : sides)
                if (places.Find(number, side, label, claim.box)) {
                    isStraight = true;
                    if (!isNearChoice() && m_contest.IsFree(claim) && (side == 0 || !IsNear(neighbours, claim.box)) &&
                        (claim.rank == kRankBehindBuildings ||
                         !(isHidden[number] = isHidden[number] || IsBehindBuildings(claim.box)))) {
                        choices.push_back({label, claim});
                        ++claim.choice;
                    }
                }
    };
    enterAll({0}, LabelContest::kNothing);
    if (!isStraight)
        return;
    if (claim.choice == 0)
        enterAll({0}, LabelContest::kLesserNames);
    claim.makeshift = claim.choice == 0;
    if (claim.choice == 0 && m_buildings.empty() && m_mayGoBeside) {
        const double reach = (places.last - places.first + places.width) / 2;
        neighbours = FindNeighbours(Inflated({places.middle, places.middle}, reach), label.text);
        enterAll({1, -1}, LabelContest::kLesserNames);
    }
    if (claim.choice == 0 && worst == LabelContest::kLesserSymbols)
        enterAll({0}, worst);
    if (claim.choice == 0 && !m_buildings.empty()) {
        claim.rank = kRankBehindBuildings;
        enterAll({0}, LabelContest::kNothing);
    }
}

void LabelLayout::AddLevel(const Added& added, const Label& label, LabelContest::Claim claim) {
    const auto& [object, text, style, metrics] = added;
    const SIZE size = MeasureLines(text, *metrics);
    const GeoComplex& first = object.GetParts().front();
    const bool isArea = first.GetType() == kPartRing;
    if (std::hypot(size.cx + 2 * kPadding, size.cy) > MaxSizeOf(style.rank) ||
        (isArea && std::max(object.SpanX(), object.SpanY()) < kMinAreaSize * size.cx * m_unitsPerPixel))
        return;
    // The outer ring speaks for an area: the middle of a courtyard's ring is no place on the roof.
    const tagGeoPoint ground =
        isArea && !object.HasLabelPoint() ? PartRepresentativePoint(first) : ObjectRepresentativePoint(object);
    const tagGeoPoint anchor = RaisedPoint(m_project, ground, style.raised ? first.GetHeight() : 0);
    if (style.buildings && style.buildings->IsHidden(object, anchor))
        return;
    const bool hasSymbol = !isArea && style.pointReach > 0;
    const double clearance = hasSymbol ? style.pointReach * LabelMetrics::kPixelsPerTenth + kSymbolGap : kSideStep;
    const double drop = GetDown() * (clearance + size.cy / 2.0) * m_unitsPerPixel;
    const auto enterAt = [&](double offset) {
        claim.box = {{double(anchor.x), anchor.y + offset},
                     {1, 0},
                     (size.cx / 2.0 + kPadding) * m_unitsPerPixel,
                     size.cy / 2.0 * m_unitsPerPixel};
        Enter({label, claim});
        ++claim.choice;
        claim.makeshift = true;
    };
    enterAt(hasSymbol ? drop : 0);
    // Off its middle, the name of a building would stand on another.
    if (style.rank < 0 || first.HasHeight())
        return;
    enterAt(-drop);
    if (!hasSymbol)
        enterAt(drop);
}

std::vector<const GeoComplex*> LabelLayout::FindNeighbours(const GeoRect& bounds, std::string_view name) const {
    const GeoRect around = Inflated(bounds, (kBeside + kFromOthers) * m_unitsPerPixel);
    std::vector<const GeoComplex*> neighbours;
    for (const Line& line : m_lines)
        if (line.part->BoundsMeet(around) && line.label.text != name)
            neighbours.push_back(line.part);
    return neighbours;
}

bool LabelLayout::IsNear(const std::vector<const GeoComplex*>& neighbours, const LabelBox& box) const {
    const double reach = kFromOthers * m_unitsPerPixel;
    const auto isNear = [&](double share) {
        const tagGeoPoint place = PointOf(box, share);
        const GeoRect around = Inflated({place, place}, reach);
        return std::ranges::any_of(
            neighbours, [&](const GeoComplex* line) { return line->BoundsMeet(around) && line->Intersects(around); });
    };
    // Near one place of three, it may be a crossing.
    return isNear(0) ? isNear(-0.8) || isNear(0.8) : isNear(-0.8) && isNear(0.8);
}

bool LabelLayout::IsBehindBuildings(const LabelBox& box) const {
    const std::array places{PointOf(box, -1), PointOf(box, -0.5), PointOf(box, 0), PointOf(box, 0.5), PointOf(box, 1)};
    return std::ranges::any_of(m_buildings, [&](const RaisedBuildings& each) { return each.CoverAny(places); });
}

void LabelLayout::SeekPlaces() {
    std::ranges::for_each(m_added, std::bind_front(&LabelLayout::AddParts, this));
    m_contest.TakeRoomOfNames();
    std::vector<std::vector<Choice>> choices(m_lines.size());
    Platform::ShareWork(static_cast<int>(m_lines.size()),
                        [&](int line) { choices[line] = ChooseAlong(m_lines[line]); });
    for (const std::vector<Choice>& ofLine : choices)
        std::ranges::for_each(ofLine, std::bind_front(&LabelLayout::Enter, this));
    // Names choose their places without these: those beyond the view are unknown, and panning would move more names.
    for (const LabelBox& marker : m_markers)
        m_contest.TakeRoom(marker);
    m_contest.Decide(kReach * m_unitsPerPixel, kMinorReach * m_unitsPerPixel);
    for (std::size_t index = 0; index < m_labels.size(); ++index)
        if (BoundsOf(m_contest.GetClaim(index).box).BoundsMeet(m_visibleRect) && m_contest.IsGranted(index))
            m_granted.push_back(index);
}

WrittenLabels LabelLayout::LayOut(IJQDevice& device) {
    for (const std::size_t index : m_granted) {
        const Label& label = m_labels[index];
        const LabelBox& box = m_contest.GetClaim(index).box;
        if (label.path.empty())
            WriteLevel(device, label, box);
        else
            WriteAlong(device, label, box);
    }
    return {&device, m_visibleRect, std::move(m_written)};
}

void LabelLayout::Draw(IJQDevice& device, const WrittenLabels& written) const {
    GraphLib& library = m_project.GetGraphLib();
    const GeoRect view = VisibleRectOf(device);
    for (const auto& [text, textCode, path, bounds, drop] : written.labels) {
        if (bounds && !bounds->BoundsMeet(view))
            continue;
        POINT* const pixels = device.GetTransform()->SetSinglePart(path.data(), path.size());
        for (POINT& pixel : std::span(pixels, path.size()))
            pixel.y += drop;
        library.DrawText(device, pixels, static_cast<int>(path.size()), text, textCode, false,
                         path.size() > 1 ? kLabelCentredOnPath : kLabelCentred);
    }
    library.ReleaseObjects(device);
}

LabelBox LabelLayout::BoxOf(const RECT& marker, IJQDevice& device) const {
    auto& transform = *device.GetTransform();
    const tagGeoPoint corner = m_visibleRect.GetMin();
    const POINT pixel = *transform.SetSinglePart(&corner, 1);
    const auto toMap = [&](double pixels) { return transform.DeviceLengthToMap(pixels); };
    return {{corner.x + toMap((marker.left + marker.right) / 2.0 - pixel.x),
             corner.y + GetDown() * toMap((marker.top + marker.bottom) / 2.0 - pixel.y)},
            {1, 0},
            toMap(marker.right - marker.left) / 2,
            toMap(marker.bottom - marker.top) / 2};
}

void LabelLayout::WriteAlong(IJQDevice& device, const Label& label, const LabelBox& box) {
    auto& transform = *device.GetTransform();
    const std::wstring text = FromMapText(label.text);
    const SIZE size = m_project.GetGraphLib().MeasureText(device, text, label.textCode, kLabelCentredOnPath);
    const double half = transform.DeviceLengthToMap(size.cx / 2.0);
    const double spare = transform.DeviceLengthToMap(size.cy);

    // The text reads from left to right, so it may run against the line; the spare length lies at its end.
    const GeoDoublePoint axis = box.axis;
    const bool forwards = axis.x > 0 || (axis.x == 0 && axis.y < 0);
    const MeasuredLine line(label.path);
    const double first = label.distance - half - (forwards ? 0 : spare);
    const double last = label.distance + half + (forwards ? spare : 0);
    std::vector<tagGeoPoint> path{ToMapPoint(line.PointAt(first))};
    std::ranges::copy(line.VerticesBetween(first, last), std::back_inserter(path));
    path.push_back(ToMapPoint(line.PointAt(last)));
    for (tagGeoPoint& point : path)
        point = ToMapPoint({point.x + label.shift.x, point.y + label.shift.y});
    if (!forwards)
        std::ranges::reverse(path);
    m_written.push_back({text, label.textCode, std::move(path), BoundsOf(box)});
}

void LabelLayout::WriteLevel(IJQDevice& device, const Label& label, const LabelBox& box) {
    const LabelMetrics& metrics = MetricsOf(label.textCode);
    std::vector<std::wstring> lines;
    for (std::string_view rest = label.text; !rest.empty();)
        lines.push_back(FromMapText(TakeLine(rest, metrics)));
    const int step =
        lines.size() > 1 ? m_project.GetGraphLib().MeasureText(device, lines[0], label.textCode, kLabelCentred).cy : 0;
    int drop = -step * static_cast<int>(lines.size() - 1) / 2;
    for (std::wstring& line : lines) {
        m_written.push_back({std::move(line), label.textCode, {ToMapPoint(box.centre)}, BoundsOf(box), drop});
        drop += step;
    }
}

} // namespace jqMap
