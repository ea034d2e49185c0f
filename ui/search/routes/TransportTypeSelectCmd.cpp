#include "ui/search/TransportTypeSelectCmd.h"

#include "map/ui/RouteSearchState.h"
#include "ui/search/VeskSearchGroup.h"

#include <iomanip>
#include <sstream>

TransportTypeSelectCmd::TransportTypeSelectCmd(RouteSearchState& state, VeskSearchGroup* group, int index,
                                               const std::wstring& caption)
    : m_state(state), m_group(group), m_index(index) {
    std::wostringstream placement;
    placement << L"Vesk:" << std::setfill(L'0') << std::setw(4) << index;
    Init(placement.str(), std::wstring(L"Vesk.TransportTypeSelectTag:") + std::to_wstring(index), caption);
}

void TransportTypeSelectCmd::Execute() {
    m_state.SelectTransportType(m_index);
    if (m_group)
        m_group->DoSearch();
}

bool TransportTypeSelectCmd::IsChecked() const {
    return m_state.GetTransportTypeIndex() == m_index;
}
