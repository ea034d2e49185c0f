#pragma once

#include "api/idl/Ribbon.h"
#include "plugins/notes/controls/VeskControlBase.h"

#include <memory>

namespace LumoNotes {

class ISearchAndImageManager;

/// What the core asks of the list of categories in the search group.
struct ICategoriesSupporter : IUnknown {
    static constexpr IID kIid{0x748C2400, 0xE390, 0x11DD, {0xAD, 0x8B, 0x08, 0x00, 0x20, 0x0C, 0x9A, 0x66}};

    /// Shows the categories' present names.
    virtual HRESULT ReloadCategories() = 0;
};

/// The texts of a control of the search group. In the patterns "{name}" stands for what the user seeks.
struct SearchTexts {
    std::wstring editHint;
    std::wstring captionPattern;
    std::wstring descriptionPattern;
};

// The program may keep both controls for longer than the core that owns the categories, and then they answer E_FAIL.

/// A field for a part of a note's text.
ComPtr<VeskCore::ISearchGroupControl> CreateEditBoxSearchByNode(VeskCore::IBaseViewThread* view, Appearance appearance,
                                                                SearchTexts texts,
                                                                std::weak_ptr<ISearchAndImageManager> categories);

/// A list of the categories with their pictures; it is empty until ReloadCategories.
ComPtr<VeskCore::ISearchGroupControl> CreateVeskControlCDCombo(VeskCore::IBaseViewThread* view, Appearance appearance,
                                                               SearchTexts texts,
                                                               std::weak_ptr<ISearchAndImageManager> categories);

} // namespace LumoNotes
