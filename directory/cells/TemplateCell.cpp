#include "directory/cells/TemplateCell.h"

#include "api/util/ApiCall.h"
#include "api/util/rasters/RasterSets.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/text/Escaping.h"
#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "core/text/Utf8.h"
#include "directory/cells/DirectoryCellCtlStatic.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/pages/Generator.h"
#include "ui/html/pages/HostList.h"

using namespace VeskCore;

namespace {

/// A pasted page of text must not push the advice out of sight.
constexpr std::size_t kLongestDescription = 300;

class ValuesHost final : public HtmlGen::Generator::ICallback {
public:
    explicit ValuesHost(const TemplateValues& values) : m_values(values) {}

    std::string Value(const std::string& name) override {
        const auto found = m_values.find(name);
        return found == m_values.end() ? std::string() : WideToUtf8(found->second);
    }

    std::vector<std::string> Children(const std::string&) override { return {}; }

private:
    const TemplateValues& m_values;
};

class LinkCell final : public DirectoryCellCtlStatic {
public:
    explicit LinkCell(LinkHandler onLink) : m_onLink(std::move(onLink)) {}

    HRESULT OnLink(BSTR link) override {
        if (!m_onLink || !GetViewCell())
            return S_FALSE;
        return ApiCall([&] { m_onLink(std::wstring(RequireText(link))); });
    }

private:
    LinkHandler m_onLink;
};

class NoticeCell final : public DirectoryCellCtlStatic {
public:
    NoticeCell(std::function<std::wstring()> render, std::function<void()> action)
        : m_render(std::move(render)), m_action(std::move(action)) {}

    HRESULT OnLink(BSTR link) override { return OnClick(link); }
    HRESULT OnClick(BSTR) override { return GetViewCell() ? ApiCall(m_action) : S_FALSE; }

private:
    void BuildContent() override {
        if (GetViewCell())
            SetContent(m_render());
    }

    std::function<std::wstring()> m_render;
    std::function<void()> m_action;
};

} // namespace

CellTemplate::CellTemplate(City& city, const std::wstring& name) {
    const std::wstring path = L"Directory/" + name;
    const std::size_t fileName = path.rfind(L'/') + 1;
    const auto folder = HtmlUi::GetResourceArchive().GetAdapter(path.substr(0, fileName), &city);

    m_text = folder->ReadText(path.substr(fileName));
    if (m_text.empty())
        throw Tesvil::exception("no template " + WideToUtf8(path));
    m_images = VeskUtil::CreateRasterSetRO(folder->Images());
}

std::wstring CellTemplate::Render(const TemplateValues& values) const {
    ValuesHost host(values);
    return HtmlGen::Generator(&host).Generate(m_text);
}

std::wstring CellTemplate::RenderHosts(const HtmlGen::HostList& hosts) const {
    return hosts.Render(m_text);
}

ComPtr<IDirectoryViewCellController> CreateNoticeCell(City& city, const std::wstring& templateName,
                                                      const TemplateValues& values, std::function<void()> action,
                                                      ComPtr<IRasterSet> images) {
    const auto render = [&city, templateName, values] { return CellTemplate(city, templateName).Render(values); };
    const auto cell = MakeObject<NoticeCell>(render, std::move(action));
    cell->SetImages(std::move(images));
    return cell;
}

ComPtr<IDirectoryViewCellController> CreateIntroductionCell(UINT text) {
    return CreateStaticCell(L"<div style=\"vertical-align:text-top; margin-left:5px; margin-right:5px; margin-top:5px; "
                            L"margin-bottom:5px\">" +
                            LoadStringResource(text) + L"</div>");
}

ComPtr<IDirectoryViewCellController> CreateNoResultsCell(City& city, const std::wstring& description,
                                                         const std::wstring& templateName, LinkHandler onLink) {
    const CellTemplate page(city, templateName);
    const auto cell = MakeObject<LinkCell>(std::move(onLink));
    cell->SetContent(
        page.Render({{"Description", HtmlEscape(TruncateWithEllipsis(description, kLongestDescription))}}));
    cell->SetImages(page.GetImages());
    return cell;
}
