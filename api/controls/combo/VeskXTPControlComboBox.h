#pragma once

#include "api/controls/fields/VeskXTPControlEdit.h"
#include "api/idl/ComboBoxes.h"
#include "platform/objects/Variant.h"
#include "platform/ribbon/CXTPControlComboBox.h"

namespace Private {

class IVeskXTPControlComboBoxInternal : public IVeskXTPControlEditInternal {
public:
    virtual void FireSelChanged() = 0;
    virtual void FireDropDownState(bool opened) = 0;

protected:
    ~IVeskXTPControlComboBoxInternal() = default;
};

} // namespace Private

/// A plug-in's combo box, editable at first, with a value for each entry. Make it as a RibbonControlCloneController.
/// All its copies share one list, with the selection, the values, the drawers and the sink; so a change is reported
/// once, by the copy in which it happened.
class VeskXTPControlComboBox : public CXTPControlComboBox, public SearchingPluginField {
public:
    static constexpr int kNoItem = CXTPControlComboBoxPopupBar::kNoItem;

    struct Entry {
        std::wstring text;
        Variant data;
    };

    struct Drawers {
        ComPtr<VeskCore::IListBoxItemDrawer> listBoxItem;
        ComPtr<VeskCore::IEditAreaDrawer> editArea;
    };

    VeskXTPControlComboBox();

    /// It is not owned; null ends the reports.
    void SetEventSink(Private::IVeskXTPControlComboBoxInternal* sink) { m_shared->sink = sink; }

    void SetComboStyle(bool editable);
    void SetTextOfAllCopies(const std::wstring& text);

    /// kNoItem appends. Returns the index, or LB_ERR when the list refuses.
    int InsertString(int index, Entry entry);
    /// A bad index is ignored.
    void DeleteString(int index);
    void ResetContent();
    /// Empty for a bad index.
    Variant GetItemData(int index) const;

    /// For LB_ messages that add and remove nothing.
    int SendToList(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    /// The first entry after `start` that begins with the text, or is it, in any case; else kNoItem.
    int FindString(int start, const std::wstring& text) const;
    int FindStringExact(int start, const std::wstring& text) const;

    int GetItemHeight() const;
    void SetItemHeight(int height);

    const Drawers& GetDrawers() const { return m_shared->drawers; }
    void SetDrawers(Drawers drawers);

    /// Whether it has opened, or closed, this copy's drop-down.
    bool ShowDropDown(bool open);

    void Copy(const CXTPControl& source, bool recursive) override;
    void OnEditChanged() override;
    void OnSelChanged() override;
    bool OnSetPopup(bool open) override;
    KeyResult OnHookKeyDown(UINT key, LPARAM keyData) override;
    void DrawEditArea(HDC dc, const RECT& rect) const override;
    void DrawItem(const DRAWITEMSTRUCT& item) const override;

private:
    struct Shared {
        std::vector<Variant> itemData;
        Drawers drawers;
        Private::IVeskXTPControlComboBoxInternal* sink = nullptr;
    };

    bool HasItem(int index) const { return index >= 0 && index < std::ssize(m_shared->itemData); }
    bool OpenList();
    void ClearTextOfLostSelection();

    std::shared_ptr<Shared> m_shared = std::make_shared<Shared>();
};
