#include "feedback/card/BranchController.h"

#include "api/idl/Commands.h"
#include "city/City.h"
#include "core/text/Escaping.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/service_tables.h"
#include "feedback/card/CardMarkup.h"
#include "feedback/card/OrganizationController.h"
#include "feedback/editors/ItemEditors.h"
#include "strings/FeedbackCardText.h"

namespace Feedback {
namespace {

constexpr std::wstring_view kAddHours = L"_add_hours";
constexpr std::wstring_view kAddPaymentTypes = L"_add_payment_types";
constexpr std::wstring_view kAddFirstPhone = L"_add_firstphone";

bool HasPaymentTypes(City& city) {
    const auto& tables = city.GetDataFile().get_tables();
    return tables.has<VeskData::tbl_payment_type>() && tables.has<VeskData::tbl_fil_payment>();
}

/// What follows the address in its line.
std::wstring OfficeHtml(const Branch& branch) {
    std::wstring html;
    if (!branch.office.empty())
        html = (branch.address.empty() ? L"" : L"&nbsp;&mdash; ") + XmlEscape(branch.office);
    if (branch.description.empty())
        return html;
    return html + (branch.address.empty() && html.empty() ? L"" : L", ") + XmlEscape(branch.description);
}

} // namespace

Controller<Branch>::Controller(std::shared_ptr<CardPage> page, KeeperPtr<Branch> keeper, Controller<Branches>& branches)
    : ItemController(std::move(page), std::move(keeper)), m_branches(branches) {
    const Keeper<Branch>& branch = *GetKeeper();
    m_rubrics = std::make_shared<BranchRubricsController>(SharePage(), branch.rubrics, Id(L"_branch_rubrics"));
    m_contactGroups = std::make_shared<Controller<ContactGroups>>(SharePage(), branch.contact_groups, *this);
    if (branch.hours)
        m_hours = std::make_shared<Controller<Hours>>(SharePage(), branch.hours, *this);
    if (branch.payment_types)
        m_paymentTypes = std::make_shared<Controller<PaymentTypes>>(SharePage(), branch.payment_types, *this);
}

// Its markup

std::wstring Controller<Branch>::MakeHtml() const {
    return MakeDiv(
        {.id = GetElementId()},
        MakeDiv({.id = Id(L"_branch_name"), .classes = L"branch_name"},
                MakeName() + MakeDiv({.classes = L"after_bordered"})) +
            MakeDiv({.id = Id(L"_content"), .display = DisplayIf(State() != ChangeState::Deleted)}, MakeContent()) +
            MakeDiv({.classes = L"hr"}));
}

std::wstring Controller<Branch>::MakeName() const {
    const std::wstring actions(ItemActions(State()));
    const std::wstring address =
        MakeTag(L"span", {Id(L"_branch_name_addr"), L"branch_name_addr", actions}, XmlEscape(Value().address)) +
        MakeTag(L"span", {.id = Id(L"_branch_name_office"), .actions = actions}, OfficeHtml(Value()));
    const std::wstring line =
        MakeTag(L"span", {Id(L"_branch_name_str"), State() == ChangeState::Deleted ? L"deleted_text" : L""}, address);
    const std::wstring comment =
        MakeDiv({Id(L"_branch_comment"), L"comment branch_comment", actions, DisplayIf(!Value().comment.empty())},
                XmlEscape(Value().comment));
    return MakeDiv(
        {Id(L"_branch_name_content"), std::wstring(ChangeStateName(State())) + L" bordered with_img", actions},
        MakeDiv({}, MakeImage(L"vesk:addr") + L"&nbsp;" + line) + comment +
            MakeNewsIfOvertaken(L"branch", [](const Branch& now) { return XmlEscape(now.address) + OfficeHtml(now); }));
}

std::wstring Controller<Branch>::MakeContent() const {
    return MakeDiv({.id = Id(L"_branch_rubrics")}, m_rubrics->MakeHtml()) +
           MakeDiv({.id = Id(L"_contact_groups")}, m_contactGroups->MakeHtml()) +
           MakeDiv({.id = Id(L"_hours"), .classes = L"hour"}, m_hours ? m_hours->MakeHtml() : L"") +
           MakeDiv({.id = Id(L"_payment_types"), .classes = L"payment_type"},
                   m_paymentTypes ? m_paymentTypes->MakeHtml() : L"") +
           MakeAddArea();
}

std::wstring Controller<Branch>::MakeAddArea() const {
    const auto* group = m_contactGroups->GetFirst();
    const bool lacksPhone = LacksFirstPhone();
    return MakeDiv({.id = Id(L"_add_content"), .classes = !group || group->IsAlone() ? L"group" : L""},
                   MakeAddMenuLink(Id(L"_add"), DisplayIf(!lacksPhone, L"block")) +
                       MakeTag(L"nobr", {Id(kAddFirstPhone), L"add", L"a", DisplayIf(lacksPhone, L"block")},
                               MakeAddText(LoadStringResource(FeedbackCardText::kAddPhone))));
}

bool Controller<Branch>::LacksFirstPhone() const {
    const auto* group = m_contactGroups->GetFirst();
    return GetPage().offersFirstPhone && m_branches.IsFirst(*this) && group && group->IsEmpty();
}

// What can be done to it

Controller<Branch>::Children Controller<Branch>::GetChildren() const {
    Children children{m_rubrics, m_contactGroups};
    if (m_hours)
        children.push_back(m_hours);
    if (m_paymentTypes)
        children.push_back(m_paymentTypes);
    return children;
}

void Controller<Branch>::RunAction(std::wstring_view element, ControllerActionType action) {
    if (action == ControllerActionType::Add)
        Add(element);
    else if (action == ControllerActionType::ShowAddMenu)
        ShowAddMenu();
    else
        ItemController::RunAction(element, action);
}

void Controller<Branch>::Add(std::wstring_view element) {
    if (element.starts_with(kAddHours)) {
        if (auto hours = EditHours(std::nullopt, KeepTyped(GetKeeper()->hours)))
            AddHoursItem(std::move(*hours));
    } else if (element.starts_with(kAddPaymentTypes)) {
        if (auto types =
                EditPaymentTypes(GetPage().city, std::nullopt, true, true, KeepTyped(GetKeeper()->payment_types)))
            AddPaymentTypesItem(std::move(*types));
    } else if (auto* group = m_contactGroups->GetFirst(); group && element == kAddFirstPhone) {
        group->AddNewContact(ContactType::Phone);
    }
}

void Controller<Branch>::ShowAddMenu() const {
    MenuCommands commands;
    // An organisation's rubrics are also those of its only branch.
    if (!m_branches.HasSinglePresent())
        m_rubrics->AppendAddCommand(commands);
    m_contactGroups->CollectAddCommands(commands);
    if (!m_hours)
        commands.push_back(MakeCommand(AddItemKind::WorkTime, kAddHours));
    if (!m_paymentTypes && HasPaymentTypes(GetPage().city))
        commands.push_back(MakeCommand(AddItemKind::PayType, kAddPaymentTypes));
    ShowPopupMenu(L"_add", commands);
}

void Controller<Branch>::AddHoursItem(Hours hours) {
    GetKeeper()->hours = MakeAdded(std::move(hours));
    m_hours = std::make_shared<Controller<Hours>>(SharePage(), GetKeeper()->hours, *this);
    OnContentChanged();
}

void Controller<Branch>::AddPaymentTypesItem(PaymentTypes types) {
    GetKeeper()->payment_types = MakeAdded(std::move(types));
    m_paymentTypes = std::make_shared<Controller<PaymentTypes>>(SharePage(), GetKeeper()->payment_types, *this);
    OnContentChanged();
}

void Controller<Branch>::RemoveHours() {
    m_hours.reset();
    GetKeeper()->hours.reset();
    OnContentChanged();
}

void Controller<Branch>::RemovePaymentTypes() {
    m_paymentTypes.reset();
    GetKeeper()->payment_types.reset();
    OnContentChanged();
}

void Controller<Branch>::OnContentChanged() const {
    NotifyChanged();
    Render();
}

std::optional<Branch> Controller<Branch>::RunEditor(bool expanded) const {
    return EditBranch(GetPage().context, Value(), IsAdded(), expanded, KeepTyped());
}

void Controller<Branch>::Remove() {
    m_branches.RemoveBranch(*this);
}

void Controller<Branch>::OnChanged() {
    ItemController::OnChanged();
    m_branches.RenderAddBranch();
}

} // namespace Feedback
