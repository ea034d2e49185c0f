#pragma once

#include "api/util/DelayedAction.h"
#include "search/interpreter/TranslatedSearchResult.h"
#include "ui/search/popup/IPopupCtrlItem.h"
#include "ui/search/popup/IVeskPopupCtrlCallback.h"
#include "ui/search/popup/StreetTip.h"

#include <functional>

class IUniSearchControlCallback;
class TimedDelayActionContainer;
class UniSearchClientCustomized;
struct TimedDelayActionInfo;

/// In what a kind of search field differs from the others.
struct SearchFieldOptions {
    bool searchesAtOnce = false;  ///< Enter searches, and no row is ever activated.
    bool takesAnyText = false;    ///< A text need not find anything.
    bool completesText = true;    ///< A row's text takes the place of what was typed.
    bool keepsBackground = false; ///< The field's colour does not follow the focus.
    bool typesOn = false;         ///< What is typed goes on behind a taken row's text, as a house behind its street.
};

inline constexpr SearchFieldOptions kRoutePointField{.typesOn = true};
inline constexpr SearchFieldOptions kMainSearchField{.searchesAtOnce = true};
inline constexpr SearchFieldOptions kFirmNameField{.searchesAtOnce = true, .takesAnyText = true};
inline constexpr SearchFieldOptions kDialogField{.keepsBackground = true};
inline constexpr SearchFieldOptions kDialogPlaceField{.keepsBackground = true, .typesOn = true};
/// Only suggests how an address could be written.
inline constexpr SearchFieldOptions kFreeAddressField{
    .searchesAtOnce = true, .takesAnyText = true, .completesText = false, .keepsBackground = true, .typesOn = true};

/// Makes a VeskPopupCtrl a search field. When the user has stopped typing it asks its client for hits, and has its
/// owner fill the list. Enter and the loss of the focus complete the text with the first row, even an empty text: so
/// no rows may stay behind one. A space after a street that was taken from the list lists its houses.
///
/// Only a house that the text names is taken unasked; for want of it, its street or town. Then the first row is not
/// highlighted, and the field says what is missing. A text that finds nothing stays, and the field says so.
///
/// Unless the field searches at once, one Enter shows the row's object on the map and a quick second one searches.
/// Behaviour and control may end in either order; nothing that was scheduled runs afterwards.
class UniSearchPopupControlBehavior final : public IVeskPopupCtrlCallback, private DelayedAction {
public:
    /// In milliseconds: the wait after the last key, and for a second Enter.
    static constexpr UINT kDelay = 300;

    UniSearchPopupControlBehavior(TimedDelayActionContainer& delayedActions, XTPExt::VeskCommandBars& bars);
    ~UniSearchPopupControlBehavior();

    /// The owner must outlive the behaviour.
    void SetSearchContext(IUniSearchControlCallback* owner, std::shared_ptr<UniSearchClientCustomized> client);
    const std::shared_ptr<UniSearchClientCustomized>& GetSearchClient() const { return m_client; }

    /// Gives the control, whose window must exist, the theme's look and becomes its listener. An owner that wants to
    /// listen too takes that place afterwards, and passes everything on.
    void AttachPopupCtrl(VeskPopupCtrl* control);
    /// Returns the control; null when there was none.
    VeskPopupCtrl* DetachPopupCtrl();

    /// At first those of a field for a point of a route.
    void SetOptions(const SearchFieldOptions& options) { m_options = options; }
    const SearchFieldOptions& GetOptions() const { return m_options; }

    /// Brings the rows up to date with the text, if they are not, without showing them. Whoever takes a row on the
    /// user's behalf calls it first.
    void RunPendingQuery();
    /// For an owner that has replaced the text and the rows itself, and knows in place of which text of the user's.
    void CancelQuery(std::wstring typedText = {});
    bool HasRows() const;

    /// The current row, or null; with `take`, after TakeSelection(true).
    PopupCtrlItemPtr GetSelectedItem(bool take);

    /// Puts the text of the current row, or else of the first, into the field. With `notify` the control's listener
    /// gets OnItemChosen.
    void TakeSelection(bool notify);
    /// Leaves nothing half done: what a user who goes elsewhere has meant.
    void FinishTyping();
    /// What the user has typed, if it or the house that it names was not found.
    std::wstring GetUnfoundText() const;

    /// Whether TakeSelection has replaced the user's text by the first row's, and which text that was.
    bool IsAutoCompleted() const { return !m_typedText.empty(); }
    const std::wstring& GetTypedText() const { return m_typedText; }
    /// For the copy of a field, which shows what the user has done in another. That one may end before its query runs.
    void CopyTypedTextFrom(const UniSearchPopupControlBehavior& other) {
        m_typedText = other.m_typedText;
        m_queryPending = other.m_queryPending;
    }

    /// What Enter does in a field that searches at once.
    void SearchAtOnce();

    void OnTextChanged() override;
    void OnItemChosen(bool withText) override;
    void OnSearchKey() override;
    void OnPopupShown(bool shown) override;
    void OnSetFocus(HWND previous) override;
    void OnKillFocus(HWND next) override;
    void OnContextMenu(int x, int y) override;

private:
    enum Action { kQuery, kAccept, kTip };

    class PopupHacker;

    void Run(int action) override;
    void RunAction(int action);
    /// Drops a query, and an Enter, that still wait.
    void CancelWaiting();

    /// Null when there is none, or its windows have gone.
    VeskPopupCtrl* Control() const;
    bool IsQueryDue() const;

    void RunQuery();
    using Search = std::function<UniSearch::Interpreter::TranslatedSearchResults()>;

    PopupCtrlItems FindItems(const std::wstring& text);
    PopupCtrlItems MakeRows(const Search& search);
    void CompleteWithFirstRow(const std::wstring& typed);
    void LetTypeOn();
    std::wstring ChooseNote(const std::wstring& typed) const;
    void AcceptSelection();
    void HideList();
    void UpdateBackground(bool focused);

    TimedDelayActionContainer& m_delayedActions;
    StreetTip m_streetTip;
    VeskPopupCtrl* m_control = nullptr;
    VeskPopupCtrl::Windows m_windows;
    IVeskPopupCtrlCallback* m_previousListener = nullptr;
    std::unique_ptr<PopupHacker> m_listFrame;
    IUniSearchControlCallback* m_owner = nullptr;
    std::shared_ptr<UniSearchClientCustomized> m_client;
    SearchFieldOptions m_options = kRoutePointField;

    // Scheduling one of these takes the place of another that is still waiting.
    std::shared_ptr<TimedDelayActionInfo> m_query;
    std::shared_ptr<TimedDelayActionInfo> m_accept;
    std::shared_ptr<TimedDelayActionInfo> m_tip;

    bool m_enterPending = false;
    bool m_queryPending = false; ///< The text has changed, and no query has found rows since.
    std::wstring m_typedText;
};
