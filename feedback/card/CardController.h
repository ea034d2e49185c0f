#pragma once

#include "feedback/card/AddItemCommand.h"
#include "feedback/card/CardMarkup.h"
#include "feedback/card/CardModel.h"

#include <functional>
#include <optional>

class BaseViewThreadContext;
class City;

namespace VeskCore {
struct IDevPoint;
struct IVeskHTMLViewControl;
enum HTMLModificationType : LONG;
} // namespace VeskCore

namespace Feedback {

/// What the user asks for by a click on an element of the card.
enum class ControllerActionType { Add = 0, ShowAddMenu = 1, ReportError = 2, Edit = 3, Revert = 4, Delete = 5 };

class CardController;

/// An HTML page with what its controllers share.
struct CardPage {
    BaseViewThreadContext& context;
    City& city;
    ComPtr<VeskCore::IVeskHTMLViewControl> view;
    std::function<void()> onChanged; ///< May be empty.
    bool offersFirstPhone = false;   ///< The first branch leads the user to add a phone.
    std::weak_ptr<CardController> root;
    std::uint32_t lastElementId = 0;
};

/// Shows one item of the card, and does to it what the user asks for. The controllers form a tree like the items'; the
/// root is held by a shared_ptr, and keeps the page. For the UI thread. A failing view throws _com_error.
///
/// An item's markup is always written as a whole, from its keeper; the elements begin with the controller's id, by
/// which the clicks on them find their way.
class CardController {
public:
    using MenuCommands = std::vector<ComPtr<VeskCore::ICommandAction>>;

    explicit CardController(std::shared_ptr<CardPage> page);
    CardController(const CardController&) = delete;
    CardController& operator=(const CardController&) = delete;
    virtual ~CardController() = default;

    /// Eight hexadecimal digits.
    const std::wstring& GetElementId() const { return m_elementId; }

    /// With all that is below the item.
    virtual std::wstring MakeHtml() const = 0;

    /// False when the element is neither its own nor that of a controller below it.
    bool OnAction(const std::wstring& elementId, ControllerActionType action);

    /// Brings the page up to date.
    virtual void Render() const;

protected:
    /// Copies, so that an item may delete itself.
    using Children = std::vector<std::shared_ptr<CardController>>;

    virtual Children GetChildren() const { return {}; }

    /// `element` is what follows the controller's id.
    virtual void RunAction(std::wstring_view element, ControllerActionType action) = 0;

    CardPage& GetPage() const { return *m_page; }
    const std::shared_ptr<CardPage>& SharePage() const { return m_page; }
    void NotifyChanged() const;

    /// For the editor of a new item, which the user may add to that list or pointer. The draft has what he is typing as
    /// if he had confirmed it, should the program end before.
    auto KeepTyped(auto& place) const {
        return [this, &place](const auto* typed) {
            const auto before = place;
            if (typed)
                Put(MakeAdded(*typed), place);
            NotifyChanged();
            place = before;
        };
    }

    std::wstring Id(std::wstring_view element) const { return m_elementId + std::wstring(element); }
    void ModifyHTML(std::wstring_view element, VeskCore::HTMLModificationType type, const std::wstring& html) const;

    /// Runs the action on this controller, wherever that is when the user chooses the command.
    ComPtr<VeskCore::ICommandAction> MakeCommand(AddItemKind kind, std::wstring_view element,
                                                 ControllerActionType action = ControllerActionType::Add) const;
    /// Under the element.
    void ShowPopupMenu(std::wstring_view element, const MenuCommands& commands) const;

private:
    template <class T>
    static void Put(KeeperPtr<T> item, KeeperPtr<T>& place) {
        place = std::move(item);
    }
    template <class T>
    static void Put(KeeperPtr<T> item, KeeperList<T>& place) {
        place.push_back(std::move(item));
    }

    std::shared_ptr<CardPage> m_page;
    std::wstring m_elementId;
};

/// An HTML view for a page of the feedback dialogs; it has no window yet.
ComPtr<VeskCore::IVeskHTMLViewControl> CreateHTMLView(BaseViewThreadContext& context);

/// Offers the commands in a menu at a point of the screen.
void ShowCardMenu(BaseViewThreadContext& context, const CardController::MenuCommands& commands,
                  const ComPtr<VeskCore::IDevPoint>& corner);

/// Gives the page the pictures of the organisations' directory, if that is there.
void SetCardImages(const CardPage& page);

/// For an action by a click or a menu. An error goes to the log, and the card can be used on.
void RunCardAction(CardController& root, const std::wstring& elementId, ControllerActionType action);

/// The letters of what can be done to an item, for the attribute "actions".
std::wstring_view ItemActions(ChangeState state);

/// The controller of a record's keeper.
template <class T>
class Controller;

template <>
class Controller<Branch>;
template <>
class Controller<Branches>;
template <>
class Controller<Contact>;
template <>
class Controller<ContactGroup>;
template <>
class Controller<ContactGroups>;
template <>
class Controller<Hours>;
template <>
class Controller<Organization>;
template <>
class Controller<OrganizationRubrics>;
template <>
class Controller<PaymentTypes>;

template <class T>
class ItemController : public CardController {
public:
    ItemController(std::shared_ptr<CardPage> page, KeeperPtr<T> keeper)
        : CardController(std::move(page)), m_keeper(std::move(keeper)) {}

    const KeeperPtr<T>& GetKeeper() const { return m_keeper; }

    /// Takes an edited value.
    virtual void Update(T value) {
        m_keeper->Set(std::move(value));
        OnChanged();
    }

protected:
    const T& Value() const { return m_keeper->value; }
    ChangeState State() const { return m_keeper->state; }
    bool IsAdded() const { return State() == ChangeState::Added; }

    using CardController::KeepTyped;
    /// The same for the item's own editor.
    auto KeepTyped() const {
        return [this](const T* typed) {
            const Keeper<T> before = *m_keeper;
            if (typed)
                m_keeper->Set(*typed);
            NotifyChanged();
            m_keeper->Take(before);
        };
    }

    /// Under an item whose value in the directory has changed since the user has corrected it.
    std::wstring MakeNewsIfOvertaken(std::wstring_view owner, std::wstring (*makeHtml)(const T& value)) const {
        return m_keeper->IsOvertaken() ? MakeNews(owner, makeHtml(m_keeper->old_value)) : std::wstring();
    }

    /// With `expanded` the user corrects the item, else only describes an error.
    virtual std::optional<T> RunEditor(bool expanded) const = 0;
    /// Takes an item that the user has added off its list.
    virtual void Remove() {}

    virtual void OnChanged() {
        NotifyChanged();
        Render();
    }

    void Delete() {
        if (m_keeper->Delete())
            OnChanged();
        else
            Remove();
    }

    void RunAction(std::wstring_view, ControllerActionType action) override {
        switch (action) {
        case ControllerActionType::ReportError:
        case ControllerActionType::Edit:
            if (auto edited = RunEditor(IsAdded() || action == ControllerActionType::Edit))
                Update(std::move(*edited));
            break;
        case ControllerActionType::Revert:
            m_keeper->Revert();
            OnChanged();
            break;
        case ControllerActionType::Delete: Delete(); break;
        default: break;
        }
    }

private:
    KeeperPtr<T> m_keeper;
};

/// Takes a controller off its list, and its keeper off the parallel one.
template <class T>
void RemoveChild(std::vector<std::shared_ptr<Controller<T>>>& controllers, KeeperList<T>& keepers,
                 const Controller<T>& removed) {
    std::erase(keepers, removed.GetKeeper());
    std::erase_if(controllers, [&](const auto& controller) { return controller.get() == &removed; });
}

} // namespace Feedback
