#include "api/host/plugins/PluginShell.h"

#include "api/host/plugins/PluginLog.h"
#include "api/host/plugins/PluginModules.h"
#include "api/util/ApiCall.h"
#include "app/view/ReleaseLater.h"
#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "platform/objects/ClassObjects.h"
#include "platform/objects/Guest.h"
#include "platform/programs/Libraries.h"
#include "strings/PluginText.h"

using namespace VeskCore;

namespace {

ComPtr<IUnknown> CreateInLibrary(const std::wstring& path) {
    const HMODULE module = LoadModule(path);
    const auto create = reinterpret_cast<HRESULT (*)(IUnknown**)>(GetProcAddress(module, "CreateVeskPlugin"));
    if (!create)
        throw tstd::umsgexception(path + L" does not export CreateVeskPlugin");

    ComPtr<IUnknown> object;
    if (const HRESULT result = create(object.Receive()); result != S_OK)
        throw _com_error(result);
    return object;
}

CLSID ClassOf(const PluginDescription& description) {
    CLSID id = description.GetClassId();
    const std::wstring& name = description.GetProgId();
    if (description.GetModuleKind() == PluginDescription::ModuleKind::ProgId)
        ThrowIfFailed(name.starts_with(L'{') ? CLSIDFromString(name.c_str(), &id) : CLSIDFromProgID(name.c_str(), &id));
    return id;
}

ComPtr<IUnknown> CreateObject(const PluginDescription& description, Platform::Guest& guest) {
    const Platform::VisitScope visit({&guest});
    if (description.GetModuleKind() == PluginDescription::ModuleKind::Library)
        return CreateInLibrary(description.GetModulePath());

    ComPtr<IUnknown> object;
    ThrowIfFailed(CoCreateInstance(ClassOf(description), nullptr, CLSCTX_INPROC_SERVER | CLSCTX_LOCAL_SERVER,
                                   IUnknown::kIid, reinterpret_cast<void**>(object.Receive())));
    return object;
}

ComPtr<IVeskPlugin> CreatePlugin(PluginDescription& description, Platform::Guest& guest) {
    const auto plugin = guest.ForProgram(CreateObject(description, guest)).As<IVeskPlugin>();
    if (!plugin)
        throw Tesvil::exception("the object lacks IVeskPlugin");
    const auto info = plugin.As<IVeskPluginInfo>();
    if (!info)
        throw Tesvil::exception("the object lacks IVeskPluginInfo");

    description.ParseRequirements(Ask(info, &IVeskPluginInfo::get_XMLInfo));
    if (!description.IsApiSupported())
        throw Tesvil::exception("it names no version of the API, or one that is not supported");
    return plugin;
}

std::shared_ptr<Platform::Guest> MakeGuest(const std::wstring& descriptorPath,
                                           Platform::GuestCode::CountThread countThread) {
    const auto log = [descriptorPath](std::string_view member) {
        LogCaughtPluginFailure(descriptorPath, AnsiToWide(member));
    };
    return std::make_shared<Platform::Guest>(log, std::move(countThread));
}

} // namespace

PluginShell::PluginShell(std::shared_ptr<const PluginDescription> description,
                         std::function<void(int change)> countThread)
    : m_description(std::move(description)),
      m_guest(MakeGuest(m_description->GetDescriptorPath(), std::move(countThread))) {}

std::shared_ptr<PluginShell> PluginShell::Load(const std::shared_ptr<PluginDescription>& description,
                                               std::function<void(int change)> countThread) {
    const auto shell = std::make_shared<PluginShell>(description, std::move(countThread));
    try {
        shell->m_plugin = CreatePlugin(*description, *shell->m_guest);
    } catch (...) {
        LogCaughtPluginFailure(description->GetDescriptorPath(), L"creating the plug-in");
        shell->MarkInitFailed();
    }
    return shell;
}

bool PluginShell::Initialize(IVesk* root, IBaseViewThread* view) {
    try {
        // What the plug-in has added goes before the plug-in does.
        Platform::GuestAdditions additions(*m_guest);
        if (const HRESULT result = Tell(m_plugin, &IVeskPlugin::Initialize, root, view); result != S_OK)
            throw _com_error(result);
        additions.Forget();
        m_initialized = true;
    } catch (...) {
        LogCaughtPluginFailure(m_description->GetDescriptorPath(), L"Initialize");
        MarkInitFailed();
    }
    return m_initialized;
}

void PluginShell::Terminate() {
    // What waits in the loop, a method or the procedure of a window, goes on with them.
    ReleaseLater(std::make_shared<std::vector<ComPtr<IUnknown>>>(m_guest->GetObjectsInUse()));
    const ComPtr<IVeskPlugin> plugin = std::exchange(m_plugin, nullptr);
    try {
        if (plugin && m_initialized)
            Tell(plugin, &IVeskPlugin::Terminate);
    } catch (...) {
        LogCaughtPluginFailure(m_description->GetDescriptorPath(), L"Terminate");
    }
}

bool PluginShell::IsBeingCalled() const {
    return m_guest->IsBeingCalled();
}

void PluginShell::MarkNotLoaded() {
    LogPluginFailure(m_description->GetDescriptorPath(), L"a plug-in that it requires is absent, or waits in a cycle");
    Drop(Failure::NeverSatisfied);
}

void PluginShell::MarkBlocked(const std::wstring& name) {
    LogPluginFailure(m_description->GetDescriptorPath(), L"it requires \"" + name + L"\", which is not loaded");
    m_blockerName = name;
    Drop(Failure::Blocked);
}

void PluginShell::MarkLeftOut() {
    LogPluginFailure(m_description->GetDescriptorPath(), L"left out, since the program had ended while it was loading");
    Drop(Failure::LeftOut);
}

void PluginShell::Drop(Failure failure) {
    m_failure = failure;
    m_plugin = nullptr;
}

std::wstring PluginShell::StatusText() const {
    switch (m_failure) {
    case Failure::Blocked: return StringResourceWithName(PluginText::kBlocked, m_blockerName);
    case Failure::NeverSatisfied: return LoadStringResource(PluginText::kNeverSatisfied);
    case Failure::Initialization: return LoadStringResource(PluginText::kInitFailed);
    case Failure::LeftOut: return LoadStringResource(PluginText::kLeftOut);
    default: return LoadStringResource(PluginText::kDisabled);
    }
}

bool PluginShell::HasOptions() const {
    try {
        return static_cast<bool>(m_plugin.As<IVeskPluginOptions>());
    } catch (...) {
        LogCaughtPluginFailure(m_description->GetDescriptorPath(), L"asking for its options");
        return false;
    }
}

void PluginShell::ShowOptions() const {
    try {
        if (const auto options = m_plugin.As<IVeskPluginOptions>())
            Ask(options, &IVeskPluginOptions::OptionDialog);
    } catch (...) {
        LogCaughtPluginFailure(m_description->GetDescriptorPath(), L"OptionDialog");
    }
}
