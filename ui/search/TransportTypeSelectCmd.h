#pragma once

#include "api/util/commands/Commands.h"

class RouteSearchState;
class VeskSearchGroup;

/// An entry of the menu of vehicles: chooses the one of that index, and has the group, if there is one, search.
class TransportTypeSelectCmd final : public VeskUtil::VisibleStateCommandBase {
public:
    TransportTypeSelectCmd(RouteSearchState& state, VeskSearchGroup* group, int index, const std::wstring& caption);

private:
    void Execute() override;
    bool IsChecked() const override;

    RouteSearchState& m_state;
    VeskSearchGroup* m_group;
    int m_index;
};
