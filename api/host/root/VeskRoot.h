#pragma once

#include "api/host/RootObject.h"
#include "platform/objects/Object.h"

#include <memory>
#include <string>

/// The log channel of the root objects' lives.
constexpr const wchar_t* kComRegChannel = L"ComReg";

/// The first object that a client gets: it opens cities and runs command lines.
class VeskRoot final : public Object<VeskCore::IVesk, Private::IVeskRootInternal> {
public:
    class Impl;

    /// An empty identity stands for an unknown client.
    explicit VeskRoot(ClientIdentityPtr identity);

    HRESULT get_IssueDate(DATE* date) override;
    HRESULT get_MinBaseDate(DATE* date) override;
    HRESULT get_BaseCollection(VeskCore::IBaseCollection** collection) override;
    HRESULT GetBaseView(VeskCore::IBaseReference* base, VARIANT_BOOL run, VARIANT_BOOL allowChangeFromUI,
                        VeskCore::IBaseViewThread** view) override;
    HRESULT get_ProcessId(LONG* id) override;
    HRESULT get_MarkerWindow(HWND* window) override;
    HRESULT ExecuteCommandLine(VeskCore::ICommandLine* commandLine, VARIANT* result) override;

    void ViewClosing(VeskCore::IBaseReference* base) override;
    void ForgetView(VeskCore::IBaseReference* base) override;

    // For the log.
    std::string GetAddressText() const;
    std::wstring GetClientName() const { return m_identity->GetName(); }

private:
    ~VeskRoot() override;

    const ClientIdentityPtr m_identity;
    const std::shared_ptr<Impl> m_impl;
};
