#pragma once

#include "api/idl/Commands.h"
#include "platform/objects/ComPtr.h"
#include "platform/windows/WindowObject.h"

class DirectoryPane;

/// A page of the side column: a child window of the pane, for an object of the API whose IControlAppearance and
/// IControlPlacement give the page's button.
class PanePage : public WindowObject {
public:
    const std::wstring& GetTag() const { return m_tag; }
    const std::wstring& GetCaption() const { return m_caption; }
    const std::wstring& GetPlacementCode() const { return m_placementCode; }
    /// An IRaster or an IRasterBag; null after Close. An object without a usable one gets the plain one.
    const ComPtr<IUnknown>& GetIcon() const { return m_icon; }
    /// The object's identity; null after Close.
    const ComPtr<IUnknown>& GetObject() const { return m_object; }
    /// Shows the page. It looks like the object, and is checked while the page is the active one.
    const ComPtr<VeskCore::ICommandAction>& GetActivationCommand() const { return m_activation; }

    /// A page that is off has no button and takes no part in searches.
    bool IsSwitchedOn() const { return m_switchedOn; }
    void SetSwitchedOn(bool on) { m_switchedOn = on; }

    virtual int GetMinWidth() const { return 0; }
    /// Of the results that count.
    virtual int GetCount() const { return 0; }
    virtual void Show(bool shown);
    /// Lets go of the object, and destroys the window.
    virtual void Close();

protected:
    /// Makes the window, hidden. Throws _com_error for an object without an appearance.
    PanePage(DirectoryPane& pane, const ComPtr<IUnknown>& object);

    DirectoryPane& GetPane() const { return m_pane; }

private:
    DirectoryPane& m_pane;
    ComPtr<IUnknown> m_object;
    std::wstring m_tag;
    std::wstring m_caption;
    std::wstring m_placementCode;
    ComPtr<IUnknown> m_icon;
    ComPtr<VeskCore::ICommandAction> m_activation;
    bool m_switchedOn = true;
};
