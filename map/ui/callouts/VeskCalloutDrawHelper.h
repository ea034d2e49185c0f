#pragma once

#include "map/view/callouts/ICalloutDrawHelper.h"

class BaseViewThreadContext;

/// Gives one callout the theme's look and the menu of its tabs. The context must outlive it.
class VeskCalloutDrawHelper final : public jqMap::ICalloutDrawHelper {
public:
    explicit VeskCalloutDrawHelper(BaseViewThreadContext& context) : m_context(context) {}

    void DrawCallout(HDC dc, jqMap::IJQGraphic& graphic) override;
    void LayoutCallout(jqMap::IJQGraphic& graphic) override;
    /// Returns when the menu has closed.
    void ShowCalloutMenu(int x, int y, const RECT& button, jqMap::IJQGraphic& graphic) override;
    void CloseCalloutMenu() override;

    int GetShadowExtent() const override;
    int GetWantedPageWidth(const jqMap::JQCallout& callout) const override;
    bool GetCutText(const jqMap::JQCallout& callout, POINT point, jqMap::ToolTipInfo& tip) const override;
    /// Keeps the callout within the free part of the map, and off its anchor.
    void OnCalloutFitted(jqMap::JQCallout& callout) override;

private:
    BaseViewThreadContext& m_context;
};
