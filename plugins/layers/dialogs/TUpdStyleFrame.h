#pragma once

#include "plugins/layers/document/TUIProxy.h"
#include "plugins/layers/forms/FocusOrder.h"
#include "plugins/layers/forms/Form.h"

namespace LumoLayer {

/// The page "Обновление": from where and how often a group reads its content.
class TUpdStyleFrame final : public Form {
public:
    /// Fills its parent.
    explicit TUpdStyleFrame(HWND parent);

    void Load(const TUIProxy& proxy);
    void Store(TUIProxy& proxy) const;

private:
    void OnCommand(int id, int event) override;
    void EnableInterval();
    /// As the fields say, which hold less than a day.
    LONG Interval() const;
    void ChooseFile();

    FocusOrder m_order;
    LONG m_shownInterval = 0;
    /// By the user
    bool m_isSourceEntered = false;
};

} // namespace LumoLayer
