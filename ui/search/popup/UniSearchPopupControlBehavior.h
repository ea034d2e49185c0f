#pragma once

#include "api/util/DelayedAction.h"
#include "search/interpreter/TranslatedSearchResult.h"
#include "ui/search/popup/IVeskPopupCtrlCallback.h"
#include "ui/search/popup/VeskPopupCtrl.h"

#include <cstdint>
#include <functional>

class BaseViewThreadContext;
class IUniSearchControlCallback;
class UniSearchClientCustomized;
class UniSearchHouseItemBase;
struct TimedDelayActionInfo;

/// Makes a VeskPopupCtrl a search field. When the user has stopped typing it asks its client for hits, and has its
/// owner fill the list. Enter and the loss of the focus complete the text with the first row. A space after a street
/// that was taken from the list lists its houses.
///
/// Only a house that the text names is taken unasked; for want of it, its street. Then the first row is not
/// highlighted. A text that finds nothing stays, and the field says so.
///
/// Without option kDirectEnter, one Enter shows the row's object on the map and a quick second one searches.
/// Behaviour and control may end in either order; nothing that was scheduled runs afterwards.
class UniSearchPopupControlBehavior final : public IVeskPopupCtrlCallback, private DelayedAction {
public:
    /// In milliseconds: the wait after the last key, and for a second Enter.
    static constexpr UINT kDelay = 300;

    // Options
    static constexpr int kKeepBackground = 1; ///< The field's colour does not follow the focus.
    static constexpr int kDirectEnter = 2;    ///< Enter searches at once, and no row is ever activated.
    static constexpr int kNoSelectAction = 4; ///< A row is not told that it has become current.
    static constexpr int kAnyText = 8;        ///< A text need not find anything.
    static constexpr int kNoAutoComplete = 16;

    explicit UniSearchPopupControlBehavior(BaseViewThreadContext& context);
    ~UniSearchPopupControlBehavior();

    /// The owner must outlive the behaviour.
    void SetSearchContext(IUniSearchControlCallback* owner, std::shared_ptr<UniSearchClientCustomized> client);
    const std::shared_ptr<UniSearchClientCustomized>& GetSearchClient() const { return m_client; }

    /// Gives the control, whose window must exist, the theme's look and becomes its listener. An owner that wants to
    /// listen too takes that place afterwards, and passes everything on.
    void AttachPopupCtrl(VeskPopupCtrl* control);
    /// Returns the control; null when there was none.
    VeskPopupCtrl* DetachPopupCtrl();

    /// Returns the new options.
    int ModifyOptions(int set, int clear = 0) { return m_options = (m_options | set) & ~clear; }
    int GetOptions() const { return m_options; }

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

    void OnTextChanged() override;
    void OnItemChosen(bool withText) override;
    void OnSearchKey() override;
    void OnPopupShown(bool shown) override;
    void OnSetFocus(HWND previous) override;
    void OnKillFocus(HWND next) override;
    void OnContextMenu(int x, int y) override;

private:
    enum Action { kQuery, kCancelled, kAccept, kTip };

    using Search = std::function<UniSearch::Interpreter::TranslatedSearchResults()>;

    class PopupHacker;

    struct Street {
        std::uint32_t row = 0;
        std::wstring text;
    };

    void Run(int action) override;
    void RunAction(int action);
    void Schedule(const std::shared_ptr<TimedDelayActionInfo>& record, Action action, UINT delay);

    /// Null when there is none, or its windows have gone.
    VeskPopupCtrl* Control() const;
    bool Has(int option) const { return m_options & option; }
    bool IsQueryDue() const;

    void RunQuery();
    PopupCtrlItems FindItems(const std::wstring& text);
    PopupCtrlItems MakeRows(const Search& search);
    void EnterAtOnce();
    void CompleteWithFirstRow(const std::wstring& typed);
    PopupCtrlItems FindNamedStreets(const std::wstring& text);
    bool IsOnOneOf(const PopupCtrlItems& streets, const UniSearchHouseItemBase& house) const;
    int FindMeantRow(const std::wstring& text);
    void SelectStreet(const std::wstring& text);
    std::wstring ChooseNote(const std::wstring& typed) const;
    void AcceptSelection();
    void HideList();
    void UpdateBackground(bool focused);
    void UpdateStreetTip(bool allowed);

    BaseViewThreadContext& m_context;
    VeskPopupCtrl* m_control = nullptr;
    VeskPopupCtrl::Windows m_windows;
    IVeskPopupCtrlCallback* m_previousListener = nullptr;
    std::unique_ptr<PopupHacker> m_listFrame;
    IUniSearchControlCallback* m_owner = nullptr;
    std::shared_ptr<UniSearchClientCustomized> m_client;
    int m_options = 0;

    // Scheduling one of these takes the place of the other, if that is still waiting.
    std::shared_ptr<TimedDelayActionInfo> m_queryAction;
    std::shared_ptr<TimedDelayActionInfo> m_tipAction;

    bool m_enterPending = false;
    bool m_queryPending = false; ///< The text has changed, and no query has found rows since.
    bool m_houseList = false;
    Street m_street; ///< That was last made current.
    std::wstring m_typedText;
};
