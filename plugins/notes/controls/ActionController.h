#pragma once

#include "plugins/notes/Interfaces.h"
#include "plugins/notes/controls/VeskControlBase.h"

#include <memory>

namespace LumoNotes {

/// Changes a command after it was made. The program sees that when it asks the next time.
struct IChangingSupporter : IUnknown {
    static constexpr IID kIid{0xB7031065, 0xE390, 0x11DD, {0xAD, 0x8B, 0x08, 0x00, 0x20, 0x0C, 0x9A, 0x66}};

    virtual void SetEnabled(bool enabled) = 0;
    virtual void SetCaption(const std::wstring& caption) = 0;
    virtual void SetDescription(const std::wstring& description) = 0;
    virtual void SetChecked(bool checked) = 0;
};

/// A command whose click gives its tag to the receiver. Once that is gone, a click fails.
class ActionController : public VeskControlBase<VeskCore::ICommandAction, VeskCore::ICommandState, IChangingSupporter> {
public:
    ActionController(ComPtr<VeskCore::IVeskControl> control, Appearance appearance,
                     std::weak_ptr<IOnButtonClick> receiver)
        : VeskControlBase(std::move(control), std::move(appearance)), m_receiver(std::move(receiver)) {}

    HRESULT OnCommand() override;

    HRESULT get_Available(VARIANT_BOOL* available) override;
    HRESULT get_Enabled(VARIANT_BOOL* enabled) override;
    HRESULT get_Checked(VARIANT_BOOL* checked) override;

    void SetEnabled(bool enabled) override { m_isEnabled = enabled; }
    void SetCaption(const std::wstring& caption) override { GetAppearance().caption = caption; }
    void SetDescription(const std::wstring& description) override { GetAppearance().description = description; }
    void SetChecked(bool checked) override { m_isChecked = checked; }

private:
    std::weak_ptr<IOnButtonClick> m_receiver;
    bool m_isEnabled = true;
    bool m_isChecked = false;
};

} // namespace LumoNotes
