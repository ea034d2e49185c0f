#include "map/engine/project/LabelLayout.h"

#include "map/engine/data/MapText.h"
#include "map/engine/device/GraphLib.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"

#include <numbers>

namespace jqMap {
namespace {

// Sizes are pixels of an ordinary screen.
constexpr double kMaxLabelSize = 320;
constexpr double kRepeatDistance = 430;
constexpr double kPadding = 3;
constexpr int kWrapWidth = 130;
constexpr int kPathLetterSpacing = 1;

constexpr double kMinStraightness = 0.985; ///< of the line under a name: its chord over its length
constexpr double kMinAreaSize = 0.7;       ///< as a share of its name's width
constexpr int kMaxRepeats = 500;

/// Views of one nominal scale differ in their last digits. The layout is made for the next of eight steps in each
/// doubling, none of which is a round number.
double LayoutScale(int scale) {
    constexpr double kSteps = 8;
    constexpr double kPhase = 0.5;
    return std::exp2((std::ceil(std::log2(std::max(scale, 1)) * kSteps - kPhase) + kPhase) / kSteps);
}

double Dot(GeoDoublePoint a, GeoDoublePoint b) {
    return a.x * b.x + a.y * b.y;
}

tagGeoPoint ToMapPoint(GeoDoublePoint point) {
    return {ToCoordinate(point.x), ToCoordinate(point.y)};
}

/// Moves forwards along a line of at least two points. Beyond its ends the line goes straight on.
class LineWalker {
public:
    explicit LineWalker(GeoChain line) : m_line(line), m_length(PointDistance(line[0], line[1])) {}

    /// Appends the vertices that it passes to the list, if one is given.
    GeoDoublePoint MoveTo(double distance, std::vector<tagGeoPoint>* passed = nullptr) {
        while (distance > m_start + m_length && m_segment + 2 < m_line.size()) {
            m_start += m_length;
            ++m_segment;
            m_length = PointDistance(m_line[m_segment], m_line[m_segment + 1]);
            if (passed)
                passed->push_back(m_line[m_segment]);
        }
        const tagGeoPoint from = m_line[m_segment], to = m_line[m_segment + 1];
        const double share = m_length > 0 ? (distance - m_start) / m_length : 0;
        return {from.x + share * (double(to.x) - from.x), from.y + share * (double(to.y) - from.y)};
    }

private:
    GeoChain m_line;
    std::size_t m_segment = 0;
    double m_start = 0;
    double m_length;
};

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

double LabelLayout::Box::Reach(GeoDoublePoint direction) const {
    return halfWidth * std::abs(Dot(axis, direction)) + halfHeight * std::abs(Dot({-axis.y, axis.x}, direction));
}

bool LabelLayout::Box::Overlaps(const Box& other) const {
    const GeoDoublePoint gap{other.centre.x - centre.x, other.centre.y - centre.y};
    for (const GeoDoublePoint& side : {axis, {-axis.y, axis.x}, other.axis, {-other.axis.y, other.axis.x}})
        if (std::abs(Dot(gap, side)) >= Reach(side) + other.Reach(side))
            return false;
    return true;
}

void LabelLayout::Begin(IJQDevice& device) {
    constexpr double kPixelsPerMetre = LabelMetrics::kPixelsPerTenth * 10000;
    m_labels.clear();
    m_annotations.clear();
    m_scale = device.GetTransform()->GetScale();
    m_unitsPerPixel = LayoutScale(m_scale) / (m_project.GetUnitFactor() * kPixelsPerMetre);
    m_visibleRect = VisibleRectOf(device);
    // A name that reaches into the view, and beyond it the middle of one that overlaps it.
    m_searchRect = Inflated(m_visibleRect, 1.5 * kMaxLabelSize * m_unitsPerPixel);
}

const LabelMetrics& LabelLayout::MetricsOf(int textCode) {
    const auto found = m_metrics.find(textCode);
    if (found != m_metrics.end())
        return found->second;
    const LOGFONTW& font = m_project.GetGraphLib().Find(kTextSymbol, textCode).GetFontSymbol().GetLogFont();
    return m_metrics.try_emplace(textCode, font).first->second;
}

void LabelLayout::Add(const GeoObject& object, std::string_view text, const LabelStyle& style) {
    if (!object.IsVisible())
        return;
    const Label label{.text = text, .style = style, .objectId = object.GetObjectId()};
    bool level = false;
    for (const GeoComplex& part : object.GetParts()) {
        if (!part.IsVisible())
            continue;
        if (part.GetType() == kPartAnnotation)
            m_annotations.push_back({&part, text, style.textCode});
        else if (part.GetType() != kPartPolyline)
            level = true;
        else if (!text.empty() && part.GetPointCount() >= 2)
            AddAlong(part, label);
    }
    if (level && !text.empty())
        AddLevel(object, label);
}

void LabelLayout::AddAlong(const GeoComplex& line, Label label) {
    const LabelMetrics& metrics = MetricsOf(label.style.textCode);
    const double pixels = metrics.GetWidth(label.text) + kPathLetterSpacing * label.text.size() + 2 * kPadding;
    const double width = pixels * m_unitsPerPixel;
    const double length = line.GetLength();
    if (pixels > kMaxLabelSize || length < width)
        return;
    const int count = std::clamp(ToCoordinate(length / (kRepeatDistance * m_unitsPerPixel)), 1, kMaxRepeats);
    // Each line has its names at another share of their stretches, or those of a street grid would all meet.
    const double share = 0.2 + 0.6 * std::fmod(label.objectId * std::numbers::phi, 1.0);
    LineWalker walker(line.GetPoints());
    label.path = line.GetPoints();
    for (int index = 0; index < count; ++index) {
        label.distance = index * length / count + width / 2 + share * (length / count - width);
        const GeoDoublePoint from = walker.MoveTo(label.distance - width / 2);
        const GeoDoublePoint to = walker.MoveTo(label.distance + width / 2);
        const GeoDoublePoint middle{(from.x + to.x) / 2, (from.y + to.y) / 2};
        const double chord = std::sqrt(Dot({to.x - from.x, to.y - from.y}, {to.x - from.x, to.y - from.y}));
        if (chord <= kMinStraightness * width || !m_searchRect.ContainsPoint(ToMapPoint(middle)))
            continue;
        label.box = {middle,
                     {(to.x - from.x) / chord, (to.y - from.y) / chord},
                     width / 2,
                     (metrics.GetHeight() / 2.0 + kPadding) * m_unitsPerPixel};
        m_labels.push_back(label);
    }
}

void LabelLayout::AddLevel(const GeoObject& object, Label label) {
    const SIZE size = MeasureLines(label.text, MetricsOf(label.style.textCode));
    const GeoComplex& first = object.GetParts().front();
    const bool isArea = first.GetType() == kPartRing;
    if (std::hypot(size.cx + 2 * kPadding, size.cy) > kMaxLabelSize ||
        (isArea && std::max(object.SpanX(), object.SpanY()) < kMinAreaSize * size.cx * m_unitsPerPixel))
        return;
    // The outer ring speaks for an area: the middle of a courtyard's ring is no place on the roof.
    const tagGeoPoint ground =
        isArea && !object.HasLabelPoint() ? PartRepresentativePoint(first) : ObjectRepresentativePoint(object);
    const tagGeoPoint anchor = RaisedPoint(m_project, ground, label.style.raised ? first.GetHeight() : 0);
    const double reach = isArea ? 0 : label.style.pointReach * LabelMetrics::kPixelsPerTenth;
    const double drop = reach > 0 ? (reach + size.cy / 2.0) * m_unitsPerPixel : 0;
    const double down = RaisedPoint(m_project, {0, 0}, kMaxRaise).y < 0 ? 1 : -1;
    label.box = {{double(anchor.x), anchor.y + down * drop},
                 {1, 0},
                 (size.cx / 2.0 + kPadding) * m_unitsPerPixel,
                 size.cy / 2.0 * m_unitsPerPixel};
    if (m_searchRect.ContainsPoint(ToMapPoint(label.box.centre)))
        m_labels.push_back(label);
}

void LabelLayout::HideOverlapped() {
    struct Span {
        double left, right, top, bottom;
        Label* label;
    };
    std::vector<Span> spans;
    for (Label& label : m_labels) {
        const auto [x, y] = label.box.centre;
        const double across = label.box.Reach({1, 0}), along = label.box.Reach({0, 1});
        spans.push_back({x - across, x + across, y - along, y + along, &label});
        label.hidden =
            !m_visibleRect.BoundsMeet({ToMapPoint({x - across, y - along}), ToMapPoint({x + across, y + along})});
    }
    std::ranges::sort(spans, {}, &Span::left);
    const auto strength = [](const Label& label) {
        return std::tuple(label.style.rank, label.objectId, label.box.centre.x, label.box.centre.y, label.text);
    };
    for (auto a = spans.begin(); a != spans.end(); ++a)
        for (auto b = a + 1; b != spans.end() && b->left < a->right; ++b)
            if (b->top < a->bottom && a->top < b->bottom && a->label->box.Overlaps(b->label->box))
                (strength(*a->label) < strength(*b->label) ? a : b)->label->hidden = true;
}

void LabelLayout::Draw(IJQDevice& device) {
    HideOverlapped();
    for (const Annotation& annotation : m_annotations)
        DrawAnnotation(device, annotation);
    for (const Label& label : m_labels) {
        if (label.hidden)
            continue;
        if (label.path.empty())
            DrawLevel(device, label);
        else
            DrawAlong(device, label);
    }
    m_project.GetGraphLib().ReleaseObjects(device);
}

void LabelLayout::DrawAlong(IJQDevice& device, const Label& label) {
    GraphLib& library = m_project.GetGraphLib();
    auto& transform = *device.GetTransform();
    const std::wstring text = FromMapText(label.text);
    const SIZE size = library.MeasureText(device, text, label.style.textCode, kLabelCentredOnPath);
    const double half = transform.DeviceLengthToMap(size.cx / 2.0);
    const double spare = transform.DeviceLengthToMap(size.cy);

    // The text reads from left to right, so it may run against the line; the spare length lies at its end.
    const GeoDoublePoint axis = label.box.axis;
    const bool forwards = axis.x > 0 || (axis.x == 0 && axis.y < 0);
    LineWalker walker(label.path);
    std::vector<tagGeoPoint> path{ToMapPoint(walker.MoveTo(label.distance - half - (forwards ? 0 : spare)))};
    const GeoDoublePoint end = walker.MoveTo(label.distance + half + (forwards ? spare : 0), &path);
    path.push_back(ToMapPoint(end));
    if (!forwards)
        std::ranges::reverse(path);
    library.DrawText(device, transform.SetSinglePart(path.data(), path.size()), static_cast<int>(path.size()), text,
                     label.style.textCode, false, kLabelCentredOnPath);
}

void LabelLayout::DrawLevel(IJQDevice& device, const Label& label) {
    GraphLib& library = m_project.GetGraphLib();
    const int code = label.style.textCode;
    const LabelMetrics& metrics = MetricsOf(code);
    std::vector<std::wstring> lines;
    for (std::string_view rest = label.text; !rest.empty();)
        lines.push_back(FromMapText(TakeLine(rest, metrics)));
    const tagGeoPoint centre = ToMapPoint(label.box.centre);
    POINT place = *device.GetTransform()->SetSinglePart(&centre, 1);
    const int step = lines.size() > 1 ? library.MeasureText(device, lines[0], code, kLabelCentred).cy : 0;
    place.y -= step * static_cast<int>(lines.size() - 1) / 2;
    for (const std::wstring& line : lines) {
        library.DrawText(device, &place, 1, line, code, false, kLabelCentred);
        place.y += step;
    }
}

void LabelLayout::DrawAnnotation(IJQDevice& device, const Annotation& annotation) {
    const auto& points = annotation.part->GetPoints();
    const std::wstring text = annotation.part->GetText().value_or(FromMapText(annotation.text));
    const POINT* pixels = device.GetTransform()->SetSinglePart(points.data(), points.size());
    m_project.GetGraphLib().DrawText(device, pixels, static_cast<int>(points.size()), text, annotation.textCode, false,
                                     points.size() > 1 ? kLabelCentredOnPath : kLabelCentred);
}

} // namespace jqMap
