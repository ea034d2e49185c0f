#pragma once

#include "api/idl/Commands.h"
#include "api/util/ApiCall.h"
#include "core/text/StringResource.h"
#include "platform/objects/ExtendedObject.h"
#include "platform/windows/Accelerators.h"
#include "stat/files/IUiStatisticsCountable.h"

#include <functional>
#include <string>

// The bases of the program's commands. A command is a constructor and what it does:
//
//     class ClearSelection final : public VeskUtil::VisibleStateCommandBase {
//     public:
//         explicit ClearSelection(MapView& map) : m_map(map) { Init(L"1000Map:0300", L"Vesk.Map.Clear", kCaption); }
//
//     private:
//         void Execute() override { m_map.ClearSelection(); }
//         bool IsEnabled() const override { return m_map.HasSelection(); }
//
//         MapView& m_map;
//     };
//
//     Tell(menu, &IControlSet::AddControl, MakeCommand<ClearSelection>(map));

namespace VeskUtil {

/// A text, given as it is or by its number in the string table; 0 is no text.
struct ResourceText {
    ResourceText() = default;
    ResourceText(std::wstring text) : text(std::move(text)) {}
    ResourceText(const wchar_t* text) : text(text) {}

    template <class Id>
    requires std::is_integral_v<Id> || std::is_enum_v<Id> ResourceText(Id id)
        : text(id == Id{} ? std::wstring() : LoadStringResource(static_cast<UINT>(id))) {}

    std::wstring text;
};

/// The accelerator value for a virtual key with any of FSHIFT, FCONTROL and FALT.
constexpr LONG MakeAccelerator(int key, int modifiers = 0) {
    return static_cast<LONG>(MAKELONG(key, FVIRTKEY | modifiers));
}

/// Stands in an Object's list of interfaces for IControlAppearance. Without a description the caption is given.
class ControlAppearanceImpl : public VeskCore::IControlAppearance, public ExtStat::IUiStatisticsCountable {
public:
    /// The icon is an IRaster or an IRasterBag.
    void Set(std::wstring tag, ResourceText caption, ResourceText description = {}, ComPtr<IUnknown> icon = nullptr);

    HRESULT get_Tag(BSTR* tag) override;
    HRESULT get_Caption(BSTR* caption) override;
    HRESULT get_Description(BSTR* description) override;
    HRESULT get_Icon(IUnknown** icon) override;

    /// The tag.
    std::wstring GetStatisticsId() const override { return m_tag; }

private:
    std::wstring m_tag;
    std::wstring m_caption;
    std::wstring m_description;
    ComPtr<IUnknown> m_icon;
};

/// A command with its appearance. It answers for ICommandAccelerator only while its accelerator is not 0.
/// Further interfaces are added as ExtendedObject<CommandBase, ...>.
class CommandBase : public Object<VeskCore::ICommandAction, ControlAppearanceImpl, VeskCore::ICommandAccelerator> {
public:
    CommandBase(std::wstring tag, ResourceText caption, ResourceText description = {}, ComPtr<IUnknown> icon = nullptr,
                LONG accelerator = 0);

    HRESULT OnCommand() override;
    HRESULT get_Accelerator(LONG* accelerator) override;

protected:
    CommandBase() = default;

    /// What it throws becomes E_FAIL.
    virtual void Execute() = 0;

    bool Offers(const IID& iid) const override;
    void SetAccelerator(LONG accelerator) { m_accelerator = accelerator; }

private:
    LONG m_accelerator = 0;
};

/// A command with a place in a menu or a ribbon group.
class VisibleCommandBase : public ExtendedObject<CommandBase, VeskCore::IControlPlacement> {
public:
    void Init(std::wstring placementCode, std::wstring tag, ResourceText caption, ResourceText description = {},
              ComPtr<IUnknown> icon = nullptr, LONG accelerator = 0);

    HRESULT get_PlacementCode(BSTR* code) override;

private:
    std::wstring m_placementCode;
};

/// A visible command that may be hidden, grey or checked.
class VisibleStateCommandBase : public ExtendedObject<VisibleCommandBase, VeskCore::ICommandState> {
public:
    HRESULT get_Available(VARIANT_BOOL* available) override;
    HRESULT get_Enabled(VARIANT_BOOL* enabled) override;
    HRESULT get_Checked(VARIANT_BOOL* checked) override;

protected:
    virtual bool IsAvailable() const { return true; }
    virtual bool IsEnabled() const { return true; }
    virtual bool IsChecked() const { return false; }
};

/// Makes a command, and gives it in the form that is passed on as an IUnknown.
template <class Command, class... Arguments>
ComPtr<VeskCore::ICommandAction> MakeCommand(Arguments&&... arguments) {
    return MakeObject<Command>(std::forward<Arguments>(arguments)...);
}

// Commands that run a function, which must stay callable while anybody holds the command. Both makers throw
// std::runtime_error when the function or the caption is missing.

ComPtr<VeskCore::ICommandAction> MakeProxyCommand(std::function<void()> action, std::wstring tag, ResourceText caption,
                                                  ResourceText description = {}, ComPtr<IUnknown> icon = nullptr,
                                                  LONG accelerator = 0);

ComPtr<VeskCore::ICommandAction> MakeProxyVisibleCommand(std::function<void()> action, std::wstring placementCode,
                                                         std::wstring tag, ResourceText caption,
                                                         ResourceText description = {}, ComPtr<IUnknown> icon = nullptr,
                                                         LONG accelerator = 0);

// What any command object says of itself now. One without the state interfaces is available, enabled and not checked.
// These throw _com_error when a getter fails.

bool IsCommandAvailable(const ComPtr<IUnknown>& command);
/// Available, and enabled.
bool IsCommandEnabled(const ComPtr<IUnknown>& command);
bool IsCommandChecked(const ComPtr<IUnknown>& command);
/// 0 when it has none.
LONG GetCommandAccelerator(const ComPtr<IUnknown>& command);

} // namespace VeskUtil
