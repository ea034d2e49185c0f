#include "feedback/card/CardMarkup.h"

#include "core/text/Escaping.h"
#include "core/text/StringResource.h"
#include "strings/FeedbackCardText.h"

#include <iterator>

namespace Feedback {
namespace {

/// A picture before a text, with the text's class.
std::wstring MakePictureText(std::wstring_view picture, std::wstring_view textClass, std::wstring_view text) {
    return MakeImage(picture) + L"&nbsp;" + MakeTag(L"span", {.classes = std::wstring(textClass)}, text);
}

std::wstring MakeRemark(std::wstring_view owner, std::wstring_view html) {
    return MakeDiv({.classes = std::wstring(L"comment ").append(owner).append(L"_comment")}, html);
}

} // namespace

std::wstring MakeAttribute(std::wstring_view name, std::wstring_view value) {
    std::wstring attribute;
    if (!value.empty())
        attribute.append(L" ").append(name).append(L"=\"").append(value).append(L"\"");
    return attribute;
}

std::wstring MakeNumberAttribute(std::wstring_view name, std::int32_t number) {
    return MakeAttribute(name, std::to_wstring(number));
}

std::wstring MakeElement(std::wstring_view name, std::wstring_view content, std::wstring_view attributes) {
    return content.empty() && attributes.empty() ? std::wstring() : MakeElementAlways(name, content, attributes);
}

std::wstring MakeElementAlways(std::wstring_view name, std::wstring_view content, std::wstring_view attributes) {
    std::wstring element(L"<");
    element.append(name).append(attributes);
    if (content.empty())
        return element.append(L" />");
    return element.append(L">").append(content).append(L"</").append(name).append(L">");
}

std::wstring WriteChangeStatus(std::wstring_view name, ChangeState state, std::wstring_view content,
                               std::wstring_view attributes) {
    const std::wstring_view letter = state == ChangeState::NotChanged ? L""
                                     : state == ChangeState::Added    ? L"a"
                                     : state == ChangeState::Updated  ? L"u"
                                                                      : L"d";
    return MakeElement(name, content, std::wstring(attributes) + MakeAttribute(L"status", letter));
}

std::wstring MakeTag(std::wstring_view name, const CardAttributes& attributes, std::wstring_view content) {
    return MakeElementAlways(name, content,
                             MakeAttribute(L"id", attributes.id) + MakeAttribute(L"class", attributes.classes) +
                                 MakeAttribute(L"actions", attributes.actions) +
                                 MakeAttribute(L"style", CssDeclaration(L"display", attributes.display)));
}

std::wstring MakeDiv(const CardAttributes& attributes, std::wstring_view content) {
    return MakeTag(L"div", attributes, content);
}

std::wstring MakeImage(std::wstring_view name) {
    return MakeElementAlways(L"img", {}, MakeAttribute(L"src", name));
}

std::wstring MakeComment(std::wstring_view owner, std::wstring_view comment) {
    return comment.empty() ? std::wstring() : MakeRemark(owner, XmlEscape(comment));
}

std::wstring MakeNews(std::wstring_view owner, std::wstring_view value) {
    return MakeRemark(owner, LoadStringResource(FeedbackCardText::kNowInDirectory) + L" " + std::wstring(value));
}

std::wstring MakeAddText(std::wstring_view text) {
    return MakePictureText(L"vesk:add", L"add_text", text);
}

std::wstring MakeAddMenuLink(std::wstring id, std::wstring display) {
    return MakeTag(
        L"nobr", {std::move(id), L"add", L"c", std::move(display)},
        MakePictureText(L"vesk:add_popupmenu", L"add_text_dashed", LoadStringResource(FeedbackCardText::kAdd)));
}

std::wstring DisplayIf(bool isShown, const wchar_t* display) {
    return isShown ? display : L"none";
}

std::wstring CssDeclaration(std::wstring_view property, std::wstring_view value) {
    std::wstring declaration;
    if (!value.empty())
        declaration.append(property).append(L": ").append(value).append(L";");
    return declaration;
}

std::wstring CssRule(std::wstring_view selector, std::wstring_view body) {
    std::wstring rule;
    if (!body.empty())
        rule.append(selector).append(L"{").append(body).append(L"}");
    return rule;
}

std::wstring CssClassRule(std::wstring_view className, std::wstring_view body) {
    return CssRule(L"." + std::wstring(className), body);
}

std::wstring_view ChangeStateName(ChangeState state) {
    constexpr std::wstring_view kNames[] = {L"added", L"not_changed", L"updated", L"deleted"};
    const auto index = static_cast<std::size_t>(state);
    return index < std::size(kNames) ? kNames[index] : std::wstring_view();
}

std::wstring StripLeadingSpace(std::wstring text) {
    if (text.starts_with(L' '))
        text.erase(0, 1);
    return text;
}

} // namespace Feedback
