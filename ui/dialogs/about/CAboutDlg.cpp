#include "ui/dialogs/about/CAboutDlg.h"

#include "api/host/RootObject.h"
#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/HTMLParamContext.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/links/OpenUrl.h"
#include "core/links/ProductAddresses.h"
#include "core/log/Log.h"
#include "core/system/VersionInfo.h"
#include "core/text/Conversion.h"
#include "core/text/Dates.h"
#include "core/text/Escaping.h"
#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "platform/windows/Input.h"
#include "strings/HelpText.h"
#include "ui/dialogs/PageElement.h"
#include "ui/html/view/ElementHTMLite.h"

#include <sstream>

namespace {

constexpr int kGreatestWidth = 400;
constexpr const wchar_t* kApiLevel = L"API-1.3";
constexpr const wchar_t* kProductName = L"Velm";
constexpr PagePicture kIcon{L"vesk_icon", 223};

/// The spaces of the program's other dialogs.
constexpr const wchar_t* kSpacing = L"<style>body {line-height: 18px} table {border-spacing: 0; margin-bottom: 8px} "
                                    L"td {padding: 0} img {margin: 2px 12px 0 0}</style>";

struct Link {
    const wchar_t* code;
    ProductAddress address;
};

constexpr Link kSite{L"open_velm_site", ProductAddress::Site};
constexpr Link kMail{L"mailto_velm_site", ProductAddress::DevelopersMail};
constexpr Link kUpdateSite{L"open_update_site", ProductAddress::UpdateSite};
constexpr Link kPluginsSite{L"open_plugins_site", ProductAddress::PluginsSite};
constexpr Link kLinks[] = {kSite, kMail, kUpdateSite, kPluginsSite};

std::wstring CaptionedLink(UINT caption, const Link& link) {
    const std::wstring scheme = link.address == ProductAddress::DevelopersMail ? L"" : L"http://";
    return LoadStringResource(caption) + L" <a href=" + link.code + L">" +
           HtmlEscape(scheme + GetProductAddress(link.address)) + L"</a>";
}

std::wstring ProductVersion() try {
    const auto version = VeskCommon::SplitVersion(VeskCommon::CVersionInfo().ProductVersion());
    return IntToWString(version.major) + L'.' + IntToWString(version.minor) + L'.' + IntToWString(version.build);
} catch (const std::exception&) {
    return {};
}

std::wstring VersionLine() {
    const DATE issued = Ask(CreateInternalRoot().Get(), &VeskCore::IVesk::get_IssueDate);
    std::wstring line = LoadStringResource(HelpText::kVersion);
    TextReplacer(line)
        .Replace(L"{vercode}", ProductVersion())
        .Replace(L"{apicode}", kApiLevel)
        .Replace(L"{issuedate}", FormatVariantDate(issued, false));
    return line;
}

std::wstring MakePage(BaseViewThreadContext& context) {
    const auto frame = HTMLParamContext::Get(&context);
    const std::wstring city = Ask(context.GetBaseReference(), &VeskCore::IBaseReference::get_FullName);
    const std::string& notice = context.GetCity().GetDataFile().get_options().adcop;

    std::wostringstream page;
    page << frame->Header();
    page << L"<div style='margin-left: 10px; margin-top: 10px; margin-right: 10px; margin-bottom: 5px'>";
    page << L"<table border=0><tr><td valign=top><img src='" << kIcon.name << L"'></img></td>";
    page << L"<td valign=top>" << CaptionedLink(HelpText::kSite, kSite) << L"<br>";
    page << CaptionedLink(HelpText::kWriteToDevelopers, kMail) << L"<br>";
    page << LoadStringResource(HelpText::kLegalNotice) << L"</td></tr></table>";
    page << VersionLine() << L"<br>";
    page << LoadStringResource(HelpText::kCity) << L' ' << HtmlEscape(city) << L"<br></div>";

    if (!notice.empty())
        page << L"<div style='margin-left: 10px; margin-right: 10px; margin-bottom: 5px;'>" << AnsiToWide(notice)
             << L"</div>";

    page << L"<div style='margin-left: 10px; margin-right: 10px; margin-top: 10px; margin-bottom: 15px; '>";
    page << CaptionedLink(HelpText::kPluginsSite, kPluginsSite) << L"</div>" << frame->Footer();
    return page.str();
}

/// The name comes from the city's file, and must not add recipients or attachments to the letter.
std::wstring AsSubject(std::wstring name) {
    TextReplacer(name).Replace(L"%", L"%25").Replace(L"&", L"%26").Replace(L"?", L"%3F").Replace(L"#", L"%23");
    return name;
}

} // namespace

CAboutDlg::CAboutDlg(BaseViewThreadContext& context) : m_context(context) {
    SetElement(MakePageElement(kSpacing + MakePage(context), {&kIcon, 1}));
}

DialogTemplate CAboutDlg::GetTemplate() const {
    return {.caption = LoadStringResource(HelpText::kAbout), .width = 274, .height = 198};
}

bool CAboutDlg::OnInitDialog() {
    const SIZE size = GetElement()->ContentSize(kGreatestWidth);
    ResizeClient(size);
    SetElementRect({0, 0, size.cx, size.cy});
    SetFocus(Handle());
    return true;
}

void CAboutDlg::OnLink(const std::wstring& code) try { OpenLink(code); } catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"AboutDlg") << error.what();
}

void CAboutDlg::OpenLink(const std::wstring& code) {
    const Link* link = std::ranges::find_if(kLinks, [&](const Link& each) { return code == each.code; });
    if (link == std::end(kLinks))
        throw Tesvil::exception("Некорректный код ссылки в диалоге \"О программе\"");

    const std::wstring address = GetProductAddress(link->address);
    if (link->address != ProductAddress::DevelopersMail) {
        OpenUrl(address);
        return;
    }
    const std::wstring city = Ask(m_context.GetBaseReference(), &VeskCore::IBaseReference::get_Name);
    OpenMailAddress(kProductName + (L" <" + address) + L">?subject=" + AsSubject(city));
}
