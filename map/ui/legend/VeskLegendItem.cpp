#include "map/ui/legend/VeskLegendItem.h"

#include "core/text/StringResource.h"

namespace {

VeskLegendItem::Fields DescribeNextRoot(UINT caption, UINT description) {
    constexpr std::size_t kKeyDigits = 4;
    static LegendId lastId = 0;

    std::wstring number = std::to_wstring(++lastId);
    number.insert(0, kKeyDigits - std::min(number.size(), kKeyDigits), L'0');
    return {.id = lastId,
            .caption = LoadStringResource(caption),
            .description = LoadStringResource(description),
            .placementKey = number + L"PrivilegeRootLayer:" + number};
}

} // namespace

bool VeskLegendItem::TakeAppearance(Fields fields) {
    const auto look = [](const Fields& of) { return std::tie(of.caption, of.description, of.icon, of.placementKey); };
    if (look(fields) == look(m_fields))
        return false;
    fields.parent = m_fields.parent;
    fields.hiddenWhenEmpty = m_fields.hiddenWhenEmpty;
    m_fields = std::move(fields);
    return true;
}

void VeskLegendItem::SetVisibleState(LegendState state) {
    m_lastSet = state;
    if (m_callback && state != LegendState::Mixed)
        m_callback->SetItemVisible(GetId(), state == LegendState::On);
}

LegendState VeskLegendItem::GetVisibleState() const {
    if (!m_callback)
        return LegendState::Mixed;
    return m_callback->IsItemVisible(GetId()) ? LegendState::On : LegendState::Off;
}

DataTreeRootLegendItem::DataTreeRootLegendItem(UINT caption, UINT description)
    : VeskLegendItem(DescribeNextRoot(caption, description)) {}
