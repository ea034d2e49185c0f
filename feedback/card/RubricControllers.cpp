#include "feedback/card/RubricControllers.h"

#include "api/idl/Commands.h"
#include "api/idl/HtmlView.h"
#include "api/util/ApiCall.h"
#include "core/text/Escaping.h"
#include "core/text/StringResource.h"
#include "feedback/card/CardMarkup.h"
#include "feedback/card/CardStyles.h"
#include "feedback/editors/ItemEditors.h"
#include "feedback/editors/RubricsEditDlg.h"
#include "platform/windows/Dialogs.h"
#include "strings/CardText.h"
#include "strings/FeedbackCardText.h"

using namespace VeskCore;

namespace Feedback {
namespace {

std::wstring NameClasses(ChangeState state) {
    return state == ChangeState::Deleted ? L"rubric_name deleted_rubric_name" : L"rubric_name existed_rubric_name";
}

std::wstring NameHtml(const OrganizationRubric& rubric) {
    return StripLeadingSpace(XmlEscape(rubric.name));
}

/// "A, B, C".
template <class Items, class MakeName>
std::wstring JoinNames(const Items& items, const MakeName& makeName) {
    std::wstring names;
    for (const auto& item : items)
        names.append(names.empty() ? L"" : L", ").append(makeName(*item));
    return names;
}

} // namespace

// The editor's list

class RubricsController::RubricController final : public ItemController<OrganizationRubric> {
public:
    RubricController(RubricsController& list, KeeperPtr<OrganizationRubric> keeper)
        : ItemController(list.SharePage(), std::move(keeper)), m_list(list) {}

    std::wstring MakeHtml() const override {
        const std::wstring_view actions = State() == ChangeState::Updated   ? L""
                                          : State() == ChangeState::Deleted ? L"r"
                                                                            : L"d";
        return MakeTag(L"span", {.id = GetElementId(), .classes = NameClasses(State())},
                       MakeTag(L"span",
                               {.id = Id(L"_content"),
                                .classes = std::wstring(ChangeStateName(State())) + L" bordered",
                                .actions = std::wstring(actions)},
                               NameHtml(Value())));
    }

    void Render() const override { m_list.Render(); }

private:
    std::optional<OrganizationRubric> RunEditor(bool) const override { return std::nullopt; }
    void Remove() override { m_list.Remove(*this); }

    RubricsController& m_list;
};

RubricsController::RubricsController(std::shared_ptr<CardPage> page, KeeperList<OrganizationRubric> rubrics)
    : CardController(std::move(page)) {
    for (auto& rubric : rubrics)
        AddRubricItem(std::move(rubric));
}

void RubricsController::CreateEditorPage() const {
    Tell(GetPage().view, &IVeskHTMLViewControl::put_Content,
         MakeElement(L"style", BuildBaseStyleRules(MakeStylesOfExisting()), MakeAttribute(L"type", L"text/css")) +
             MakeHtml());
}

void RubricsController::AddRubricItem(KeeperPtr<OrganizationRubric> rubric) {
    m_keepers.push_back(rubric);
    m_rubrics.push_back(std::make_shared<RubricController>(*this, std::move(rubric)));
}

std::wstring RubricsController::MakeHtml() const {
    const std::wstring link =
        MakeTag(L"span", {Id(L"_add_rubric"), L"add", L"a"}, MakeAddText(LoadStringResource(FeedbackCardText::kAdd)));
    return MakeDiv({.id = GetElementId()}, MakeDiv({.id = Id(L"_rubrics")}, MakeNames()) + MakeDiv({}, link));
}

std::wstring RubricsController::MakeNames() const {
    return JoinNames(m_rubrics, [](const RubricController& rubric) { return rubric.MakeHtml(); });
}

void RubricsController::Render() const {
    ModifyHTML(L"_rubrics", HTMLModificationTypeReplaceContent, MakeNames());
}

RubricsController::Children RubricsController::GetChildren() const {
    return {m_rubrics.begin(), m_rubrics.end()};
}

void RubricsController::RunAction(std::wstring_view, ControllerActionType action) {
    if (action == ControllerActionType::Add)
        AddRubric();
}

void RubricsController::AddRubric() {
    std::vector<OrganizationRubric> listed;
    for (const auto& rubric : m_keepers)
        listed.push_back(rubric->value);
    if (auto chosen = PickRubric(GetPage().context, listed)) {
        AddRubricItem(MakeAdded(std::move(*chosen)));
        Render();
    }
}

void RubricsController::Remove(const RubricController& rubric) {
    std::erase(m_keepers, rubric.GetKeeper());
    std::erase_if(m_rubrics, [&](const auto& controller) { return controller.get() == &rubric; });
    Render();
}

// The lists of the card

RubricListController::RubricListController(std::shared_ptr<CardPage> page, KeeperPtr<OrganizationRubrics> keeper,
                                           std::wstring placeholder)
    : CardController(std::move(page)), m_keeper(std::move(keeper)), m_placeholder(std::move(placeholder)) {}

void RubricListController::RunAction(std::wstring_view, ControllerActionType action) {
    if (action == ControllerActionType::Edit)
        RunEditor();
}

void RubricListController::RunEditor() {
    RubricsEditDlg dialog(GetPage().context, m_keeper->value.comment);
    KeeperList<OrganizationRubric> copies;
    for (const auto& rubric : m_keeper->items)
        copies.push_back(std::make_shared<Keeper<OrganizationRubric>>(*rubric));

    const auto page = std::make_shared<CardPage>(GetPage().context, GetPage().city, dialog.GetHTMLView());
    const auto list = std::make_shared<RubricsController>(page, std::move(copies));
    SetCardImages(*page);
    list->CreateEditorPage();
    dialog.SetActionCallback([list](const std::wstring& elementId, ControllerActionType action) {
        RunCardAction(*list, elementId, action);
    });
    dialog.SetTypingCallback([&](const std::wstring& description) {
        const Keeper<OrganizationRubrics> before = *m_keeper;
        m_keeper->items = list->GetRubrics();
        m_keeper->Set({description});
        NotifyChanged();
        m_keeper->items = before.items;
        m_keeper->Take(before);
    });
    if (dialog.Run())
        Update(list->GetRubrics(), dialog.GetDescription());
    else
        NotifyChanged();
}

void RubricListController::Update(KeeperList<OrganizationRubric> rubrics, std::wstring description) {
    m_keeper->items = std::move(rubrics);
    m_keeper->Set({std::move(description)});
    NotifyChanged();
    Render();
}

void RubricListController::Render() const {
    Tell(GetPage().view, &IVeskHTMLViewControl::ModifyHTML, m_placeholder, HTMLModificationTypeReplaceContent,
         MakeHtml());
}

std::wstring_view RubricListController::GetStateName() const {
    return ChangeStateName(m_keeper->state);
}

std::wstring RubricListController::MakeDescription() const {
    return MakeDiv({Id(L"_rubrics_description"), L"comment", L"f"}, XmlEscape(m_keeper->value.comment));
}

std::wstring RubricListController::MakeNames() const {
    return JoinNames(m_keeper->items, [](const Keeper<OrganizationRubric>& rubric) {
        return MakeTag(
            L"span", {.classes = NameClasses(rubric.state)},
            MakeTag(L"span", {.classes = std::wstring(ChangeStateName(rubric.state))}, NameHtml(rubric.value)));
    });
}

std::wstring Controller<OrganizationRubrics>::MakeHtml() const {
    const std::wstring link =
        MakeTag(L"nobr", {Id(L"_add"), L"add organization_rubrics", L"f", DisplayIf(IsEmpty(), L"block")},
                MakeAddText(LoadStringResource(FeedbackCardText::kAddRubrics)));
    return MakeDiv({}, link) +
           MakeDiv({.id = GetElementId(),
                    .classes = std::wstring(L"organization_rubrics ").append(GetStateName()).append(L" bordered"),
                    .display = DisplayIf(!IsEmpty())},
                   MakeDescription() + MakeDiv({.id = Id(L"_organization_rubric"), .actions = L"f"}, MakeNames()));
}

std::wstring BranchRubricsController::MakeHtml() const {
    const std::wstring display = DisplayIf(!IsEmpty());
    const std::wstring classes = std::wstring(L"branch_rubrics ").append(GetStateName()).append(L" bordered");
    return MakeDiv(
               {.id = Id(L"_branch_rubric_text"), .classes = L"rubric_text branch_rubrics_head", .display = display},
               XmlEscape(LoadStringResource(CardText::kBranchRubricsHeading))) +
           MakeDiv({Id(L"rubrics_content"), classes, L"f", display},
                   MakeDescription() + MakeDiv({.id = Id(L"_branch_rubric"), .actions = L"f"}, MakeNames()));
}

void BranchRubricsController::AppendAddCommand(MenuCommands& commands) const {
    commands.push_back(MakeCommand(AddItemKind::Rubric, L"_add_branch_rubric", ControllerActionType::Edit));
}

} // namespace Feedback
