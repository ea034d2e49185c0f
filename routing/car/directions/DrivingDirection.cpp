#include "routing/car/directions/IDrivingDirection.h"

#include <set>

namespace VeskRouting {
namespace {

class DrivingDirection final : public IDrivingDirection {
public:
    explicit DrivingDirection(const std::tm& departure) : m_departure(departure) {}

    int GetCount() const override { return static_cast<int>(m_items.size()); }
    DirectionItemPtr GetItem(int index) const override {
        return index >= 0 && index < GetCount() ? m_items[index] : nullptr;
    }
    void Clear() override { m_items.clear(); }
    void AddItem(DirectionItemPtr item) override { m_items.push_back(std::move(item)); }
    const std::tm& GetDepartureTime() const override { return m_departure; }

    void AddMark(int mark) override { m_marks.insert(mark); }
    void RemoveMark(int mark) override { m_marks.erase(mark); }
    bool HasMark(int mark) const override { return m_marks.contains(mark); }
    void ClearMarks() override { m_marks.clear(); }

    void ForEach(const std::function<void(DirectionItemPtr)>& visit) const override {
        for (const DirectionItemPtr& item : m_items)
            visit(item);
    }

    int GetTotal(Metric metric) const override {
        std::int64_t total = 0;
        for (const DirectionItemPtr& item : m_items)
            total += item->GetTotal(metric);
        return static_cast<int>(total);
    }

private:
    std::vector<DirectionItemPtr> m_items;
    std::set<int> m_marks;
    std::tm m_departure;
};

} // namespace

DirectionsPtr CreateDrivingDirection(const std::tm& departure) {
    return std::make_shared<DrivingDirection>(departure);
}

} // namespace VeskRouting
