#include "core/Exceptions.h"
#include "routing/car/route/RouteItemIterator.h"

namespace VeskRouting {
namespace {

class Route final : public IRoute {
public:
    int GetCount() const override { return static_cast<int>(m_items.size()); }
    const RouteItemPtr& GetItem(int index) const override { return m_items.at(index); }
    void AddItem(RouteItemPtr item) override { m_items.push_back(std::move(item)); }

    std::uint32_t GetTotal(Metric metric) const override {
        std::uint32_t total = 0;
        for (const RouteItemPtr& item : m_items)
            total += item->GetValue(metric);
        return total;
    }

private:
    std::vector<RouteItemPtr> m_items;
};

} // namespace

RoutePtr CreateRoute() {
    return std::make_shared<Route>();
}

RouteItemIterator RouteBegin(const RoutePtr& route) {
    if (!route)
        throw Tesvil::exception("invalid route");
    return {*route, 0};
}

RouteItemIterator RouteEnd(const RoutePtr& route) {
    const RouteItemIterator begin = RouteBegin(route);
    return begin + route->GetCount();
}

} // namespace VeskRouting
