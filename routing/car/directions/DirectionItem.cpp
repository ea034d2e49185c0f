#include "core/Exceptions.h"
#include "routing/car/directions/IDrivingDirection.h"

#include <algorithm>

namespace VeskRouting {
namespace {

using namespace jqMap;

class DirectionItem final : public IDirectionItem {
public:
    const std::wstring& GetName() const override { return m_name; }
    const std::wstring& GetText() const override { return m_text; }
    void SetText(std::wstring text) override { m_text = std::move(text); }
    const GeoObject& GetGeometry() const override { return m_geometry; }
    void SetGeometry(const GeoObject& geometry) override { m_geometry = geometry; }
    InstructionPtr GetInstruction() const override { return m_instruction; }
    void SetInstruction(InstructionPtr instruction) override { m_instruction = std::move(instruction); }
    RouteItemKind GetFirstItemKind() const override { return m_items.empty() ? kNoItem : m_items.front()->GetType(); }
    int GetRouteItemCount() const override { return static_cast<int>(m_items.size()); }
    RouteItemPtr GetRouteItem(int index) const override { return m_items.at(index); }

    int GetTotal(Metric metric) const override {
        std::uint32_t total = 0;
        for (const RouteItemPtr& item : m_items)
            total += item->GetValue(metric);
        return static_cast<int>(total);
    }

    void AddRouteItem(RouteItemPtr added) override {
        const IRouteItem& item = *m_items.emplace_back(std::move(added));
        const RouteItemKind kind = item.GetType();
        if (kind == kSegmentItem)
            ExtendLine(item.GetGeometry());
        if ((kind == kStopItem || kind == kUTurnItem) && item.GetGeometry())
            m_geometry.AddPart(*item.GetGeometry());
        if (kind == kStopItem && m_name.empty())
            NameAfter(static_cast<const IRouteStop&>(item));
    }

private:
    void ExtendLine(const GeoComplex* segment) {
        if (!segment || segment->IsEmpty())
            throw Tesvil::exception("There is no geometry in the segment");
        const std::vector<GeoComplex>& parts = m_geometry.GetParts();
        const auto line = std::ranges::find(parts, kPartPolyline, &GeoComplex::GetType);
        if (line == parts.end()) {
            m_geometry.AddPart({kPartPolyline, segment->GetPoints()});
            return;
        }
        std::vector<tagGeoPoint> points = line->GetPoints();
        points.insert(points.end(), segment->GetPoints().begin() + 1, segment->GetPoints().end());
        m_geometry.RemovePart(static_cast<int>(line - parts.begin()));
        m_geometry.AddPart({kPartPolyline, std::move(points)});
    }

    void NameAfter(const IRouteStop& stop) {
        if (const LinkedPointPtr point = stop.GetLinkedPoint())
            m_name = point->GetName();
    }

    std::wstring m_name;
    std::wstring m_text;
    GeoObject m_geometry;
    InstructionPtr m_instruction;
    std::vector<RouteItemPtr> m_items;
};

} // namespace

DirectionItemPtr CreateDirectionItem() {
    return std::make_shared<DirectionItem>();
}

} // namespace VeskRouting
