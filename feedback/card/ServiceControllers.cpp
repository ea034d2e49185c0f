#include "api/rows/cards/WorkTimeHtml.h"
#include "core/text/Escaping.h"
#include "core/text/StringResource.h"
#include "data/tables/organisations/WorkTimeWeek.h"
#include "feedback/card/BranchController.h"
#include "feedback/card/CardMarkup.h"
#include "feedback/editors/ItemEditors.h"
#include "strings/FeedbackCardText.h"

#include <sstream>

namespace Feedback {
namespace {

constexpr const wchar_t* kClock = LR"(<img src="vesk::time" />&nbsp;)";

/// Of the item's own element.
std::wstring MakeItemBlock(const std::wstring& id, const CardAttributes& content, const std::wstring& html) {
    return MakeDiv({.id = id}, MakeDiv(content, html) + MakeDiv({.classes = L"after_bordered"}));
}

std::wstring MakeRemarkRows(const std::wstring& remark) {
    if (remark.empty())
        return {};
    return LR"(<tr><td height="1" colspan="14" style="background-color:#dfdfdf"></td></tr>)"
           LR"(<tr><td align="left" valign="top"><nobr><img src="vesk::workcomment">&nbsp;</nobr></td>)"
           LR"(<td align="left" colspan="13">)" +
           XmlEscape(remark) + L"</td></tr>";
}

std::wstring MakeWeekTable(const WorkTimeWeek& week, const std::wstring& remark) {
    std::wostringstream table;
    table << LR"(<table border="0" cellspacing="0" cellpadding="0" width="244"><tr>)"
             LR"(<td width="1" align="left" valign="top" rowspan="2" ><img align="middle" src="vesk::time"></td>)";
    BuildHtmlTable(week, table, {}, true);
    table << MakeRemarkRows(remark) << L"</table>";
    return table.str();
}

} // namespace

// Hours

std::wstring Controller<Hours>::MakeHtml() const {
    std::wstring actions(ItemActions(State()));
    // Editing and reporting an error are the same here.
    if (!IsAdded())
        std::erase(actions, L'f');
    return MakeItemBlock(GetElementId(),
                         {Id(L"_content"), std::wstring(ChangeStateName(State())) + L" bordered with_img", actions},
                         MakeContent());
}

std::wstring Controller<Hours>::MakeContent() const {
    const auto& [comment, schedule, remark] = Value();
    const std::wstring note = MakeComment(L"time", comment);
    if (State() == ChangeState::Deleted)
        return kClock +
               MakeTag(L"span", {.classes = L"deleted_text"}, LoadStringResource(FeedbackCardText::kHoursHeading)) +
               (schedule.empty() ? L"" : note);
    if (const auto week = schedule.empty() ? nullptr : WorkTimeWeek::Parse(schedule))
        return MakeWeekTable(*week, remark) + note;
    return kClock + XmlEscape(comment);
}

std::optional<Hours> Controller<Hours>::RunEditor(bool) const {
    return EditHours(Value(), KeepTyped());
}

void Controller<Hours>::Remove() {
    m_branch.RemoveHours();
}

// Payment types

std::wstring Controller<PaymentTypes>::MakeHtml() const {
    std::wstring pictures;
    for (const std::wstring& type : Value().types)
        pictures += MakeElementAlways(L"img", {},
                                      MakeAttribute(L"src", L"vesk:payment:" + XmlEscape(type)) +
                                          MakeAttribute(L"class", L"payment_type_img"));
    const std::wstring cells =
        MakeTag(L"td", {.classes = L"payment_type_text"}, LoadStringResource(FeedbackCardText::kPaymentLabel)) +
        MakeTag(L"td", {.classes = L"payment_types"}, pictures);
    return MakeItemBlock(
        GetElementId(),
        {Id(L"_content"), std::wstring(ChangeStateName(State())) + L" bordered", std::wstring(ItemActions(State()))},
        MakeTag(L"table", {.classes = L"payment_table"}, MakeTag(L"tr", {}, cells)) +
            MakeComment(L"payment", Value().comment));
}

void Controller<PaymentTypes>::Update(PaymentTypes value) {
    if (value.types.empty())
        Delete();
    else
        ItemController::Update(std::move(value));
}

std::optional<PaymentTypes> Controller<PaymentTypes>::RunEditor(bool expanded) const {
    return EditPaymentTypes(GetPage().city, Value(), IsAdded(), expanded, KeepTyped());
}

void Controller<PaymentTypes>::Remove() {
    m_branch.RemovePaymentTypes();
}

} // namespace Feedback
