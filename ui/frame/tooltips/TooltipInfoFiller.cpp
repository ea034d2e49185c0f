#include "ui/frame/tooltips/TooltipInfoFiller.h"

#include "api/idl/Rasters.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"

using namespace VeskCore;

HRESULT TooltipInfoFiller::SetImage(IUnknown* icon) {
    return ApiCall([&] {
        RequireArgument(!icon || QueryAs<IRaster>(icon) || QueryAs<IRasterBag>(icon));
        m_info.image = icon;
    });
}

HRESULT TooltipInfoFiller::SetCaption(BSTR caption) {
    return ApiCall([&] { m_info.title = BstrView(caption); });
}

HRESULT TooltipInfoFiller::SetDescription(BSTR description) {
    return ApiCall([&] { m_info.text = BstrView(description); });
}

HRESULT TooltipInfoFiller::SetRect(IDevRect* rect) {
    return ApiCall([&] { m_info.rect = rect ? VeskUtil::ReadDevRect(rect) : RECT{}; });
}

std::unique_ptr<EmbeddedToolTipInfo> TooltipInfoFiller::MakeTooltip() const {
    EmbeddedToolTipInfo info = m_info;
    if (info.text.empty())
        std::swap(info.text, info.title);
    return info.text.empty() ? nullptr : std::make_unique<EmbeddedToolTipInfo>(std::move(info));
}

ComPtr<TooltipInfoFiller> CreateTooltipInfoFiller() {
    return MakeObject<TooltipInfoFiller>();
}
