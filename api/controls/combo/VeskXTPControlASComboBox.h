#pragma once

#include "api/controls/combo/VeskXTPControlComboBox.h"
#include "api/util/LoopRegistration.h"

/// A combo box whose list a plug-in fills for what has been typed, once the view is idle. When the focus leaves, the
/// text is completed from the list.
class VeskXTPControlASComboBox : public VeskXTPControlComboBox, private CIdleHandler {
public:
    /// For the original, which then serves its copies too. It replaces an earlier loop; null is none.
    void BindToView(VeskMessageLoopImitation* loop);

    const ComPtr<VeskCore::IAutoSuggestionComboBoxController>& GetSuggestionController() const {
        return m_suggesting->controller;
    }
    /// For all copies; null is none. Fills the list for the empty text.
    void SetSuggestionController(ComPtr<VeskCore::IAutoSuggestionComboBoxController> controller);

    /// A selected entry with just this text stays selected if the new list has it. Throws what the controller throws,
    /// and then leaves the list empty.
    void FillSuggestions(const std::wstring& text);

    void Copy(const CXTPControl& source, bool recursive) override;
    void OnEditChanged() override;
    void OnSelChanged() override;
    bool OnSetPopup(bool open) override;

private:
    /// One for all copies.
    struct Suggesting {
        ComPtr<VeskCore::IAutoSuggestionComboBoxController> controller;
        // These two tell what has happened since the last idle turn.
        std::weak_ptr<CXTPControl> editedIn;
        bool selectionChanged = false;
    };

    BOOL OnIdle() override;
    void OnFocusChanged(bool focused) override;

    void FillForOwnText();
    void RefreshSuggestions();
    void CompleteFromList();
    std::vector<int> EntriesWithText(const std::wstring& text) const;

    std::shared_ptr<Suggesting> m_suggesting = std::make_shared<Suggesting>();
    std::optional<IdleRegistration> m_idle;
    /// The list has just been filled, and is closed and opened only to show that.
    bool m_refreshing = false;
};
