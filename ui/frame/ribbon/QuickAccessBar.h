#pragma once

#include "platform/ribbon/CXTPControls.h"

#include <functional>
#include <map>

/// The commands that the user has put beside the ribbon's tabs. Their tags are stored in the settings; one whose
/// control is not there, as of a plug-in that is switched off, is kept but not shown.
class QuickAccessBar {
public:
    /// Reads the stored tags. The bar shows clones of the registered controls in the collection, but for those that are
    /// out of use at present.
    QuickAccessBar(CXTPControls& shown, std::function<bool(const CXTPControl&)> isOutOfUse);

    /// The control stands for the tag as long as it lives, unless an earlier one does.
    void Register(const std::wstring& tag, const CXTPControlPtr& control);

    /// A control is registered for the tag, which is not on the bar yet.
    bool CanAdd(const std::wstring& tag) const;
    void Add(const std::wstring& tag);
    void Remove(const std::wstring& tag);

    /// Follows the controls that have come and gone; nothing is repainted when none has.
    void Update();

private:
    CXTPControlPtr Find(const std::wstring& tag) const;
    void Store();

    CXTPControls& m_shown;
    std::function<bool(const CXTPControl&)> m_isOutOfUse;
    std::vector<std::wstring> m_tags;
    std::multimap<std::wstring, std::weak_ptr<CXTPControl>> m_registered;
};
