#include "api/host/plugins/dialog/PluginInfoPresentationInDlg.h"

#include "api/host/PluginManagerImpl.h"
#include "api/host/plugins/PluginLog.h"
#include "api/host/plugins/PluginShell.h"
#include "app/view/HTMLParamContext.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "map/engine/device/JQRaster.h"
#include "platform/windows/Desktop.h"
#include "strings/PluginText.h"
#include "ui/help/CHelpSvc.h"
#include "ui/html/MessageBoxFont.h"

namespace {

constexpr int kHelpPicture = 409;

const std::wstring kHelpLink = L"open_help";
const std::wstring kOptionsButton = L"plugin_options";
const std::wstring kEnableButton = L"plugin_enable";
const std::wstring kDisableButton = L"plugin_disable";

std::wstring ActionCell(const std::wstring& content) {
    return L"<td width=20 align=right valign=top>" + content + L"</td>";
}

std::wstring ButtonCell(const std::wstring& id, UINT caption) {
    return ActionCell(L"<button id=" + id + L'>' + LoadStringResource(caption) + L"</button>");
}

std::wstring NoteBlock(const std::wstring& content) {
    return L"<div style='margin-left: 10px; margin-bottom: 5px'>" + content + L"</div>";
}

} // namespace

PluginInfoPresentationInDlg::PluginInfoPresentationInDlg(std::shared_ptr<PluginShell> shell,
                                                         std::shared_ptr<CHelpSvc> help, Owner& owner)
    : m_shell(std::move(shell)), m_help(std::move(help)), m_owner(owner) {}

int PluginInfoPresentationInDlg::Measure(bool selected, int width) {
    const PluginDescription& plugin = m_shell->GetDescription();
    const auto images = std::make_shared<ImageMap>();
    images->Add(L"help_icon", std::make_shared<jqMap::JQRaster>(kHelpPicture, nullptr));
    if (plugin.GetIcon())
        images->Add(L"plugin_icon", plugin.GetIcon());

    const std::wstring page = BuildHtml(selected, PluginManagerImpl::IsPluginEnabled(plugin.GetDescriptorPath()));
    m_element = std::make_unique<ElementHTMLite>();
    m_element->SetImages(images);
    m_element->SetContent(SystemLookStyle() + page);
    m_element->SetEventHandler(this);
    return m_element->MeasureHeight(width);
}

std::wstring PluginInfoPresentationInDlg::BuildHtml(bool selected, bool enabled) const {
    const auto frame = MakeObject<HTMLParamContext>();
    std::wstring page = frame->Header() + L"<table border=0 width=100%>" + IconCell() + TitleCell();
    if (selected)
        page += ActionCells(enabled);
    page += L"</table>" + Notes(enabled);
    if (selected)
        page += NoteBlock(m_shell->GetDescription().GetDescription());
    return page + frame->Footer();
}

std::wstring PluginInfoPresentationInDlg::IconCell() const {
    const std::wstring width = IntToWString(GetSystemMetrics(SM_CXICON)) + L"px";
    const std::wstring height = IntToWString(GetSystemMetrics(SM_CYICON)) + L"px";
    std::wstring cell = L"<td valign=top width=" + width + L'>';
    if (m_shell->GetDescription().GetIcon())
        cell += L"<img src='plugin_icon' width=" + width + L" height=" + height + L"></img>";
    return cell + L"</td>";
}

std::wstring PluginInfoPresentationInDlg::TitleCell() const {
    const PluginDescription& plugin = m_shell->GetDescription();
    std::wstring cell = L"<td valign=top><b>" + plugin.GetName() + L"</b>";
    if (!m_shell->IsInitialized())
        cell += L"<font color='#9B9B9B'><i>&nbsp; (" + m_shell->StatusText() + L")</i></font>";
    if (!plugin.GetCopyright().empty())
        cell += L"<br>©" + plugin.GetCopyright();
    return cell;
}

std::wstring PluginInfoPresentationInDlg::ActionCells(bool enabled) const {
    std::wstring cells;
    if (!m_shell->GetDescription().GetHelpFile().empty())
        cells += ActionCell(L"<a href=" + kHelpLink + L"><img src='help_icon'></img></a>");
    if (HasProblem())
        return cells;

    if (m_shell->HasOptions())
        cells += ButtonCell(kOptionsButton, PluginText::kOptions);
    return cells + (enabled ? ButtonCell(kDisableButton, PluginText::kDisable)
                            : ButtonCell(kEnableButton, PluginText::kEnable));
}

std::wstring PluginInfoPresentationInDlg::Notes(bool enabled) const {
    if (!m_shell->GetDescription().IsApiSupported())
        return NoteBlock(L"<i>" + LoadStringResource(PluginText::kNeedsNewerProgram) + L"</i>");
    if (HasProblem() || m_shell->IsInitialized() == enabled)
        return {};
    return NoteBlock(L"<i><b>" + LoadStringResource(enabled ? PluginText::kWillBeLoaded : PluginText::kWillBeDisabled) +
                     L"</b></i>");
}

bool PluginInfoPresentationInDlg::HasProblem() const {
    return m_shell->HasFailed() || !m_shell->GetDescription().IsApiSupported();
}

void PluginInfoPresentationInDlg::ShowOptions() const {
    m_shell->ShowOptions();
}

void PluginInfoPresentationInDlg::OnLink(const std::wstring& href) {
    const std::wstring& helpFile = m_shell->GetDescription().GetHelpFile();
    if (href == kHelpLink && !helpFile.empty())
        m_help->ShowHelp(nullptr, WideToAnsi(helpFile));
}

void PluginInfoPresentationInDlg::OnButton(const std::wstring& id) {
    if (id == kOptionsButton)
        ShowOptions();
    else if (id == kEnableButton || id == kDisableButton)
        SetEnabled(id == kEnableButton);
}

void PluginInfoPresentationInDlg::SetEnabled(bool enabled) {
    const std::wstring& path = m_shell->GetDescription().GetDescriptorPath();
    try {
        PluginManagerImpl::SetPluginEnabled(path, enabled);
    } catch (const std::exception&) {
        LogCaughtPluginFailure(path, L"storing the user's choice");
    }
    m_owner.OnRowChanged();
}
