#include "feedback/card/CardStyles.h"

#include "feedback/card/CardMarkup.h"
#include "ui/html/MessageBoxFont.h"

namespace Feedback {
namespace {

constexpr const wchar_t* kChanged = L"background-color: #fdefe3; border-color: #facca7;";

constexpr std::wstring_view kCommonRules = L".hr{height: 1px;background-color: #dfdfdf;margin: 4px 0;}"
                                           L".bordered{margin: 0;padding: 0 0 0 1px;border: 1px solid transparent;"
                                           L"white-space: pre-line;}"
                                           L".after_bordered{margin: 1px 0 0;height: 0;}"
                                           L".after_contact_gorup_offset{height: 10px;}"
                                           L".needed{color: red;text-decoration: none;}"
                                           L".deleted_text{text-decoration: line-through;}"
                                           L".add{color: #83a5bc;cursor: pointer;}"
                                           L".add:hover{color: rgb(0, 104, 209);}"
                                           L".add_text{text-decoration: underline;}"
                                           L".add_text_dashed{text-decoration: none;border-bottom: 1px dashed;}"
                                           L".rubric_text{color: #555555;}"
                                           L".rubric_name{text-decoration: none;}"
                                           L".existed_rubric_name{color: #555555;}"
                                           L".deleted_rubric_name{color: red;}";

constexpr std::wstring_view kCardRules =
    L".org_name{font-weight: bold;color: #07613b;}"
    L".organization_rubrics_head{margin-left: 6px;}"
    L".organization_rubrics{margin-left: 4px;padding-left: 1px;}"
    L".branch_rubrics_head{margin-left: 17px;}"
    L".branch_rubrics{margin-left: 15px;}"
    L".branch_name{color: #51722e;margin-left: 5px;}"
    L".group{margin-left: 15px;}"
    L".group_content{margin-left: 8px;}"
    L".one_group_content{margin-left: 0px;}"
    L".group_name{font-weight: bold;color: #646464;}"
    L".phone{font-weight: bold;}"
    L".link{color: #1f91a2;text-decoration: none;}"
    L".deleted_text > .link{color: red;}"
    L".branch_name_addr{text-decoration: none;}"
    L".payment_type_text{font-weight: bold;color: #676767;vertical-align: top;padding-right: 3px;width: 1px;}"
    L".payment_type_img{margin-right: 3px;}"
    L".payment_types{vertical-align: top;}"
    L".payment_type{margin-left: 15px;}"
    L".hour{margin-left: 15px;}"
    L".with_img{text-decoration: none;}"
    L".comment{color: #6a737d;font-weight: normal;}"
    L".org_comment{margin-left: 5px;}"
    L".branch_comment{margin-left: 16px;}"
    L".group_comment{margin-left: 8px;}"
    L".contact_comment{margin-left: 16px;}"
    L".time_comment{margin-left: 16px;}"
    L".payment_comment{margin-left: 16px;}";

/// Text has the colour of the directory's cards, and words that are wider than the card are broken.
std::wstring BodyDeclarations() {
    const PageFont font = GetMessageBoxFont();
    return L"margin-left: 5px;margin-right: 5px;margin-top: 5px;margin-bottom: 5px;vertical-align: text-top;" +
           CssDeclaration(L"font-family", font.face) +
           CssDeclaration(L"font-size", std::to_wstring(font.pixels) + L"px") +
           L"background-color: transparent;overflow-x: hidden;color: #23292f;word-wrap: break-word;";
}

} // namespace

Styles MakeStylesOfExisting() {
    return {.added = kChanged,
            .deleted = L"color: red; text-decoration: line-through;",
            .updated = kChanged,
            .hover = L"background-color: #fce4d1; border-color: #d28546;"};
}

Styles MakeStylesOfNew() {
    return {.hover = L"background-color: #f2f2f2; border-color: #cecece;"};
}

std::wstring BuildBaseStyleRules(const Styles& styles) {
    return CssRule(L"body", BodyDeclarations()) + L"img{vertical-align: middle;}div{margin: 0;padding: 0;}" +
           CssClassRule(L"added", styles.added) + CssClassRule(L"not_changed", styles.not_changed) +
           CssClassRule(L"updated", styles.updated) + CssClassRule(L"deleted", styles.deleted) +
           CssRule(L".added:hover, .not_changed:hover, .updated:hover, .deleted:hover", styles.hover) +
           std::wstring(kCommonRules);
}

std::wstring BuildCardStyleSheet(const Styles& styles) {
    return BuildBaseStyleRules(styles) + std::wstring(kCardRules);
}

} // namespace Feedback
