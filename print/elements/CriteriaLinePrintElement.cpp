#include "print/elements/PrintElementHtml.h"
#include "print/elements/PrintElements.h"
#include "strings/FrameText.h"

#include "api/util/CriteriaText.h"
#include "core/text/StringResource.h"
#include "core/text/Utf8.h"
#include "directory/DirectoryCollection.h"
#include "ui/html/print/HTMLitePrinter.h"

namespace {

/// Empty before the first search.
std::wstring DescribeSearchHtml(const DirectoryCollection& directories) {
    const std::wstring description = directories.GetSearchDescription();
    std::wstring html;
    if (description != LoadStringResource(FrameText::kNoCriteria))
        FormatCriteriaXml(WideToUtf8(description), &html, nullptr, nullptr);
    return html;
}

/// What was searched for when the element was made, above a rule.
class CriteriaLinePrintElement final : public print_impl::PrintElementHtml {
public:
    explicit CriteriaLinePrintElement(const std::wstring& searchHtml) {
        if (searchHtml.empty())
            return;
        m_document = std::make_shared<HTMLitePrinter>();
        m_document->LoadHtml(print_impl::MakePageHtml(searchHtml + std::wstring(print_impl::kRuleHtml)));
    }

private:
    std::shared_ptr<HTMLitePrinter> GetDocument() override { return m_document; }

    std::shared_ptr<HTMLitePrinter> m_document;
};

} // namespace

PrintElementPtr CreateCriteriaLinePrintElement(const DirectoryCollection& directories,
                                               const Private::IPrintElementContainerInt& directory) {
    return std::make_shared<CriteriaLinePrintElement>(
        directory.GetElementCount() == 0 ? std::wstring() : DescribeSearchHtml(directories));
}
