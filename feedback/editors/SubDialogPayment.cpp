#include "feedback/editors/SubDialogPayment.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/AddToImageList.h"
#include "core/drawing/LoadImage.h"
#include "core/text/StringResource.h"
#include "platform/drawing/pictures/Transforms.h"
#include "platform/windows/ListView.h"
#include "strings/FeedbackEditorText.h"

namespace Feedback {
namespace {

constexpr int kLabel = 1165;
constexpr int kList = 1167;

constexpr int kPictureSize = 16;

} // namespace

PaymentTypeList MakePaymentTypeList(City& city) {
    PaymentTypeList list;
    auto* types = city.GetQueryCache().payment_type_query();
    for (bool found = types && types->go_to(VeskData::kFirstRow); found; found = types->next()) {
        PaymentTypeInfo type{types->code(), types->name(), LoadImageFromMemory(types->pict())};
        if (!type.code.empty() && !type.name.empty())
            list.push_back(std::move(type));
    }
    return list;
}

SubDialogPayment::SubDialogPayment(PaymentTypes& item, PaymentTypeList types)
    : m_item(item), m_types(std::move(types)),
      m_pictures(ImageList_Create(kPictureSize, kPictureSize, ILC_COLOR32, static_cast<int>(m_types.size()), 1)) {}

SubDialogPayment::~SubDialogPayment() {
    ImageList_Destroy(m_pictures);
}

std::vector<DialogItem> SubDialogPayment::MakeItems() const {
    using namespace DialogItems;
    return {
        Label(kLabel, LoadStringResource(FeedbackEditorText::kPayment), {kLabelLeft, 1, kFieldLeft - kLabelLeft, 10}),
        Make(WC_LISTVIEW, kList, {}, {kFieldLeft, 0, kFieldRight - kFieldLeft, 56}, WS_TABSTOP | WS_BORDER)};
}

void SubDialogPayment::OnInitDialog(HWND editor) {
    m_list = GetDlgItem(editor, kList);
    SendMessageW(m_list, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_CHECKBOXES);
    for (int row = 0; const PaymentTypeInfo& type : m_types) {
        const LVITEMW item{.mask = LVIF_TEXT | LVIF_IMAGE, .iItem = row, .text = type.name, .iImage = AddPicture(type)};
        SendMessageW(m_list, LVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item));
        ListView_SetCheckState(m_list, row++, IsListed(type.code));
    }
    SendMessageW(m_list, LVM_SETIMAGELIST, LVSIL_SMALL, reinterpret_cast<LPARAM>(m_pictures));
}

int SubDialogPayment::AddPicture(const PaymentTypeInfo& type) {
    if (!type.icon)
        return -1;
    return AddToImageList(m_pictures,
                          Platform::Resized(*type.icon, {kPictureSize, kPictureSize}, Platform::Filter::Lanczos3));
}

bool SubDialogPayment::IsListed(const std::wstring& code) const {
    return std::ranges::find(m_item.types, code) != m_item.types.end();
}

bool SubDialogPayment::HasContent() const {
    if (!m_item.types.empty())
        return true;
    for (int row = 0; row < static_cast<int>(m_types.size()); ++row)
        if (ListView_GetCheckState(m_list, row))
            return true;
    return false;
}

bool SubDialogPayment::Apply() {
    std::vector<std::wstring> chosen;
    for (int row = 0; const PaymentTypeInfo& type : m_types)
        if (ListView_GetCheckState(m_list, row++))
            chosen.push_back(type.code);
    std::ranges::copy_if(m_item.types, std::back_inserter(chosen), [&](const std::wstring& code) {
        return std::ranges::find(m_types, code, &PaymentTypeInfo::code) == m_types.end();
    });

    if (std::ranges::is_permutation(chosen, m_item.types))
        return false;
    m_item.types = std::move(chosen);
    return true;
}

} // namespace Feedback
