#pragma once

#include "feedback/card/ContactControllers.h"
#include "feedback/card/RubricControllers.h"

namespace Feedback {

template <>
class Controller<Hours> final : public ItemController<Hours> {
public:
    Controller(std::shared_ptr<CardPage> page, KeeperPtr<Hours> keeper, Controller<Branch>& branch)
        : ItemController(std::move(page), std::move(keeper)), m_branch(branch) {}

    std::wstring MakeHtml() const override;

private:
    std::optional<Hours> RunEditor(bool expanded) const override;
    void Remove() override;
    std::wstring MakeContent() const;

    Controller<Branch>& m_branch;
};

template <>
class Controller<PaymentTypes> final : public ItemController<PaymentTypes> {
public:
    Controller(std::shared_ptr<CardPage> page, KeeperPtr<PaymentTypes> keeper, Controller<Branch>& branch)
        : ItemController(std::move(page), std::move(keeper)), m_branch(branch) {}

    std::wstring MakeHtml() const override;
    /// Without any type the item is deleted.
    void Update(PaymentTypes value) override;

private:
    std::optional<PaymentTypes> RunEditor(bool expanded) const override;
    void Remove() override;

    Controller<Branch>& m_branch;
};

template <>
class Controller<Branch> final : public ItemController<Branch> {
public:
    Controller(std::shared_ptr<CardPage> page, KeeperPtr<Branch> keeper, Controller<Branches>& branches);

    std::wstring MakeHtml() const override;

    // These are the user's.

    void AddHoursItem(Hours hours);
    void AddPaymentTypesItem(PaymentTypes types);

    void RemoveHours();
    void RemovePaymentTypes();
    /// Items below it have come or gone.
    void OnContentChanged() const;

    Controller<ContactGroups>& GetContactGroups() const { return *m_contactGroups; }

private:
    Children GetChildren() const override;
    void RunAction(std::wstring_view element, ControllerActionType action) override;
    std::optional<Branch> RunEditor(bool expanded) const override;
    void Remove() override;
    void OnChanged() override;

    void Add(std::wstring_view element);
    void ShowAddMenu() const;
    bool LacksFirstPhone() const;
    std::wstring MakeName() const;
    std::wstring MakeContent() const;
    std::wstring MakeAddArea() const;

    Controller<Branches>& m_branches;
    std::shared_ptr<BranchRubricsController> m_rubrics;
    std::shared_ptr<Controller<ContactGroups>> m_contactGroups;
    std::shared_ptr<Controller<Hours>> m_hours;
    std::shared_ptr<Controller<PaymentTypes>> m_paymentTypes;
};

} // namespace Feedback
