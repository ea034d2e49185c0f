#pragma once

#include "api/idl/Bases.h"
#include "plugins/layers/forms/Form.h"

namespace LumoLayer {

/// Asks which city to open.
class TStartForm : public Form {
public:
    /// Null when the user cancels, and when there is nothing to choose or nobody to ask. Cities of one name are offered
    /// once.
    ComPtr<VeskCore::IBaseReference> Choose(const std::vector<ComPtr<VeskCore::IBaseReference>>& bases);

private:
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id, int event) override;

    std::vector<ComPtr<VeskCore::IBaseReference>> m_bases;
    ComPtr<VeskCore::IBaseReference> m_chosen;
};

} // namespace LumoLayer
