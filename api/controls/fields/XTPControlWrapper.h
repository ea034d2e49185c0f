#pragma once

#include "api/idl/Controls.h"
#include "app/view/DependentCOMObjectList.h"
#include "platform/objects/Object.h"
#include "ui/frame/commands/IVeskXTPControlInternal.h"

/// Carries a control's state over to the one that is made in its place. Each is for one class of controls.
class VeskXTPControlPersistanceGuard {
public:
    virtual ~VeskXTPControlPersistanceGuard() = default;

    virtual void Save(const CXTPControl& control);
    virtual void Restore(CXTPControl& control) const;

    /// Lets go of the plug-in's own objects.
    virtual void ReleaseReferences() {}

private:
    ButtonStyle m_style = ButtonStyle::Automatic;
    int m_width = 0;
    int m_height = 0;
};

/// The base of every IVeskControl. It makes its ribbon control at the first call that needs one, and again, with the
/// same state, after the ribbon has let go of that.
class XTPControlWrapper
    : public Object<VeskCore::IVeskControl, Private::IVeskXTPControlInternal, Private::IDependentCOMObject> {
public:
    explicit XTPControlWrapper(VeskCore::VeskControlType type) : m_type(type) {}

    HRESULT get_ControlType(VeskCore::VeskControlType* type) override;
    HRESULT get_Style(VeskCore::VeskControlStyle* style) override;
    HRESULT put_Style(VeskCore::VeskControlStyle style) override;
    HRESULT get_Focused(VARIANT_BOOL* focused) override;
    HRESULT put_Focused(VARIANT_BOOL focused) override;
    HRESULT get_Width(LONG* width) override;
    HRESULT put_Width(LONG width) override;
    HRESULT get_Height(LONG* height) override;
    HRESULT put_Height(LONG height) override;

    CXTPControlPtr GetControl() override;
    void OnControlReleased(const CXTPControl& control) override;
    void Disconnect() override;

protected:
    VeskCore::VeskControlType GetType() const { return m_type; }

    /// Shared, since a plug-in may remove the control from within any event.
    template <class Control>
    std::shared_ptr<Control> GetControlAs() {
        return std::static_pointer_cast<Control>(GetControl());
    }

    /// For the destructor of a class whose control points back at it.
    void ReleaseControl();
    void DropGuard() { m_guard.reset(); }

    virtual CXTPControlPtr CreateXTPControl() = 0;
    virtual std::unique_ptr<VeskXTPControlPersistanceGuard> NewPersistanceGuard() const;
    /// Cuts the control and its copies off from this object and from the plug-in.
    virtual void ForgetControl(CXTPControl&) {}

private:
    VeskCore::VeskControlType m_type;
    CXTPControlPtr m_control;
    /// Null until a control has been released. Shared, since restoring fires events.
    std::shared_ptr<VeskXTPControlPersistanceGuard> m_guard;
};
