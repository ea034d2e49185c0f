#include "feedback/card/OrganizationController.h"

#include "api/idl/Commands.h"
#include "api/idl/HtmlView.h"
#include "api/util/ApiCall.h"
#include "core/text/Escaping.h"
#include "core/text/StringResource.h"
#include "feedback/card/CardMarkup.h"
#include "feedback/editors/ItemEditors.h"
#include "strings/CardText.h"
#include "strings/FeedbackCardText.h"

using namespace VeskCore;

namespace Feedback {
// The branches

Controller<Branches>::Controller(std::shared_ptr<CardPage> page, KeeperPtr<Branches> keeper)
    : CardController(std::move(page)), m_keeper(std::move(keeper)) {
    for (const auto& branch : m_keeper->items)
        m_branches.push_back(std::make_shared<Controller<Branch>>(SharePage(), branch, *this));
}

std::wstring Controller<Branches>::MakeHtml() const {
    const std::wstring link =
        MakeAddText(LoadStringResource(FeedbackCardText::kAddAddress)) +
        MakeTag(L"span",
                {Id(L"_add_branch_one_sign"), L"needed", L"a", DisplayIf(CountPresent(*m_keeper) == 0, L"inline")},
                L"*");
    return MakeDiv({.id = GetElementId()},
                   MakeDiv({.classes = L"hr"}) + MakeDiv({.id = Id(L"_branch")}) +
                       MakeDiv({}, MakeTag(L"span", {Id(L"_add_branch"), L"add", L"a"}, link)) +
                       MakeDiv({.id = Id(L"_hr"), .classes = L"hr", .display = DisplayIf(m_branches.empty())}));
}

void Controller<Branches>::ShowBranches() const {
    for (const auto& branch : m_branches)
        Append(*branch);
}

void Controller<Branches>::Append(const Controller<Branch>& branch) const {
    ModifyHTML(L"_branch", HTMLModificationTypeInsertAfterLastChild, branch.MakeHtml());
}

void Controller<Branches>::RenderAddBranch() const {
    const auto show = [&](std::wstring_view element, const std::wstring& display) {
        Tell(GetPage().view, &IVeskHTMLViewControl::SetStyleAttribute, Id(element), L"display", display);
    };
    show(L"_add_branch_one_sign", DisplayIf(CountPresent(*m_keeper) == 0, L"inline"));
    show(L"_hr", DisplayIf(m_branches.empty(), L"block"));
}

void Controller<Branches>::RunAction(std::wstring_view, ControllerActionType action) {
    if (action != ControllerActionType::Add)
        return;
    if (auto branch = EditBranch(GetPage().context, std::nullopt, true, true, KeepTyped(m_keeper->items)))
        AddBranchItem(std::move(*branch));
}

void Controller<Branches>::AddBranchItem(Branch branch) {
    m_keeper->items.push_back(MakeBranch(std::move(branch), false));
    m_branches.push_back(std::make_shared<Controller<Branch>>(SharePage(), m_keeper->items.back(), *this));
    NotifyChanged();
    Append(*m_branches.back());
    RenderAddBranch();
}

void Controller<Branches>::RemoveBranch(const Controller<Branch>& branch) {
    const std::wstring element = branch.GetElementId();
    RemoveChild(m_branches, m_keeper->items, branch);
    NotifyChanged();
    Tell(GetPage().view, &IVeskHTMLViewControl::ModifyHTML, element, HTMLModificationTypeReplaceElement, L"");
    RenderAddBranch();
    // It may be the first now, and then asks for a phone.
    if (!m_branches.empty() && GetPage().offersFirstPhone)
        m_branches.front()->Render();
}

// The organisation

std::shared_ptr<Controller<Organization>> Controller<Organization>::Create(std::shared_ptr<CardPage> page,
                                                                           KeeperPtr<Organization> keeper) {
    const auto controller = std::make_shared<Controller>(page, std::move(keeper));
    page->root = controller;
    const Styles styles = controller->GetKeeper()->existing ? MakeStylesOfExisting() : MakeStylesOfNew();
    Tell(page->view, &IVeskHTMLViewControl::put_Content,
         MakeElement(L"style", BuildCardStyleSheet(styles), MakeAttribute(L"type", L"text/css")) +
             controller->MakeHtml());
    controller->m_branches->ShowBranches();
    return controller;
}

Controller<Organization>::Controller(std::shared_ptr<CardPage> page, KeeperPtr<Organization> keeper)
    : ItemController(std::move(page), std::move(keeper)),
      m_rubrics(std::make_shared<Controller<OrganizationRubrics>>(SharePage(), GetKeeper()->rubrics,
                                                                  Id(L"_organization_rubrics"))),
      m_branches(std::make_shared<Controller<Branches>>(SharePage(), GetKeeper()->branches)) {}

std::wstring Controller<Organization>::MakeHtml() const {
    return MakeDiv({.id = GetElementId()},
                   MakeDiv({.classes = L"org_name"}, MakeName()) +
                       MakeDiv({.classes = L"rubric_text organization_rubrics_head"},
                               LoadStringResource(CardText::kRubricsHeading)) +
                       MakeDiv({.id = Id(L"_organization_description"), .classes = L"organization_rubrics"}) +
                       MakeDiv({.classes = L"after_bordered"}) +
                       MakeDiv({.id = Id(L"_organization_rubrics")}, m_rubrics->MakeHtml()) +
                       MakeDiv({.id = Id(L"_branches")}, m_branches->MakeHtml()));
}

std::wstring Controller<Organization>::MakeName() const {
    std::wstring actions(ItemActions(State()));
    std::erase(actions, L'd');
    return MakeDiv({Id(L"_organization_name"), std::wstring(ChangeStateName(State())) + L" bordered", actions},
                   MakeDiv({}, XmlEscape(Value().caption)) + MakeComment(L"org", Value().comment) +
                       MakeNewsIfOvertaken(L"org", [](const Organization& now) { return XmlEscape(now.caption); }));
}

void Controller<Organization>::Render() const {
    ModifyHTML(L"_organization_name", HTMLModificationTypeReplaceElement, MakeName());
}

bool Controller<Organization>::CanSend() const {
    return HasChanges(*GetKeeper()) && CountPresent(*GetKeeper()->branches) != 0;
}

std::optional<Organization> Controller<Organization>::RunEditor(bool expanded) const {
    return EditOrganization(Value(), IsAdded(), expanded, KeepTyped());
}

} // namespace Feedback
