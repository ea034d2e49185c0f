#include "feedback/dialogs/FeedbackMoreOrgDialog.h"

#include "core/drawing/WindowPainting.h"
#include "core/text/Utf8.h"
#include "feedback/sending/XmlFragment.h"
#include "platform/drawing/Text.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowIcons.h"
#include "strings/FeedbackText.h"
#include "ui/frame/VeskPaintManager.h"

#include <tinyxml.h>

namespace Feedback {
namespace {

constexpr int kFormLink = 1155;
constexpr int kDescription = 1191;
constexpr int kContactLabel = 1192;
constexpr int kContact = 1193;
constexpr int kPicture = 1195;
constexpr int kDescriptionLabel = 1196;
constexpr int kHeading = 1197;
constexpr int kSecondHeading = 1198;
constexpr int kQueryLine[] = {1199, 1201, 1203};
constexpr int kQuery = kQueryLine[1];
constexpr int kFormText = 1202;
constexpr int kFullStop = 1200;

constexpr int kPictureResource = 909;

} // namespace

std::wstring JoinCriteriaTexts(const std::wstring& searchDescription) {
    TiXmlDocument document;
    const TiXmlElement* root = ParseFragment(document, searchDescription);
    std::wstring joined;
    for (const TiXmlElement* criterion = root ? root->FirstChildElement("criterion") : nullptr; criterion;
         criterion = criterion->NextSiblingElement("criterion"))
        if (const char* text = criterion->GetText())
            joined += (joined.empty() ? L"" : L", ") + Utf8ToWide(text);
    return joined;
}

std::wstring BuildShortInfoXml(const std::wstring& searchDescription, const std::wstring& orgDescription,
                               const std::wstring& orgContact) {
    return L"<short_info><search_criteria><description>" + FragmentOrText(searchDescription) +
           L"</description></search_criteria><org_data>" + MakeOptionalTextXml(L"org_description", orgDescription) +
           MakeOptionalTextXml(L"org_contact", orgContact) + L"</org_data></short_info>";
}

FeedbackMoreOrgDialog::FeedbackMoreOrgDialog(std::weak_ptr<IFeedbackMainDlg> host, City& city,
                                             std::wstring searchDescription)
    : FeedbackChildBaseDlg({}, std::move(host)), m_city(city), m_searchDescription(std::move(searchDescription)) {}

DialogTemplate FeedbackMoreOrgDialog::GetTemplate() const {
    using namespace DialogItems;
    const auto text = [](UINT id) { return LoadStringResource(id); };
    return MakePageTemplate(
        209, {Label(kPicture, {}, {2, 9, 38, 31}, SS_ICON | SS_CENTERIMAGE),
              Label(kHeading, text(FeedbackText::kMissingHeading), {48, 10, 146, 13}),
              Label(kSecondHeading, text(FeedbackText::kTellUs), {48, 24, 146, 13}),
              Label(kDescriptionLabel, text(FeedbackText::kDescriptionLabel), {7, 45, 187, 9}),
              Label(kQueryLine[0], text(FeedbackText::kQueryBegin), {7, 55, 8, 9}),
              Label(kQueryLine[1], text(FeedbackText::kQueryMiddle), {19, 55, 54, 9}),
              Label(kQueryLine[2], text(FeedbackText::kQueryEnd), {92, 55, 102, 9}),
              Edit(kDescription, {7, 67, 187, 40}, ES_MULTILINE | ES_WANTRETURN),
              Label(kContactLabel, text(FeedbackText::kContactLabel), {7, 110, 187, 9}),
              Edit(kContact, {7, 120, 187, 14}), Label(kNoId, text(FeedbackText::kContactNote), {7, 136, 187, 19}),
              Label(kNoId, text(FeedbackText::kFormBegin), {7, 160, 187, 9}),
              Label(kFormText, text(FeedbackText::kFormEnd), {7, 169, 90, 9}),
              Label(kFormLink, text(FeedbackText::kFormLink), {100, 169, 70, 9}),
              Label(kFullStop, L".", {162, 169, 6, 9}), Button(IDOK, text(FeedbackText::kSend), {7, 187, 50, 14}),
              Button(IDCANCEL, text(FeedbackText::kCancel), {144, 187, 50, 14})});
}

bool FeedbackMoreOrgDialog::OnInitDialog() {
    const VeskPaintManager& look = GetVeskPaintManager();
    SendMessageW(Item(kPicture), STM_SETIMAGE, 0, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kPictureResource)));
    for (const int id : {kHeading, kSecondHeading})
        SetFont(Item(id), look.GetLargeFont());
    for (const int id : {kDescriptionLabel, kContactLabel})
        SetFont(Item(id), look.GetBoldFont());
    for (const auto& [id, hint] :
         {std::pair(kDescription, FeedbackText::kDescriptionHint), std::pair(kContact, FeedbackText::kContactHint)})
        SendMessageW(Item(id), EM_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(LoadStringResource(hint).c_str()));

    LayOutLine(kQueryLine);
    const LONG end = LayOutLine(std::array{kFormText, kFormLink});
    SetWindowPos(Item(kFullStop), nullptr, end, RectInParent(Item(kFormLink)).top, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    SetUpLink(m_formLink, Item(kFormLink), [this] { CloseHost(kQuestionnaire); });
    m_criteria.SubclassWindow(Item(kQuery));
    const std::wstring query = JoinCriteriaTexts(m_searchDescription);
    m_criteria.SetTooltipText(query);
    m_draft = std::make_shared<Draft>(m_city, L"not found: " + query);
    m_description.Attach(Item(kDescription), m_draft);
    m_contact.Attach(Item(kContact), m_draft, L"contact");
    EnableWindow(Item(IDOK), CanSend());
    SetFocus(Item(kDescription));
    return false;
}

/// Several controls that read as one line.
LONG FeedbackMoreOrgDialog::LayOutLine(std::span<const int> ids) const {
    const HDC dc = GetDC(Handle());
    const HGDIOBJ font = SelectObject(dc, reinterpret_cast<HFONT>(SendMessageW(Handle(), WM_GETFONT, 0, 0)));
    SIZE blank{};
    GetTextExtentPoint32W(dc, L" ", 1, &blank);

    LONG left = RectInParent(Item(ids.front())).left - blank.cx;
    for (const int id : ids) {
        const std::wstring text = GetDlgItemTextW(Handle(), id);
        SIZE size{};
        GetTextExtentPoint32W(dc, text.c_str(), static_cast<int>(text.size()), &size);
        const RECT line = RectInParent(Item(id));
        left += blank.cx;
        MoveWindowTo(Item(id), {left, line.top, left + size.cx, line.bottom});
        left += size.cx;
    }
    SelectObject(dc, font);
    ReleaseDC(Handle(), dc);
    return left;
}

INT_PTR FeedbackMoreOrgDialog::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND && HIWORD(wParam) == EN_CHANGE)
        EnableWindow(Item(IDOK), CanSend());
    if (IsCancelRefused(m_draft, Handle(), message, wParam, lParam))
        return TRUE;
    if (message == WM_DESTROY) {
        // It holds this page by its callback, and may be the last to do so.
        const auto sendPage = std::exchange(m_sendPage, nullptr);
        if (sendPage && sendPage->GetWindow())
            DestroyWindow(sendPage->GetWindow());
        return FALSE;
    }
    return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
}

bool FeedbackMoreOrgDialog::CanSend() const {
    return !GetDlgItemTextW(Handle(), kDescription).empty() || !GetDlgItemTextW(Handle(), kContact).empty();
}

void FeedbackMoreOrgDialog::OnOK() {
    const auto host = GetHost();
    if (!host || !CanSend())
        return;
    if (!m_sendPage)
        m_sendPage = CreateSendPage([self = shared_from_this()](DialogEndState state) { self->OnSendChoiceEnd(state); },
                                    host, m_draft);
    m_sendPage->SetXmlData(BuildShortInfoXml(m_searchDescription, GetDlgItemTextW(Handle(), kDescription),
                                             GetDlgItemTextW(Handle(), kContact)));
    host->SetPage(m_sendPage, false, true);
}

void FeedbackMoreOrgDialog::OnSendChoiceEnd(DialogEndState state) {
    if (const auto host = GetHost(); host && state == DialogEndState::BackToEditing)
        host->SetPage(shared_from_this(), false, true);
}

} // namespace Feedback
