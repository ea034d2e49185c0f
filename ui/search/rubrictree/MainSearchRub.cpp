#include "ui/search/rubrictree/MainSearchRub.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/Exceptions.h"
#include "core/text/RussianCase.h"
#include "platform/sync/Clock.h"
#include "platform/windows/Input.h"
#include "strings/EngineText.h"
#include "ui/search/rubrics/Rubrics.h"
#include "ui/search/rubrictree/ComboBoxTreePopupBar.h"
#include "ui/search/rubrictree/RubricatorDlgFillModal.h"

namespace {

/// The click that took the focus and so closed the drop-down must not open it again. In milliseconds.
constexpr DWORD kReopeningPause = 100;

} // namespace

struct MainSearchRub::RubricComboState {
    std::shared_ptr<RubricatorDlgFillModal> filler = std::make_shared<RubricatorDlgFillModal>();
    std::shared_ptr<ComboBoxTreePopupBar> bar = std::make_shared<ComboBoxTreePopupBar>(filler);
    std::wstring filterText; ///< what the tree was last filled for
    std::uint32_t rubric = 0;
    bool refillNeeded = true;
    bool escapePressed = false;

    void FillTree(std::wstring text) {
        filterText = std::move(text);
        refillNeeded = false;
        filler->FillTree(filterText, rubric);
    }
};

MainSearchRub::MainSearchRub() = default;
MainSearchRub::~MainSearchRub() = default;

void MainSearchRub::OnAddedToGroup(VeskSearchGroup& group) {
    SearchComboSubStrBase::OnAddedToGroup(group);
    if (m_state)
        return;

    m_state = std::make_shared<RubricComboState>();
    m_state->filler->Reset(m_state->bar->GetTreeCtrl(), group.GetBaseViewContext().GetCity());
    SetCommandBar(m_state->bar);
}

void MainSearchRub::Copy(const CXTPControl& source, bool recursive) {
    if (const auto* other = dynamic_cast<const MainSearchRub*>(&source))
        m_state = other->m_state;
    SearchComboSubStrBase::Copy(source, recursive);
}

MainSearchRub::RubricComboState& MainSearchRub::State() const {
    if (!m_state)
        throw Tesvil::exception("Не могу получить ComboBoxTreePopupBar* в MainSearchRub::GetTreePopupWindow()");
    return *m_state;
}

VeskCustomTree& MainSearchRub::GetTreePopupWindow() const {
    return State().bar->GetTreeCtrl();
}

// The criterion

void MainSearchRub::SetRubric(const std::wstring& text, std::uint32_t rubric) {
    State().rubric = rubric;
    SetEditText(text);
    SyncClones();
    State().FillTree(text);
}

bool MainSearchRub::ChooseByName() {
    const std::wstring text = GetEditText();
    const std::uint32_t rubric = State().filler->FindRubricByName(text);
    if (rubric)
        SetRubric(text, rubric);
    return rubric != 0;
}

bool MainSearchRub::FillCriteriaSet(VeskCore::ICriteriaSet* criteria) {
    if (IsEmpty() || !State().rubric)
        return false;
    SetRubricCriterion(*criteria, State().rubric);
    return true;
}

std::wstring MainSearchRub::SearchCaption() const {
    return FormatRubricCaption(GetGroup()->GetBaseViewContext().GetCity(), State().rubric);
}

std::wstring MainSearchRub::SearchDescription() const {
    return FormatRubricText(GetGroup()->GetBaseViewContext().GetCity(), State().rubric, EngineText::kRubricCriterion,
                            true);
}

// The text and the tree

void MainSearchRub::OnEditChanged() {
    State().rubric = 0;
    State().filler->SetHighlightText(ToLowerRu(GetEditText()));
    SearchComboSubStrBase::OnEditChanged();
}

void MainSearchRub::RefillItems() {
    if (std::wstring text = ToLowerRu(GetEditText()); text != State().filterText || State().refillNeeded)
        State().FillTree(std::move(text));
}

void MainSearchRub::OnSelChanged() {
    RubricComboState& state = State();
    if (state.filler->GetSelectedLevel() != RubricItemData::Leaf)
        return;

    SearchComboSubStrBase::OnSelChanged();
    state.rubric = state.filler->GetSelectedRubricId();
    SyncClones();
    state.filler->SetHighlightText(ToLowerRu(GetEditText()));
    CloseDropDown();
    if (!std::exchange(state.escapePressed, false))
        GetGroup()->DoSearch();
}

void MainSearchRub::OnExecute() {
    if (State().rubric)
        return;
    RefillItems();
    if (!ChooseByName())
        Clear();
}

// The drop-down

bool MainSearchRub::OnSetPopup(bool open) {
    if (open && State().refillNeeded)
        RefillItems();
    if (!open)
        State().bar->GiveFocusToField();
    return SearchComboSubStrBase::OnSetPopup(open);
}

void MainSearchRub::OnClick(std::optional<POINT> point) {
    if (!m_closedByFocusLoss || GetTickCount() - *m_closedByFocusLoss >= kReopeningPause)
        SearchComboSubStrBase::OnClick(point);
}

void MainSearchRub::SetFocused(bool focused) {
    if (!focused && IsPoppedUp()) {
        if (State().bar->TreeHasFocus())
            return;
        m_closedByFocusLoss = GetTickCount();
    }
    SearchComboSubStrBase::SetFocused(focused);
}

KeyResult MainSearchRub::OnHookKeyDown(UINT key, LPARAM keyData) {
    if (key == VK_RETURN && IsPoppedUp()) {
        RefillItems();
        if (State().filler->GetSelectedLevel() == RubricItemData::Leaf)
            OnSelChanged();
        else
            ChooseByName();
        return KeyResult::Handled;
    }
    if (key == VK_ESCAPE && IsPoppedUp())
        State().escapePressed = true;
    return SearchComboSubStrBase::OnHookKeyDown(key, keyData);
}

bool MainSearchRub::OnHookMouseWheel(int delta) {
    OnHookKeyDown(delta > 0 ? VK_UP : VK_DOWN, 0);
    return true;
}
