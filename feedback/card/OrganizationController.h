#pragma once

#include "feedback/card/BranchController.h"
#include "feedback/card/CardStyles.h"

namespace Feedback {

template <>
class Controller<Branches> final : public CardController {
public:
    Controller(std::shared_ptr<CardPage> page, KeeperPtr<Branches> keeper);

    /// Without the branches: one text with hundreds of them would take long to handle.
    std::wstring MakeHtml() const override;
    void ShowBranches() const;

    /// One of the user's.
    void AddBranchItem(Branch branch);
    void RemoveBranch(const Controller<Branch>& branch);

    Controller<Branch>& GetBranch(std::size_t position) const { return *m_branches.at(position); }
    bool IsFirst(const Controller<Branch>& branch) const { return m_branches.front().get() == &branch; }
    /// Whether all branches but one are deleted.
    bool HasSinglePresent() const { return CountPresent(*m_keeper) == 1; }
    /// Asks for an address while there is none.
    void RenderAddBranch() const;

private:
    Children GetChildren() const override { return {m_branches.begin(), m_branches.end()}; }
    void RunAction(std::wstring_view element, ControllerActionType action) override;
    void Append(const Controller<Branch>& branch) const;

    KeeperPtr<Branches> m_keeper;
    std::vector<std::shared_ptr<Controller<Branch>>> m_branches;
};

/// The root of a card.
template <>
class Controller<Organization> final : public ItemController<Organization> {
public:
    /// Fills the page's view.
    static std::shared_ptr<Controller> Create(std::shared_ptr<CardPage> page, KeeperPtr<Organization> keeper);

    Controller(std::shared_ptr<CardPage> page, KeeperPtr<Organization> keeper);

    std::wstring MakeHtml() const override;
    /// Only the organisation's name.
    void Render() const override;

    Controller<Branches>& GetBranches() const { return *m_branches; }

    /// Whether there is something to tell, and a branch left.
    bool CanSend() const;

private:
    Children GetChildren() const override { return {m_rubrics, m_branches}; }
    std::optional<Organization> RunEditor(bool expanded) const override;
    std::wstring MakeName() const;

    std::shared_ptr<Controller<OrganizationRubrics>> m_rubrics;
    std::shared_ptr<Controller<Branches>> m_branches;
};

} // namespace Feedback
