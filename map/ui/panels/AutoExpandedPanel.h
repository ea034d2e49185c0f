#pragma once

#include "map/ui/panels/PanelWithIdleHandler.h"
#include "map/view/ViewGeometry.h"
#include "platform/windows/Windows.h"

/// A panel that widens its expandable controls while the pointer is over it.
template <class Panel>
class AutoExpandedPanel final : public PanelWithIdleHandler<Panel> {
public:
    using PanelWithIdleHandler<Panel>::PanelWithIdleHandler;

    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_MOUSEMOVE && this->IsVisible())
            FollowPointer(PointFromLParam(lParam));
        return Panel::ProcessMessage(message, wParam, lParam);
    }

    /// The pointer may have left the window without another move over it.
    BOOL OnIdle() override {
        if (m_expanded)
            FollowPointer(jqMap::PointerIn(this->GetView()));
        return PanelWithIdleHandler<Panel>::OnIdle();
    }

private:
    void FollowPointer(POINT point) {
        if (this->Covers(point))
            SetExpanded(true);
        else if (AllAgree(point, !m_expanded))
            SetExpanded(!m_expanded);
    }

    bool AllAgree(POINT point, bool expand) const {
        return std::ranges::all_of(this->GetControls(), [&](const auto& control) {
            auto* expandable = dynamic_cast<IExpandableEmbeddedControl*>(control.get());
            return !expandable || expandable->CanChangeExpansion(point.x, point.y, expand);
        });
    }

    void SetExpanded(bool expanded) {
        m_expanded = expanded;
        for (const auto& control : this->GetControls())
            if (auto* expandable = dynamic_cast<IExpandableEmbeddedControl*>(control.get()))
                expandable->SetExpanded(expanded);
    }

    bool m_expanded = false;
};
