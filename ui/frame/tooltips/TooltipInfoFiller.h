#pragma once

#include "api/idl/ToolTips.h"
#include "platform/objects/Object.h"
#include "ui/frame/tooltips/EmbeddedToolTipInfo.h"

#include <memory>

/// Collects the tooltip that a plug-in describes.
class TooltipInfoFiller final : public Object<VeskCore::IHitTestFill> {
public:
    /// Anything but a raster, a raster bag or null is E_INVALIDARG, and leaves the image as it was.
    HRESULT SetImage(IUnknown* icon) override;
    HRESULT SetCaption(BSTR caption) override;
    HRESULT SetDescription(BSTR description) override;
    HRESULT SetRect(VeskCore::IDevRect* rect) override;

    /// A caption without a description becomes the text. Null when there is neither.
    std::unique_ptr<EmbeddedToolTipInfo> MakeTooltip() const;

private:
    EmbeddedToolTipInfo m_info;
};

ComPtr<TooltipInfoFiller> CreateTooltipInfoFiller();
