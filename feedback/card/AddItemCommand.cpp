#include "feedback/card/AddItemCommand.h"

#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"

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
    {L"Feedback.CtrlCmd.Add.Phone", L"0100CtrlCmd:0200", 658, 352},
    {L"Feedback.CtrlCmd.Add.WebSite", L"0100CtrlCmd:0400", 659, 345},
    {L"Feedback.CtrlCmd.Add.Email", L"0100CtrlCmd:0300", 661, 350},
    {L"Feedback.CtrlCmd.Add.Icq", L"0100CtrlCmd:0500", 844, 1039},
    {L"Feedback.CtrlCmd.Add.Jabber", L"0100CtrlCmd:0600", 845, 1040},
    {L"Feedback.CtrlCmd.Add.Skype", L"0100CtrlCmd:0700", 846, 1041},
    {L"Feedback.CtrlCmd.Add.Rubric", L"0100CtrlCmd:0100", 663, 321},
    {L"Feedback.CtrlCmd.Add.WorkTime", L"0100CtrlCmd:0800", 664, 736},
    {L"Feedback.CtrlCmd.Add.PayType", L"0100CtrlCmd:0900", 665, 1090},
    {L"Feedback.CtrlCmd.Add.Type", L"0100CtrlCmd:1000", 666, 910},
};

} // namespace

ComPtr<VeskCore::ICommandAction> MakeAddItemCommand(std::function<void()> callback, AddItemKind kind) {
    const auto& [tag, placementCode, caption, icon] = kAddItemTable[static_cast<std::size_t>(kind)];
    return VeskUtil::MakeProxyVisibleCommand(std::move(callback), placementCode, tag, caption, {},
                                             GetDefaultRasterLoader().CreateRasterBag({icon}).As<IUnknown>());
}

} // namespace Feedback
