#include "print/elements/PrintElementHtml.h"
#include "print/elements/PrintElements.h"

#include "core/text/FilledText.h"
#include "map/engine/device/JQRaster.h"
#include "print/VeskPrintPreview.h"
#include "print/preview/VeskPrintPreviewComments.h"
#include "ui/html/ImageMap.h"
#include "ui/html/print/HTMLitePrinter.h"

namespace {

constexpr int kPicture = 583;
constexpr const wchar_t* kPictureName = L"comment_image";

/// What the user has written in the preview, beside a picture and above a rule.
class CommentPrintElement final : public print_impl::PrintElementHtml {
public:
    explicit CommentPrintElement(VeskPrintPreview& preview) : m_preview(preview) {
        const auto picture = std::make_shared<jqMap::JQRaster>(kPicture, nullptr);
        m_images->Add(kPictureName, picture);
        m_pictureSize = print_impl::GetSizeOnPaper(*picture);
    }

private:
    /// A new one each time, so that a job goes on with the comment that it has begun.
    std::shared_ptr<HTMLitePrinter> GetDocument() override {
        const VeskPrintPreviewComments& comments = m_preview.GetComments();
        if (!comments.IsCommentSet())
            return nullptr;

        auto document = std::make_shared<HTMLitePrinter>();
        document->SetImages(m_images);
        document->LoadHtml(print_impl::MakePageHtml(MakeContent(comments.GetCommentText())));
        return document;
    }

    std::wstring MakeContent(const std::wstring& text) const {
        constexpr int kGap = 3;
        return FillText(L"<img src=\"comment_image\" align=\"left\" style=\"width:{width}mm; height:{height}mm; "
                        L"margin-bottom:3mm;\"><div style=\"margin-left:{indent}mm; white-space:pre-wrap\">",
                        {{L"{width}", std::to_wstring(m_pictureSize.cx)},
                         {L"{height}", std::to_wstring(m_pictureSize.cy)},
                         {L"{indent}", std::to_wstring(m_pictureSize.cx + kGap)}}) +
               text + L"</div><div style=\"clear:both\"></div>" + std::wstring(print_impl::kRuleHtml);
    }

    VeskPrintPreview& m_preview;
    std::shared_ptr<ImageMap> m_images = std::make_shared<ImageMap>();
    SIZE m_pictureSize{}; ///< On paper, in mm.
};

} // namespace

PrintElementPtr CreateCommentPrintElement(VeskPrintPreview& preview) {
    return std::make_shared<CommentPrintElement>(preview);
}
