#pragma once

#include "platform/ribbon/CXTPControl.h"

#include <functional>
#include <vector>

/// Keeps a control and all copies that the ribbon has made of it, however indirectly, in one list.
class IRibbonControlCloneController {
public:
    IRibbonControlCloneController(const IRibbonControlCloneController&) = delete;
    IRibbonControlCloneController& operator=(const IRibbonControlCloneController&) = delete;
    virtual ~IRibbonControlCloneController() { Leave(); }

    /// Joins the source's list, at its end.
    void AddClone(const IRibbonControlCloneController& source);

    /// The control and its copies in the order in which they joined; the control alone when it is not tracked.
    static std::vector<CXTPControlPtr> GetClones(CXTPControl& control);

protected:
    explicit IRibbonControlCloneController(CXTPControl& control) : m_control(control) {}

private:
    void Leave();

    CXTPControl& m_control;
    mutable std::shared_ptr<std::vector<CXTPControl*>> m_clones; ///< null until the first copy
};

/// A control of the class Control whose copies know each other.
template <class Control>
class RibbonControlCloneController : public Control, public IRibbonControlCloneController {
public:
    template <class... Arguments>
    explicit RibbonControlCloneController(Arguments&&... arguments)
        : Control(std::forward<Arguments>(arguments)...),
          IRibbonControlCloneController(static_cast<CXTPControl&>(*this)) {}

    CXTPControlPtr Clone(bool recursive = false) const override {
        return this->template CloneAs<RibbonControlCloneController>(recursive);
    }

    void Copy(const CXTPControl& source, bool recursive) override {
        Control::Copy(source, recursive);
        if (const auto* tracked = dynamic_cast<const IRibbonControlCloneController*>(&source))
            AddClone(*tracked);
    }
};

/// Calls a member of Control, or a function of one, for the control and each of its copies. The arguments are copied
/// first, so all get the same values even when these belong to one of them.
template <class Control, class Operation, class... Arguments>
void ForEachClone(Control& control, Operation operation, const Arguments... arguments) {
    for (const CXTPControlPtr& member : IRibbonControlCloneController::GetClones(control))
        if (auto* clone = dynamic_cast<Control*>(member.get()))
            std::invoke(operation, *clone, arguments...);
}
