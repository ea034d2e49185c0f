#pragma once

#include "ui/search/combo/SearchComboBox.h"

/// A search combo box whose drop-down follows the typed text: at the next idle turn it is refilled and opened anew.
class SearchComboSubStrBase : public SearchComboBox, private CIdleHandler {
public:
    void SyncFrom(SearchComboBox* other) override;
    void OnAddedToGroup(VeskSearchGroup& group) override;

    /// The change of the text that follows a choice refreshes nothing.
    void OnSelChanged() override;

protected:
    virtual void RefillItems() = 0;
    /// By default: it is being edited, and its list has an entry.
    virtual bool CanShowDropDown() const;

    /// RefillItems, then ReshowDropDown.
    virtual void RefreshDropDown();
    /// Closes the drop-down and, if CanShowDropDown, opens it at the first entry that begins with the text.
    virtual void ReshowDropDown();
    /// Cancels the refresh of the next idle turn.
    virtual void SuppressRefresh();

private:
    BOOL OnIdle() override;

    bool m_busy = false; ///< the drop-down is being refreshed, and its selection means nothing
    bool m_refreshPending = false;
    bool m_refreshSuppressed = false;
    std::optional<IdleRegistration> m_idle;
};
