#include "ui/search/routes/RouteCustomizeSearchDlg.h"

#include "core/dialogs/DialogItems.h"
#include "core/text/StringResource.h"
#include "map/ui/RouteStopList.h"
#include "platform/windows/DateTimePicker.h"
#include "platform/windows/Input.h"
#include "strings/RouteSearchText.h"

namespace {

constexpr int kRoadStateLabel = 1116;
constexpr int kNow = 1126;
constexpr int kAtMoment = 1125;
constexpr int kDate = 1100;
constexpr int kTime = 1101;
constexpr int kQuickest = 1084;
constexpr int kShortest = 1070;
constexpr int kRoadStateLine = 1119;
constexpr int kPriorityLine = 1127;
constexpr int kButtonsLine = 1128;

constexpr DATE kPresentMoment = 0;

DialogItem BeginningGroup(DialogItem item) {
    item.style |= WS_GROUP;
    return item;
}

} // namespace

DialogTemplate RouteCustomizeSearchDlg::GetTemplate() const {
    using namespace DialogItems;
    const auto text = [](UINT id) { return LoadStringResource(id); };
    const auto line = [](int id, int left, int top) {
        return Label(id, {}, {left, top, 208 - left, 1}, SS_ETCHEDHORZ);
    };
    const auto picker = [](int id, Place place, DWORD format) {
        return Make(DATETIMEPICK_CLASS, id, {}, place, WS_TABSTOP | DTS_RIGHTALIGN | format);
    };

    return {.caption = text(RouteSearchText::kOptionsTitle),
            .width = 215,
            .height = 125,
            .items = {Label(kRoadStateLabel, text(RouteSearchText::kRoadState), {7, 7, 142, 9}),
                      line(kRoadStateLine, 149, 11),
                      BeginningGroup(Radio(kNow, text(RouteSearchText::kNow), {13, 19, 195, 12})),
                      Radio(kAtMoment, text(RouteSearchText::kAtMoment), {13, 33, 26, 13}),
                      picker(kDate, {41, 33, 62, 13}, DTS_SHORTDATEFORMAT),
                      picker(kTime, {107, 33, 42, 13}, DTS_TIMEFORMAT),
                      Label(kNoId, text(RouteSearchText::kPriority), {7, 54, 54, 9}), line(kPriorityLine, 61, 58),
                      BeginningGroup(Radio(kQuickest, text(RouteSearchText::kQuickest), {13, 66, 195, 12})),
                      Radio(kShortest, text(RouteSearchText::kShortest), {13, 79, 195, 12}), line(kButtonsLine, 7, 97),
                      BeginningGroup(Button(IDOK, text(RouteSearchText::kOk), {104, 104, 50, 14})),
                      Button(IDCANCEL, text(RouteSearchText::kCancel), {158, 104, 50, 14})}};
}

bool RouteCustomizeSearchDlg::OnInitDialog() {
    MakeSizeEven(kDate);
    MakeSizeEven(kTime);
    ShowCriterion();
    ShowMoment();

    SetFocus(Item(kNow));
    return false;
}

void RouteCustomizeSearchDlg::MakeSizeEven(int id) {
    const RECT rect = ItemRect(id);
    const auto even = [](int length) { return length + length % 2; };
    MoveWindow(Item(id), rect.left, rect.top, even(Width(rect)), even(Height(rect)), FALSE);
}

void RouteCustomizeSearchDlg::ShowCriterion() {
    SetChecked(m_list.GetRouteCriterion() == RouteStopList::kFastestRoute ? kQuickest : kShortest, true);
    EnableItems({kQuickest, kShortest}, !m_list.IsPublicTransport());
}

void RouteCustomizeSearchDlg::ShowMoment() {
    SendMessageW(Item(kTime), DTM_SETFORMAT, 0, reinterpret_cast<LPARAM>(L"HH:mm"));

    const DATE stored = m_list.GetRoadStateTime();
    SetChecked(stored == kPresentMoment ? kNow : kAtMoment, true);
    if (SYSTEMTIME moment{}; stored != kPresentMoment && VariantTimeToSystemTime(stored, &moment))
        for (const int picker : {kDate, kTime})
            SendMessageW(Item(picker), DTM_SETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&moment));
    EnablePickers();
}

void RouteCustomizeSearchDlg::EnablePickers() {
    EnableItems({kDate, kTime}, IsChecked(kAtMoment));
}

void RouteCustomizeSearchDlg::OnClicked(int id) {
    if (id == kNow || id == kAtMoment)
        EnablePickers();
}

DATE RouteCustomizeSearchDlg::GetPickedMoment() const {
    SYSTEMTIME day{};
    SYSTEMTIME time{};
    SendMessageW(Item(kDate), DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&day));
    SendMessageW(Item(kTime), DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&time));

    const SYSTEMTIME moment{day.wYear, day.wMonth, day.wDayOfWeek, day.wDay, time.wHour, time.wMinute, 0, 0};
    DATE date = kPresentMoment;
    SystemTimeToVariantTime(&moment, &date);
    return date;
}

void RouteCustomizeSearchDlg::OnOK() {
    m_list.SetRoadStateTime(IsChecked(kAtMoment) ? GetPickedMoment() : kPresentMoment);
    m_list.SetRouteCriterion(IsChecked(kQuickest) ? RouteStopList::kFastestRoute : RouteStopList::kShortestRoute);
    ModalDialog::OnOK();
}
