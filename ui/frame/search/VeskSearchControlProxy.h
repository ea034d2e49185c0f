#pragma once

#include "api/idl/Ribbon.h"
#include "platform/objects/ComPtr.h"
#include "platform/ribbon/CXTPControlButton.h"
#include "platform/ribbon/CXTPControlPopup.h"
#include "ui/frame/search/IVeskSearchControl.h"

/// Passes a search group's questions on to a plug-in's object. Without one, and when its call fails, the answer is
/// false or an empty text.
class VeskSearchControlProxy : public IVeskSearchControl {
public:
    void SetSearchGroupControl(ComPtr<VeskCore::ISearchGroupControl> control) { m_control = std::move(control); }

    bool ClearEnabled() const override;
    void Clear() override;
    bool SearchEnabled() const override;
    bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) override;
    std::wstring SearchCaption() const override;
    std::wstring SearchDescription() const override;

private:
    ComPtr<VeskCore::ISearchGroupControl> m_control;
};

/// A ribbon control of the class Control that stands for such an object. A group asks the original, never its copies.
template <class Control>
class ControlWithSearch : public Control, public VeskSearchControlProxy {
public:
    CXTPControlPtr Clone(bool recursive = false) const override {
        return this->template CloneAs<ControlWithSearch>(recursive);
    }
};

using CXTPControlButtonWithSearch = ControlWithSearch<CXTPControlButton>;
using CXTPControlPopupWithSearch = ControlWithSearch<CXTPControlPopup>;
