#include "api/host/PluginManagerImpl.h"

#include "api/host/RootObject.h"
#include "api/host/plugins/DescriptorFiles.h"
#include "api/host/plugins/PluginLoading.h"
#include "api/host/plugins/PluginLog.h"
#include "api/host/plugins/PluginManagerCOMObject.h"
#include "api/host/plugins/PluginShell.h"
#include "api/host/plugins/ProhibitedPlugins.h"
#include "api/idl/BaseView.h"
#include "api/idl/Criteria.h"
#include "api/util/rasters/Rasters.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/StartUpProgress.h"
#include "core/system/Module.h"
#include "core/system/PostponedExec.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "directory/DirectoryCollection.h"
#include "platform/MulDiv.h"
#include "platform/objects/ClassObjects.h"
#include "platform/sync/Clock.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/ThreadLoop.h"
#include "stat/counting/UiElementsCounter.h"
#include "strings/EngineText.h"
#include "strings/PluginText.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"

namespace {

std::wstring StatisticsIdOf(const PluginDescription& plugin) {
    return L"Загрузка плагина: tag{" + plugin.GetTag() + L"} && name{" + plugin.GetName() + L"} && description{" +
           plugin.GetDescription() + L"} && copyright{" + plugin.GetCopyright() + L'}';
}

} // namespace

std::shared_ptr<PluginShell> FindPluginShellByTag(const PluginShells& shells, std::wstring_view tag) {
    const auto found =
        std::ranges::find_if(shells, [&](const auto& shell) { return shell->GetDescription().GetTag() == tag; });
    return found == shells.end() ? nullptr : *found;
}

PluginManagerImpl::PluginManagerImpl(BaseViewThreadContext& context) : m_context(context) {}

PluginManagerImpl::~PluginManagerImpl() {
    ReleasePlugins();
}

std::wstring PluginManagerImpl::GetPluginsFolder() {
    return ModuleFilePath().empty() ? L"" : ProgramFolder() + L"/Plugins";
}

void PluginManagerImpl::LoadPlugins(const std::wstring& folder) {
    ReleasePlugins();
    const auto descriptions = ReadPluginDescriptions(folder);

    ProhibitedPlugins prohibited;
    auto loading = std::make_unique<PluginLoading>();
    PluginShells pending;
    for (const auto& description : descriptions) {
        const auto shell = CreateShell(description, prohibited, *loading);
        (shell->GetPlugin() ? pending : m_notLoaded).push_back(shell);
    }

    for (std::size_t waiting = 0; pending.size() != waiting;) {
        waiting = pending.size();
        for (const auto& shell : std::exchange(pending, {}))
            if (!Settle(shell, descriptions.size(), *loading))
                pending.push_back(shell);
    }

    for (const auto& shell : pending) {
        shell->MarkNotLoaded();
        m_notLoaded.push_back(shell);
    }

    loading->Leave();
    m_loading = std::move(loading);
}

std::vector<std::shared_ptr<PluginDescription>>
PluginManagerImpl::ReadPluginDescriptions(const std::wstring& folder) const {
    if (StartUpProgress* progress = m_context.GetStartUpProgress())
        progress->ReportStep(PluginText::kSearching, 0);

    const std::vector<std::wstring> paths = FindPluginDescriptorFiles(folder);
    std::vector<std::shared_ptr<PluginDescription>> descriptions;
    for (const std::wstring& path : paths) {
        try {
            descriptions.push_back(std::make_shared<PluginDescription>(path));
        } catch (...) {
            LogCaughtPluginFailure(path, L"reading the descriptor");
        }
    }

    if (!paths.empty())
        CoFreeUnusedLibraries();
    return descriptions;
}

std::shared_ptr<PluginShell> PluginManagerImpl::CreateShell(const std::shared_ptr<PluginDescription>& description,
                                                            ProhibitedPlugins& prohibited, PluginLoading& loading) {
    if (prohibited.Contains(description->GetDescriptorPath()))
        return std::make_shared<PluginShell>(description);
    if (loading.WasFatal(*description)) {
        m_leftOut.push_back(std::make_shared<PluginShell>(description));
        m_leftOut.back()->MarkLeftOut();
        return m_leftOut.back();
    }

    loading.Enter(*description);
    const auto shell = PluginShell::Load(description, loading.CounterFor(*description));
    m_context.GetUiElementsCounter().Count(StatisticsIdOf(*description));
    return shell;
}

bool PluginManagerImpl::Settle(const std::shared_ptr<PluginShell>& shell, std::size_t total, PluginLoading& loading) {
    const PluginDescription& description = shell->GetDescription();
    for (const PluginRequirement& required : description.GetRequiredPlugins()) {
        const auto setAside = FindPluginShellByTag(m_notLoaded, required.tag);
        if (setAside && required.mandatory) {
            shell->MarkBlocked(setAside->GetDescription().GetName());
            m_notLoaded.push_back(shell);
            return true;
        }
        if (!setAside && !FindPluginShellByTag(m_loaded, required.tag))
            return false;
    }

    const auto done = static_cast<int>(m_loaded.size() + m_notLoaded.size());
    if (StartUpProgress* progress = m_context.GetStartUpProgress())
        progress->ReportStepText(description.GetName(), MulDiv(done, 100, static_cast<int>(total)));
    loading.Enter(description);
    Start(shell);
    return true;
}

void PluginManagerImpl::Start(const std::shared_ptr<PluginShell>& shell) {
    const PluginDescription& description = shell->GetDescription();
    const ClientIdentityPtr identity = std::make_shared<COMClientPlugin>(description.GetName());
    DirectoryCollection& directories = m_context.GetDirectoryCollection();
    const auto criteria = directories.GetCurrentCriteria();
    if (!shell->Initialize(CreateRootObject(identity).Get(), m_context.GetBaseViewThread(identity).Get())) {
        m_notLoaded.push_back(shell);
        // The cards of a search that it has made would keep what it adds to them.
        if (directories.GetCurrentCriteria() != criteria)
            directories.ShowFirstStep();
        return;
    }

    m_loaded.push_back(shell);
    if (!description.GetHelpFile().empty()) {
        const auto icon =
            description.GetSmallIcon() ? VeskUtil::CreateRasterObject(description.GetSmallIcon()) : nullptr;
        m_context.GetMainRibbonBar().AddPluginHelp(description.GetName(), description.GetHelpFile(), icon.Get());
    }
}

void PluginManagerImpl::OnIdle() {
    m_loading.reset();
    const auto leftOut = std::exchange(m_leftOut, {});
    if (leftOut.empty())
        return;
    // The idle handlers must not wait for the user.
    m_context.GetPostponedExec()->Post([&context = m_context, leftOut] {
        const VeskBaseViewFrame* frame = context.GetFrame();
        if (!frame || frame->IsClosing())
            return;
        const std::wstring caption = LoadStringResource(EngineText::kProgramName);
        if (leftOut.size() > 1) {
            MessageBoxW(frame->Handle(), LoadStringResource(PluginText::kAllLeftOutNotice).c_str(), caption.c_str(),
                        MB_OK | MB_ICONWARNING);
            return;
        }
        const PluginDescription& plugin = leftOut.front()->GetDescription();
        if (MessageBoxW(frame->Handle(), StringResourceWithName(PluginText::kLeftOutNotice, plugin.GetName()).c_str(),
                        caption.c_str(), MB_YESNO | MB_DEFBUTTON2 | MB_ICONWARNING) == IDYES)
            SetPluginEnabled(plugin.GetDescriptorPath(), false);
    });
}

void PluginManagerImpl::ReleasePlugins() {
    constexpr UINT kPatience = 30'000;
    m_loading.reset();
    m_notLoaded.clear();
    // Whoever calls a plug-in goes on afterwards, with what the view closes next.
    const auto isOneCalled = [](const PluginShells& plugins) {
        return std::ranges::any_of(plugins, &PluginShell::IsBeingCalled);
    };
    if (isOneCalled(m_loaded)) {
        const DWORD start = GetTickCount();
        const UINT_PTR alarm = SetTimer(nullptr, 0, kPatience, nullptr);
        const auto goesOn = [&] { return isOneCalled(m_loaded) && GetTickCount() - start < kPatience; };
        Platform::WaitInLoop({.goesOn = goesOn, .standsAlone = true});
        KillTimer(nullptr, alarm);
    }
    // Not left to the shells' end: the dialog may still hold them.
    const PluginShells ending = std::exchange(m_loaded, {});
    for (const auto& shell : ending)
        shell->Terminate();
    if (isOneCalled(ending)) // the answer may have waited for that
        Platform::WaitInLoop({.goesOn = [&] { return isOneCalled(ending); }, .standsAlone = true});
}

PluginShells PluginManagerImpl::GetAllPlugins() const {
    PluginShells all = m_loaded;
    all.insert(all.end(), m_notLoaded.begin(), m_notLoaded.end());
    return all;
}

bool PluginManagerImpl::IsPluginEnabled(const std::wstring& descriptorPath) {
    return !ProhibitedPlugins().Contains(descriptorPath);
}

void PluginManagerImpl::SetPluginEnabled(const std::wstring& descriptorPath, bool enabled) {
    ProhibitedPlugins().Save(descriptorPath, enabled);
}

bool PluginManagerImpl::IsNamedPluginDisabled(std::wstring_view name) const {
    const PluginShells all = GetAllPlugins();
    const auto found =
        std::ranges::find_if(all, [&](const auto& shell) { return shell->GetDescription().GetName() == name; });
    return found != all.end() && !IsPluginEnabled((*found)->GetDescription().GetDescriptorPath());
}

ComPtr<VeskCore::IPluginManager> PluginManagerImpl::GetCOMObject(const ClientIdentityPtr& identity) {
    return m_wrappers.GetWrapper(identity).As<VeskCore::IPluginManager>();
}
