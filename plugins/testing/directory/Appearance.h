#pragma once

#include "api/idl/Commands.h"
#include "api/idl/Menus.h"
#include "plugins/testing/Share.h"

namespace TestPlugin {

/// The base of a command or a page that has a caption, and a tag and a place made of one name.
template <class... Interfaces>
class WithAppearance : public Object<Interfaces..., VeskCore::IControlAppearance, VeskCore::IControlPlacement> {
public:
    WithAppearance(std::wstring name, std::wstring caption) : m_name(std::move(name)), m_caption(std::move(caption)) {}

    HRESULT get_Tag(BSTR* tag) override {
        return ApiResult(tag, [&] { return L"Test." + m_name; });
    }
    HRESULT get_Caption(BSTR* caption) override {
        return ApiResult(caption, [&] { return m_caption; });
    }
    HRESULT get_Description(BSTR* description) override { return get_Caption(description); }
    HRESULT get_Icon(IUnknown** icon) override {
        return ApiCall(icon, [] { return S_FALSE; });
    }
    HRESULT get_PlacementCode(BSTR* code) override {
        return ApiResult(code, [&] { return L"9000test:" + m_name; });
    }

private:
    std::wstring m_name;
    std::wstring m_caption;
};

/// A command that runs a function.
class SimpleCommand final : public WithAppearance<VeskCore::ICommandAction> {
public:
    SimpleCommand(std::wstring name, std::wstring caption, std::function<void()> run)
        : WithAppearance(std::move(name), std::move(caption)), m_run(std::move(run)) {}

    HRESULT OnCommand() override { return ApiCall(m_run); }

private:
    std::function<void()> m_run;
};

inline void AddCommand(VeskCore::IControlSet* set, const wchar_t* name, const wchar_t* caption,
                       std::function<void()> run) {
    Tell(set, &VeskCore::IControlSet::AddControl,
         MakeObject<SimpleCommand>(name, caption, std::move(run)).As<IUnknown>());
}

} // namespace TestPlugin
