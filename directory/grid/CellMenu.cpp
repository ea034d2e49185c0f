#include "directory/grid/CellMenu.h"

#include "api/util/commands/Commands.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/system/HtmlClipboard.h"
#include "strings/DirectoryText.h"

using namespace VeskCore;
using Copyable = IDirectoryClipboardViewCellController;

namespace {

constexpr int kCopyIcon = 51055;

std::wstring ReadForm(const ComPtr<Copyable>& controller, HRESULT (Copyable::*make)(BSTR*)) {
    Bstr form;
    return controller && (controller.Get()->*make)(form.Receive()) == S_OK ? std::wstring(form.View()) : std::wstring();
}

/// Null for a cell that has nothing to copy.
ComPtr<ICommandAction> MakeCopyCommand(BaseViewThreadContext& context, const ComPtr<Copyable>& controller) {
    const std::wstring text = ReadForm(controller, &Copyable::MakeClipboardContentText);
    const std::wstring html = ReadForm(controller, &Copyable::MakeClipboardContentHTML);
    if (text.empty() && html.empty())
        return nullptr;
    return VeskUtil::MakeProxyVisibleCommand([text, html] { CopyHtmlToClipboard(html, text); }, L"02000CellCtx:0100",
                                             L"Vesk.CellCtx.Copy", DirectoryText::kCopy, {},
                                             context.GetRasterLoader().CreateRaster(kCopyIcon),
                                             VeskUtil::MakeAccelerator('C', FCONTROL));
}

} // namespace

void CopyCell(BaseViewThreadContext& context, const ComPtr<IDirectoryViewCellController>& controller) {
    const auto command = MakeCopyCommand(context, controller.As<Copyable>());
    if (!command)
        return;

    // Through the container, which counts its uses.
    VeskActionContainer& actions = context.GetActionContainer();
    actions.OnCommand(0, actions.AddAction(command), nullptr);
    actions.RemoveAction(command);
}

void ShowCellMenu(BaseViewThreadContext& context, const ComPtr<IDirectoryViewCellController>& controller,
                  const std::wstring& elementId, POINT point) {
    const ComPtr<IPopupMenu> menu = VeskCOMPopupMenu::Create(context.GetActionContainer());
    if (const auto copy = MakeCopyCommand(context, controller.As<Copyable>()))
        menu->AddControl(copy.Get());
    if (const auto html = controller.As<IDirectoryHTMLViewCellController>())
        ApiCall([&] { return html->FillContextMenu(Bstr(elementId).Get(), menu.Get()); });
    menu->Show(VeskUtil::MakeDevPoint(point).Get(), nullptr, nullptr);
}
