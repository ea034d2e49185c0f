#pragma once

#include "api/controls/fields/XTPControlWrapper.h"
#include "api/idl/Contexts.h"
#include "platform/objects/ConnectionPoint.h"
#include "platform/objects/ExtendedObject.h"

#include <functional>

/// The base of the objects whose control is a CXTPControlEdit. Text and hint reach all of its copies.
class FieldCOMBase : public ExtendedObject<XTPControlWrapper, VeskCore::IVeskControlEditTextHolder,
                                           VeskCore::IVeskControlEditHintHolder, ConnectionPointContainer> {
public:
    using ExtendedObject::ExtendedObject;

    HRESULT get_EditText(BSTR* text) override;
    HRESULT put_EditText(BSTR text) override;
    HRESULT get_EditHint(BSTR* hint) override;
    HRESULT put_EditHint(BSTR hint) override;

protected:
    virtual void SetEditText(const std::wstring& text);

    /// Whether a sink has set Done during the event. A failure counts as no.
    static bool IsHandled(const std::function<void(VeskCore::IStatusFeedback*)>& fire);
};
