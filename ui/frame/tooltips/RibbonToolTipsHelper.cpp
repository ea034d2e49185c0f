#include "ui/frame/tooltips/RibbonToolTipsHelper.h"

#include "core/Exceptions.h"
#include "ui/frame/commands/CommandImageManager.h"
#include "ui/frame/commands/VeskCommandBars.h"

namespace {

std::optional<ToolTip> ToToolTip(const EmbeddedToolTipInfo* info, const CXTPImageManager& icons) {
    if (!info)
        return std::nullopt;
    const std::vector<CXTPImagePtr> images = ImagesOf(info->image.Get());
    return ToolTip{.title = info->title,
                   .text = info->text,
                   .image = images.empty() ? icons.GetLargestIcon(info->identifier) : images.back(),
                   .tool = info->rect};
}

} // namespace

RibbonToolTipsHelper::RibbonToolTipsHelper(XTPExt::VeskCommandBars& commandBars, HWND window, IToolTipsHandler* handler)
    : m_commandBars(commandBars.GetWeak()), m_window(window), m_handler(handler) {
    if (!IsWindow(window))
        throw Tesvil::exception("Не могу создать вспомогательное окно для тултипов");
}

void RibbonToolTipsHelper::FilterToolTipMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const auto bars = m_commandBars.lock();
    if (!bars || !m_handler)
        return;
    const auto source = [this, &icons = bars->GetImageManager()](POINT point) {
        return ToToolTip(m_handler->GetToolTip(point).get(), icons);
    };
    bars->GetToolTipContext().FilterToolTipMessage(m_window, message, wParam, lParam, source);
}

void RibbonToolTipsHelper::HideTip() {
    if (const auto bars = m_commandBars.lock())
        bars->GetToolTipContext().CancelTip(m_window);
}
