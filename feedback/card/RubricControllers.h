#pragma once

#include "feedback/card/CardController.h"

namespace Feedback {

/// The list of the rubric editor, on a page of its own.
class RubricsController final : public CardController {
public:
    /// The editor's own copies.
    RubricsController(std::shared_ptr<CardPage> page, KeeperList<OrganizationRubric> rubrics);

    void CreateEditorPage() const;
    void AddRubricItem(KeeperPtr<OrganizationRubric> rubric);
    const KeeperList<OrganizationRubric>& GetRubrics() const { return m_keepers; }

    std::wstring MakeHtml() const override;
    void Render() const override;

private:
    class RubricController;

    Children GetChildren() const override;
    void RunAction(std::wstring_view element, ControllerActionType action) override;
    void AddRubric();
    void Remove(const RubricController& rubric);
    std::wstring MakeNames() const;

    KeeperList<OrganizationRubric> m_keepers;
    std::vector<std::shared_ptr<RubricController>> m_rubrics;
};

/// A list of rubrics on the card, which is edited as a whole.
class RubricListController : public CardController {
public:
    /// `placeholder` is the element that holds the list.
    RubricListController(std::shared_ptr<CardPage> page, KeeperPtr<OrganizationRubrics> keeper,
                         std::wstring placeholder);

    /// Takes over what the rubric editor has made of the list.
    void Update(KeeperList<OrganizationRubric> rubrics, std::wstring description);
    void Render() const override;

protected:
    bool IsEmpty() const { return m_keeper->items.empty(); }
    std::wstring_view GetStateName() const;
    std::wstring MakeDescription() const;
    std::wstring MakeNames() const;

private:
    void RunAction(std::wstring_view element, ControllerActionType action) override;
    void RunEditor();

    KeeperPtr<OrganizationRubrics> m_keeper;
    std::wstring m_placeholder;
};

template <>
class Controller<OrganizationRubrics> final : public RubricListController {
public:
    using RubricListController::RubricListController;

    std::wstring MakeHtml() const override;
};

class BranchRubricsController final : public RubricListController {
public:
    using RubricListController::RubricListController;

    std::wstring MakeHtml() const override;
    void AppendAddCommand(MenuCommands& commands) const;
};

} // namespace Feedback
