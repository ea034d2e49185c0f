#pragma once

#include "platform/ribbon/CXTPControlCustom.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/frame/search/IVeskSearchControl.h"
#include "ui/search/fields/UniSearchControlCallbackBase.h"

class VeskSearchGroup;

struct SearchControlSetup {
    VeskSearchGroup* owner = nullptr;
    int width = 0;
    // Numbers of strings; 0 is none.
    UINT caption = 0;
    UINT tooltip = 0;
    UINT hint = 0;
    std::shared_ptr<UniSearchClientCustomized> client; ///< Without one the field is disabled.
};

/// A search field of a ribbon group. Make one as MakeControl<RibbonControlCloneController<Field>>(), and initialise it:
/// its copies then show the same text, rows and selection as it does. A field adds RegisterResultKinds,
/// FillCriteriaSet, SearchCaption and SearchDescription. Until it is initialised, and once it is removed, it is empty.
class RibbonSearchControl : public CXTPControlCustom,
                            public ISearchFieldLook,
                            public IVeskSearchControl,
                            public IVeskPopupCtrlCallback,
                            public UniSearchControlCallbackBase {
public:
    ~RibbonSearchControl() override;

    /// Once, and not for a copy. The owner's view must have its frame. Throws Tesvil::exception.
    virtual void Initialize(const SearchControlSetup& setup);

    VeskPopupCtrl& GetPopupCtrl() { return m_popup; }
    const VeskPopupCtrl& GetPopupCtrl() const { return m_popup; }
    void SetNavigationMode(NavigationMode mode) { m_popup.SetNavigationMode(mode); }
    bool IsTextEmpty() const override { return m_popup.GetText().empty(); }

    bool ClearEnabled() const override { return !IsTextEmpty(); }
    void Clear() override { m_popup.SetText({}); }
    /// There is a text, and it has found rows.
    bool SearchEnabled() const override;
    std::wstring GetUnfoundText() const override;
    /// Returns what brings the text and the rows of now back. It may outlive the field.
    std::function<void()> Remember();

    void OnTextChanged() override;
    void OnItemChosen(bool withText) override;
    void OnSearchKey() override;
    void OnPopupShown(bool shown) override;
    void OnSetFocus(HWND previous) override;
    void OnKillFocus(HWND next) override;
    void OnContextMenu(int x, int y) override;

    /// Has the group search, if it can.
    void OnEnter() override;
    void FillPopup(VeskPopupCtrl& control, const PopupCtrlItems& items) override;
    BaseViewThreadContext& GetBaseViewContext() const override;

    void Copy(const CXTPControl& source, bool recursive) override;
    /// Esc closes the list, or else leaves the field.
    KeyResult OnHookKeyDown(UINT key, LPARAM keyData) override;
    bool OnSetPopup(bool open) override;
    void OnIdleUpdate() override;
    void OnRemoved() override;
    void Draw(HDC dc) const override;

protected:
    VeskSearchGroup* GetOwnerGroup() const { return m_owner; }

    /// Has all copies take this field's current row.
    void ShareSelection(bool withText);

    // Each is called for every copy of the field in which something has happened, and for that field itself.
    virtual void CopyTextFrom(const RibbonSearchControl* other);
    virtual void CopySelectionFrom(const RibbonSearchControl* other, bool withText);
    virtual void AddItemFrom(const RibbonSearchControl* other, const PopupCtrlItemPtr& item);
    virtual void ClearItemsFrom(const RibbonSearchControl* other);

private:
    /// Its corners lie over those of the field's rounded frame, so it paints them too.
    class FramedPopupCtrl final : public VeskPopupCtrl {
        LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    };

    void CreatePopupCtrl();
    void AttachBehavior(std::shared_ptr<UniSearchClientCustomized> client);
    void AttachWindows();
    void Detach();
    void UpdateFrame();
    void UpdateHoverColour();
    bool Follows(const RibbonSearchControl* other) const;

    VeskSearchGroup* m_owner = nullptr;
    BaseViewThreadContext* m_context = nullptr;
    FramedPopupCtrl m_popup;
    bool m_drawnEmpty = true;
};
