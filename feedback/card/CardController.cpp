#include "feedback/card/CardController.h"

#include "api/controls/IVeskHTMLViewControlPriv.h"
#include "api/idl/BaseView.h"
#include "api/idl/Commands.h"
#include "api/idl/Factory.h"
#include "api/idl/HtmlView.h"
#include "api/idl/Rasters.h"
#include "api/util/ApiCall.h"
#include "api/util/ClientIdentity.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/log/Log.h"
#include "directory/DirectoryCollection.h"
#include "directory/org/DirectoryOrg.h"

#include <iomanip>
#include <sstream>

using namespace VeskCore;

namespace Feedback {

CardController::CardController(std::shared_ptr<CardPage> page) : m_page(std::move(page)) {
    std::wostringstream id;
    id << std::uppercase << std::hex << std::setfill(L'0') << std::setw(8) << ++m_page->lastElementId;
    m_elementId = id.str();
}

bool CardController::OnAction(const std::wstring& elementId, ControllerActionType action) {
    if (elementId.starts_with(m_elementId)) {
        RunAction(std::wstring_view(elementId).substr(m_elementId.size()), action);
        return true;
    }
    const Children children = GetChildren();
    return std::ranges::any_of(children, [&](const auto& child) { return child->OnAction(elementId, action); });
}

void CardController::Render() const {
    ModifyHTML({}, HTMLModificationTypeReplaceElement, MakeHtml());
}

void CardController::NotifyChanged() const {
    if (m_page->onChanged)
        m_page->onChanged();
}

void CardController::ModifyHTML(std::wstring_view element, HTMLModificationType type, const std::wstring& html) const {
    Tell(m_page->view, &IVeskHTMLViewControl::ModifyHTML, Id(element), type, html);
}

ComPtr<ICommandAction> CardController::MakeCommand(AddItemKind kind, std::wstring_view element,
                                                   ControllerActionType action) const {
    const auto run = [root = m_page->root, id = Id(element), action] {
        if (const auto controller = root.lock())
            RunCardAction(*controller, id, action);
    };
    return MakeAddItemCommand(run, kind);
}

void CardController::ShowPopupMenu(std::wstring_view element, const MenuCommands& commands) const {
    const auto geometry = m_page->view.As<VeskHidden::IVeskHTMLViewControlPriv>();
    const auto rect = Ask(geometry, &VeskHidden::IVeskHTMLViewControlPriv::GetElementRect, Id(element));
    const RECT place = rect ? VeskUtil::ReadDevRect(rect) : RECT{};
    const auto corner =
        Ask(m_page->view, &IVeskHTMLViewControl::ClientToScreen, VeskUtil::MakeDevPoint(place.left, place.bottom));
    ShowCardMenu(m_page->context, commands, corner);
}

void ShowCardMenu(BaseViewThreadContext& context, const CardController::MenuCommands& commands,
                  const ComPtr<IDevPoint>& corner) {
    const auto menu = VeskCOMPopupMenu::Create(context.GetActionContainer());
    for (const auto& command : commands)
        Tell(menu, &IPopupMenu::AddControl, command);
    Tell(menu, &IPopupMenu::Show, corner, nullptr, nullptr);
}

ComPtr<IVeskHTMLViewControl> CreateHTMLView(BaseViewThreadContext& context) {
    const auto view = context.GetBaseViewThread(std::make_shared<COMClientInternal>());
    return Ask(Ask(view, &IBaseViewThread::get_Factory).As<IVeskObjectFactory2>(),
               &IVeskObjectFactory2::CreateVeskHTMLViewControl);
}

void SetCardImages(const CardPage& page) {
    const auto directory = page.context.GetDirectoryCollection().GetPageDirectory(DirectoryCollection::kOrgPageTag);
    const auto pictures = directory.As<IDirectoryImages>();
    if (const auto images = pictures ? pictures->GetImages() : nullptr)
        Tell(page.view, &IVeskHTMLViewControl::putref_Images, images);
}

void RunCardAction(CardController& root, const std::wstring& elementId, ControllerActionType action) try {
    root.OnAction(elementId, action);
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"Feedback") << "an action on the card has failed: " << error.what();
}

std::wstring_view ItemActions(ChangeState state) {
    switch (state) {
    case ChangeState::Added: return L"fd";
    case ChangeState::NotChanged: return L"fmd";
    case ChangeState::Updated: return L"fmrd";
    default: return L"r";
    }
}

} // namespace Feedback
