#pragma once

#include "api/util/LoopRegistration.h"
#include "platform/ribbon/CXTPControlComboBox.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/frame/search/IVeskSearchControl.h"
#include "ui/frame/tooltips/RibbonToolTipsHelper.h"
#include "ui/search/VeskSearchGroup.h"

/// An editable combo box in a search group, in which Enter searches. It has no criterion of its own. Made as a
/// RibbonControlCloneController, it and its copies show the same text. An entry that is too long for the list has a
/// tooltip.
class SearchComboBox : public CXTPControlComboBox,
                       public IVeskSearchControl,
                       public ISearchGroupMember,
                       public ISearchFieldLook,
                       private CMessageFilter,
                       private RibbonToolTipsHelper::IToolTipsHandler {
public:
    SearchComboBox();
    ~SearchComboBox() override;

    virtual bool IsEmpty() const { return GetEditText().empty(); }
    /// Takes the text of another of its family, or is only redrawn when that is itself.
    virtual void SyncFrom(SearchComboBox* other);

    /// A copy calls it too, with the group of its source.
    void OnAddedToGroup(VeskSearchGroup& group) override;

    bool ClearEnabled() const override { return !IsEmpty(); }
    void Clear() override;
    bool SearchEnabled() const override { return !IsEmpty(); }
    bool FillCriteriaSet(VeskCore::ICriteriaSet*) override { return false; }
    std::wstring SearchCaption() const override { return {}; }
    std::wstring SearchDescription() const override { return {}; }

    bool IsTextEmpty() const override { return IsEmpty(); }

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<SearchComboBox>(recursive); }
    void Copy(const CXTPControl& source, bool recursive) override;
    KeyResult OnHookKeyDown(UINT key, LPARAM keyData) override;
    /// Only closes the drop-down.
    void OnExecute() override;
    void OnEditChanged() override;

protected:
    /// Null until it is added to one.
    VeskSearchGroup* GetGroup() const { return m_group; }
    /// Null when the drop-down is of another kind.
    CXTPControlComboBoxList* FindList() const;

    /// Has SyncFrom called for itself and all its copies.
    void SyncClones();
    /// Appends the text to the list, unless an entry equals it.
    void AddToHistory(const std::wstring& text);
    void CloseDropDown();

private:
    BOOL PreTranslateMessage(MSG* message) override;
    std::shared_ptr<EmbeddedToolTipInfo> GetToolTip(POINT point) override;

    VeskSearchGroup* m_group = nullptr;
    std::unique_ptr<RibbonToolTipsHelper> m_listTips;
    std::optional<FilterRegistration> m_filter;
};
