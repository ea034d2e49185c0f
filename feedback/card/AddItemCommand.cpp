#include "feedback/card/AddItemCommand.h"

#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "strings/FeedbackCardText.h"

namespace Feedback {
namespace {

struct AddItem {
    const wchar_t* tag;
    const wchar_t* placementCode;
    UINT caption;
    int icon;
};

/// In the order of AddItemKind.
constexpr AddItem kAddItemTable[] = {
    {L"Feedback.CtrlCmd.Add.Phone", L"0100CtrlCmd:0200", FeedbackCardText::kPhone, 352},
    {L"Feedback.CtrlCmd.Add.WebSite", L"0100CtrlCmd:0400", FeedbackCardText::kSite, 345},
    {L"Feedback.CtrlCmd.Add.Email", L"0100CtrlCmd:0300", FeedbackCardText::kEmail, 350},
    {L"Feedback.CtrlCmd.Add.Icq", L"0100CtrlCmd:0500", FeedbackCardText::kIcq, 1039},
    {L"Feedback.CtrlCmd.Add.Jabber", L"0100CtrlCmd:0600", FeedbackCardText::kJabber, 1040},
    {L"Feedback.CtrlCmd.Add.Skype", L"0100CtrlCmd:0700", FeedbackCardText::kSkype, 1041},
    {L"Feedback.CtrlCmd.Add.Rubric", L"0100CtrlCmd:0100", FeedbackCardText::kRubric, 321},
    {L"Feedback.CtrlCmd.Add.WorkTime", L"0100CtrlCmd:0800", FeedbackCardText::kHours, 736},
    {L"Feedback.CtrlCmd.Add.PayType", L"0100CtrlCmd:0900", FeedbackCardText::kPayment, 1090},
    {L"Feedback.CtrlCmd.Add.Type", L"0100CtrlCmd:1000", FeedbackCardText::kAddContactGroup, 910},
};

} // namespace

ComPtr<VeskCore::ICommandAction> MakeAddItemCommand(std::function<void()> callback, AddItemKind kind) {
    const auto& [tag, placementCode, caption, icon] = kAddItemTable[static_cast<std::size_t>(kind)];
    return VeskUtil::MakeProxyVisibleCommand(std::move(callback), placementCode, tag, caption, {},
                                             GetDefaultRasterLoader().CreateRasterBag({icon}).As<IUnknown>());
}

} // namespace Feedback
