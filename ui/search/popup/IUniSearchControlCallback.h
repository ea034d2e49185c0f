#pragma once

#include "search/interpreter/TranslatedSearchResult.h"
#include "ui/search/popup/IPopupCtrlItem.h"

class BaseViewThreadContext;
class VeskPopupCtrl;

/// What UniSearchPopupControlBehavior asks of its field. Fields derive from UniSearchControlCallbackBase.
class IUniSearchControlCallback {
public:
    virtual ~IUniSearchControlCallback() = default;

    /// The user wants the search now.
    virtual void OnEnter() = 0;

    virtual PopupCtrlItems GetResults(const UniSearch::Interpreter::TranslatedSearchResults& hits) = 0;

    /// May add, remove and reorder rows before they are shown.
    virtual void PostProcessResults(PopupCtrlItems& items) = 0;

    /// A row that stands for the text, so that nothing is searched; null as a rule.
    virtual PopupCtrlItemPtr GetSpecialItem(const std::wstring& text) = 0;

    /// Replaces the control's rows, also by none.
    virtual void FillPopup(VeskPopupCtrl& control, const PopupCtrlItems& items) = 0;

    /// Says which row is made for the hits of which table.
    virtual void RegisterResultKinds() = 0;

    virtual BaseViewThreadContext& GetBaseViewContext() const = 0;
};
