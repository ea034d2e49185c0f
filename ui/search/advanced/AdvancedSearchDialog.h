#pragma once

#include "core/dialogs/ModalDialog.h"
#include "ui/search/advanced/HintedEditor.h"
#include "ui/search/groups/SearchRequest.h"

#include <functional>
#include <map>

class BaseViewThreadContext;

/// The texts of a view's last advanced search.
struct AdvancedSearchState {
    std::map<EditorKind, std::wstring> texts;
};

/// "Расширенный поиск": a name, a place, a rubric and contacts in one search. "Найти" hands it to the main search
/// group, which closes the dialog when it has run.
class AdvancedSearchDialog final : public ModalDialog, private IEditorsCallback {
public:
    using SearchHandler = std::function<void(SearchRequest request)>;

    /// It opens with the state's texts, which a search replaces and "Очистить" empties. `radius` is one more criterion.
    /// The position is of its corner on the screen; unless both coordinates are positive it is centred.
    AdvancedSearchDialog(BaseViewThreadContext& context, std::shared_ptr<AdvancedSearchState> state,
                         std::shared_ptr<IVeskSearchControl> radius, SearchHandler search, POINT position);

    void Close() { EndDialog(IDCANCEL); }

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnOK() override { Search(); }
    void OnClicked(int id) override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    void UpdateButtons() override;
    void Search() override;

    void CreateEditors();
    void MoveToPosition();
    void EnableButton(int id, bool enabled);
    void OnClear();
    SearchControls GetSearchControls() const;

    BaseViewThreadContext& m_context;
    std::shared_ptr<AdvancedSearchState> m_state;
    std::shared_ptr<IVeskSearchControl> m_radius;
    SearchHandler m_search;
    POINT m_position;
    /// In the order of the search; only while there is a window.
    std::vector<std::shared_ptr<HintedEditor>> m_editors;
};
