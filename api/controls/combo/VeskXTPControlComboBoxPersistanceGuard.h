#pragma once

#include "api/controls/combo/VeskXTPControlComboBox.h"
#include "api/controls/fields/XTPControlWrapper.h"

/// A selection that it restores is reported as a change.
class VeskXTPControlComboBoxPersistanceGuard : public VeskXTPControlPersistanceGuard {
public:
    void Save(const CXTPControl& control) override;
    void Restore(CXTPControl& control) const override;
    void ReleaseReferences() override { m_drawers = {}; }

private:
    std::wstring m_text;
    std::wstring m_hint;
    bool m_editable = false;
    int m_dropDownWidth = 0;
    int m_dropDownCount = 0;
    int m_itemHeight = 0;
    int m_selection = VeskXTPControlComboBox::kNoItem;
    VeskXTPControlComboBox::Drawers m_drawers;
    std::vector<VeskXTPControlComboBox::Entry> m_entries;
};
