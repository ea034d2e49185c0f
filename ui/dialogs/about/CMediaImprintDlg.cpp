#include "ui/dialogs/about/CMediaImprintDlg.h"

#include "city/City.h"
#include "core/dialogs/DialogItems.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "strings/HelpText.h"

namespace {

constexpr int kImprintField = 1232;

} // namespace

DialogTemplate CMediaImprintDlg::GetTemplate() const {
    using namespace DialogItems;
    // The field shows its scroll bar only for a text that needs it.
    constexpr DWORD kFieldStyle = WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_AUTOVSCROLL | ES_READONLY;
    return {.caption = LoadStringResource(HelpText::kImprint),
            .width = 238,
            .height = 97,
            .items = {Make(WC_EDIT, kImprintField, {}, {7, 7, 224, 64}, kFieldStyle),
                      Button(IDOK, LoadStringResource(HelpText::kOk), {181, 76, 50, 14})},
            .helpPage = L"cities.html#more"};
}

bool CMediaImprintDlg::OnInitDialog() {
    SetText(kImprintField, m_city.GetDataFile().get_header().minfo);
    return true;
}
