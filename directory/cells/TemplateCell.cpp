#include "directory/cells/TemplateCell.h"

#include "api/util/ApiCall.h"
#include "api/util/rasters/RasterSets.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/Exceptions.h"
#include "core/text/Escaping.h"
#include "core/text/Utf8.h"
#include "directory/cells/DirectoryCellCtlStatic.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/pages/Generator.h"

using namespace VeskCore;

namespace {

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
    explicit NoticeCell(std::function<void()> action) : m_action(std::move(action)) {}

    HRESULT OnLink(BSTR link) override { return OnClick(link); }
    HRESULT OnClick(BSTR) override { return GetViewCell() ? ApiCall(m_action) : S_FALSE; }

private:
    std::function<void()> m_action;
};

/// 0 for a template that lies directly in "Directory/".
std::size_t FileNameStart(const std::wstring& templateName) {
    return templateName.rfind(L'/') + 1;
}

std::shared_ptr<HtmlUi::ZipArchivePathAdapter> OpenFolderOf(BaseViewThreadContext& context,
                                                            const std::wstring& templateName) {
    const std::wstring folder = L"Directory/" + templateName.substr(0, FileNameStart(templateName));
    return HtmlUi::GetResourceArchive().GetAdapter(folder, &context);
}

} // namespace

std::wstring RenderCellTemplate(BaseViewThreadContext& context, const std::wstring& templateName,
                                const TemplateValues& values) {
    const std::string text =
        OpenFolderOf(context, templateName)->ReadText(templateName.substr(FileNameStart(templateName)));
    if (text.empty())
        throw Tesvil::exception("no template " + WideToUtf8(templateName));

    ValuesHost host(values);
    return HtmlGen::Generator(&host).Generate(text);
}

ComPtr<IDirectoryViewCellController> CreateTemplateCell(BaseViewThreadContext& context,
                                                        const std::wstring& templateName, const TemplateValues& values,
                                                        LinkHandler onLink) {
    const auto cell = MakeObject<LinkCell>(std::move(onLink));
    cell->SetContent(RenderCellTemplate(context, templateName, values));
    cell->SetImages(VeskUtil::CreateRasterSetRO(OpenFolderOf(context, templateName)->Images()));
    return cell;
}

ComPtr<IDirectoryViewCellController> CreateNoticeCell(BaseViewThreadContext& context, const std::wstring& templateName,
                                                      const TemplateValues& values, std::function<void()> action,
                                                      ComPtr<IRasterSet> images) {
    const auto cell = MakeObject<NoticeCell>(std::move(action));
    cell->SetContent(RenderCellTemplate(context, templateName, values));
    cell->SetImages(std::move(images));
    return cell;
}

ComPtr<IDirectoryViewCellController> CreateNoResultsCell(BaseViewThreadContext& context,
                                                         const std::wstring& description,
                                                         const std::wstring& templateName, LinkHandler onLink) {
    return CreateTemplateCell(context, templateName, {{"Description", HtmlEscape(description)}}, std::move(onLink));
}
