#include "api/util/commands/Commands.h"

#include <stdexcept>

namespace VeskUtil {

using namespace VeskCore;

namespace {

template <class Base>
class ProxyCommand final : public Base {
public:
    template <class... Arguments>
    explicit ProxyCommand(std::function<void()> action, Arguments&&... arguments)
        : Base(std::forward<Arguments>(arguments)...), m_action(std::move(action)) {}

private:
    void Execute() override { m_action(); }

    std::function<void()> m_action;
};

using ProxyVisibleCommand = ProxyCommand<VisibleCommandBase>;

void CheckBinding(const std::function<void()>& action, const ResourceText& caption) {
    if (!action || caption.text.empty())
        throw std::runtime_error("");
}

} // namespace

void ControlAppearanceImpl::Set(std::wstring tag, ResourceText caption, ResourceText description,
                                ComPtr<IUnknown> icon) {
    m_tag = std::move(tag);
    m_caption = std::move(caption.text);
    m_description = std::move(description.text);
    m_icon = std::move(icon);
}

HRESULT ControlAppearanceImpl::get_Tag(BSTR* tag) {
    return ApiResult(tag, [&] { return m_tag; });
}

HRESULT ControlAppearanceImpl::get_Caption(BSTR* caption) {
    return ApiResult(caption, [&] { return m_caption; });
}

HRESULT ControlAppearanceImpl::get_Description(BSTR* description) {
    return ApiResult(description, [&] { return m_description.empty() ? m_caption : m_description; });
}

HRESULT ControlAppearanceImpl::get_Icon(IUnknown** icon) {
    return ApiResult(icon, [&] { return m_icon; });
}

CommandBase::CommandBase(std::wstring tag, ResourceText caption, ResourceText description, ComPtr<IUnknown> icon,
                         LONG accelerator)
    : m_accelerator(accelerator) {
    Set(std::move(tag), std::move(caption), std::move(description), std::move(icon));
}

HRESULT CommandBase::OnCommand() {
    const ComPtr<ICommandAction> alive = this;
    return ApiCall([&] { Execute(); });
}

HRESULT CommandBase::get_Accelerator(LONG* accelerator) {
    return ApiResult(accelerator, [&] { return m_accelerator != 0 ? std::optional(m_accelerator) : std::nullopt; });
}

bool CommandBase::Offers(const IID& iid) const {
    return iid != ICommandAccelerator::kIid || m_accelerator != 0;
}

void VisibleCommandBase::Init(std::wstring placementCode, std::wstring tag, ResourceText caption,
                              ResourceText description, ComPtr<IUnknown> icon, LONG accelerator) {
    Set(std::move(tag), std::move(caption), std::move(description), std::move(icon));
    SetAccelerator(accelerator);
    m_placementCode = std::move(placementCode);
}

HRESULT VisibleCommandBase::get_PlacementCode(BSTR* code) {
    return ApiResult(code, [&] { return m_placementCode; });
}

HRESULT VisibleStateCommandBase::get_Available(VARIANT_BOOL* available) {
    return ApiResult(available, [&] { return IsAvailable(); });
}

HRESULT VisibleStateCommandBase::get_Enabled(VARIANT_BOOL* enabled) {
    return ApiResult(enabled, [&] { return IsEnabled(); });
}

HRESULT VisibleStateCommandBase::get_Checked(VARIANT_BOOL* checked) {
    return ApiResult(checked, [&] { return IsChecked(); });
}

ComPtr<ICommandAction> MakeProxyCommand(std::function<void()> action, std::wstring tag, ResourceText caption,
                                        ResourceText description, ComPtr<IUnknown> icon, LONG accelerator) {
    CheckBinding(action, caption);
    return MakeCommand<ProxyCommand<CommandBase>>(std::move(action), tag, caption, description, icon, accelerator);
}

ComPtr<ICommandAction> MakeProxyVisibleCommand(std::function<void()> action, std::wstring placementCode,
                                               std::wstring tag, ResourceText caption, ResourceText description,
                                               ComPtr<IUnknown> icon, LONG accelerator) {
    CheckBinding(action, caption);
    const auto command = MakeObject<ProxyVisibleCommand>(std::move(action));
    command->Init(placementCode, tag, caption, description, icon, accelerator);
    return command;
}

bool IsCommandAvailable(const ComPtr<IUnknown>& command) {
    ComPtr<IControlState> state = command.As<ICommandState>();
    if (!state)
        state = command.As<IControlState>();
    return !state || Ask(state, &IControlState::get_Available);
}

bool IsCommandEnabled(const ComPtr<IUnknown>& command) {
    const auto state = command.As<ICommandState>();
    return IsCommandAvailable(command) && (!state || Ask(state, &ICommandState::get_Enabled));
}

bool IsCommandChecked(const ComPtr<IUnknown>& command) {
    const auto state = command.As<ICommandState>();
    return state && Ask(state, &ICommandState::get_Checked);
}

LONG GetCommandAccelerator(const ComPtr<IUnknown>& command) {
    const auto accelerator = command.As<ICommandAccelerator>();
    return accelerator ? Ask(accelerator, &ICommandAccelerator::get_Accelerator) : 0;
}

} // namespace VeskUtil
