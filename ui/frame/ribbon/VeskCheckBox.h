#pragma once

#include "platform/ribbon/CXTPControlPopup.h"

class BaseViewThreadContext;

/// A check box whose state lives in a derived class's model. It may have a sub-menu, and a click leaves its menu open.
/// A derived class overrides Clone too, and GetImage when it shows an image beside the box.
class VeskCheckBox : public CXTPControlPopup {
public:
    /// A clone is made without a context, and gets it from Copy.
    explicit VeskCheckBox(BaseViewThreadContext* context = nullptr);

    BaseViewThreadContext* GetContext() const { return m_context; }

    /// Shows the model's state. Every idle update does that too.
    void Refresh() { SetCheckState(ReadCheckState()); }

    void Copy(const CXTPControl& source, bool recursive) override;
    void OnExecute() override { SetCheckState(Toggle()); }
    void OnIdleUpdate() override { Refresh(); }

protected:
    /// The user has clicked: changes the model, and answers the state to show.
    virtual CheckState Toggle() = 0;
    virtual CheckState ReadCheckState() const = 0;

private:
    BaseViewThreadContext* m_context;
};
