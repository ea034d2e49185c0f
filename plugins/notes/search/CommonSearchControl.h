#pragma once

#include "plugins/notes/model/NoteTexts.h"
#include "plugins/notes/search/SearchControls.h"

namespace LumoNotes {

/// A control of the search group. It keeps what the user seeks as of the last question whether one can search.
template <class... Interfaces>
class CommonSearchControl : public VeskControlBase<VeskCore::ISearchGroupControl, Interfaces...> {
public:
    CommonSearchControl(ComPtr<VeskCore::IVeskControl> control, Appearance appearance, SearchTexts texts,
                        std::weak_ptr<ISearchAndImageManager> categories)
        : VeskControlBase<VeskCore::ISearchGroupControl, Interfaces...>(std::move(control), std::move(appearance)),
          m_texts(std::move(texts)), m_categories(std::move(categories)) {}

    HRESULT get_ClearEnabled(VARIANT_BOOL* enabled) override { return this->get_SearchEnabled(enabled); }
    HRESULT get_SearchCaption(BSTR* caption) override {
        return ApiResult(caption, [&] { return FillPattern(m_texts.captionPattern); });
    }
    HRESULT get_SearchDescription(BSTR* description) override {
        return ApiResult(description, [&] { return FillPattern(m_texts.descriptionPattern); });
    }

protected:
    const std::wstring& GetEditHint() const { return m_texts.editHint; }
    /// Both throw once the core has gone, and so end the call with E_FAIL.
    std::shared_ptr<ISearchAndImageManager> GetCategories() const { return std::shared_ptr(m_categories); }
    void RequireCore() const { GetCategories(); }

    std::wstring m_currentValue;

private:
    std::wstring FillPattern(std::wstring pattern) const {
        RequireCore();
        ReplaceAllText(pattern, L"{name}", EscapeHtml(m_currentValue));
        return pattern;
    }

    const SearchTexts m_texts;
    const std::weak_ptr<ISearchAndImageManager> m_categories;
};

} // namespace LumoNotes
