#include "app/view/BaseViewThreadContext.h"
#include "core/system/Module.h"
#include "core/text/Conversion.h"
#include "feedback/dialogs/FeedbackSendChoiceDlgBase.h"
#include "feedback/drafts/DraftField.h"
#include "feedback/sending/FeedbackEnvelope.h"
#include "strings/FeedbackText.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/help/CHelpSvc.h"

namespace Feedback {
namespace {

using namespace DialogItems;

constexpr int kHeight = 209;

/// For a report on what the directory or the map has. It remembers the sender.
class FeedbackSendChoiceDlgCommon final : public FeedbackSendChoiceDlgBase {
public:
    using FeedbackSendChoiceDlgBase::FeedbackSendChoiceDlgBase;
    ~FeedbackSendChoiceDlgCommon() override { Destroy(); }

private:
    DialogTemplate GetTemplate() const override {
        return MakePageTemplate(
            kHeight, {Label(kHeading, LoadStringResource(FeedbackText::kHowToReachYou), {7, 44, 187, 9}),
                      Edit(kName, {7, 58, 187, 14}), Edit(kContacts, {7, 78, 187, 14}),
                      SendButton(kSend, FeedbackText::kSend, {65, 106, 70, 14}),
                      Label(kBack, LoadStringResource(FeedbackText::kBackToEditing), {7, 130, 187, 9}, SS_CENTER)});
    }

    bool OnInitDialog() override {
        std::wstring name, contacts;
        LoadSenderInfo(name, contacts);
        SetDlgItemTextW(Handle(), kName, name.c_str());
        SetDlgItemTextW(Handle(), kContacts, contacts.c_str());
        return FeedbackSendChoiceDlgBase::OnInitDialog();
    }

    std::wstring MakeSender() override {
        const std::wstring name = GetDlgItemTextW(Handle(), kName), contacts = GetDlgItemTextW(Handle(), kContacts);
        SaveSenderInfo(name, contacts);
        return MakeSenderXml(name, contacts, false, false);
    }
};

/// For a new organisation, whose people may send it themselves.
class FeedbackInfoAboutSenderDlg final : public FeedbackSendChoiceDlgBase {
public:
    using FeedbackSendChoiceDlgBase::FeedbackSendChoiceDlgBase;
    ~FeedbackInfoAboutSenderDlg() override { Destroy(); }

private:
    static constexpr int kIsMember = 1173;
    static constexpr int kIsNoMember = 1174;
    static constexpr int kAdvertisingLink = 1175;
    static constexpr int kMemberHeading = 1179;
    static constexpr int kAdvertisingHeading = 1180;
    static constexpr int kInterested = 1209;

    static constexpr const wchar_t* kNoMemberPart = L"no member";
    static constexpr const wchar_t* kInterestedPart = L"interested";

    DialogTemplate GetTemplate() const override {
        const auto text = [](UINT id) { return LoadStringResource(id); };
        return MakePageTemplate(kHeight,
                                {Label(kHeading, text(FeedbackText::kHowToReachYou), {7, 7, 187, 9}),
                                 Edit(kName, {7, 19, 187, 14}), Edit(kContacts, {7, 37, 187, 14}),
                                 Label(kMemberHeading, text(FeedbackText::kAreYouMember), {7, 60, 187, 9}),
                                 Radio(kIsMember, text(FeedbackText::kYes), {7, 71, 40, 11}),
                                 Radio(kIsNoMember, text(FeedbackText::kNo), {51, 71, 40, 11}),
                                 Label(kAdvertisingHeading, text(FeedbackText::kAdvertising), {7, 91, 187, 9}),
                                 Label(kNoId, text(FeedbackText::kAboutAdvertising), {7, 102, 187, 27}),
                                 Label(kAdvertisingLink, text(FeedbackText::kAdvertisingLink), {7, 132, 187, 9}),
                                 CheckBox(kInterested, text(FeedbackText::kInterested), {7, 145, 187, 11}),
                                 SendButton(kSend, FeedbackText::kSend, {65, 168, 70, 14}),
                                 Label(kBack, text(FeedbackText::kBackToEditing), {7, 190, 187, 9}, SS_CENTER)});
    }

    bool OnInitDialog() override {
        CheckRadioButton(Handle(), kIsMember, kIsNoMember,
                         GetDraft()->Text(kNoMemberPart).empty() ? kIsMember : kIsNoMember);
        CheckDlgButton(Handle(), kInterested, GetDraft()->Text(kInterestedPart).empty() ? BST_UNCHECKED : BST_CHECKED);
        for (const int id : {kMemberHeading, kAdvertisingHeading})
            SetFont(Item(id), GetVeskPaintManager().GetBoldFont());
        SetUpLink(m_advertisingLink, Item(kAdvertisingLink), [this] { OpenAdvertisingHelp(); });
        m_name.Attach(Item(kName), GetDraft(), L"sender");
        m_contacts.Attach(Item(kContacts), GetDraft(), L"contacts");
        return FeedbackSendChoiceDlgBase::OnInitDialog();
    }

    std::wstring MakeSender() override {
        return MakeSenderXml(GetDlgItemTextW(Handle(), kName), GetDlgItemTextW(Handle(), kContacts),
                             IsChecked(kIsMember), IsChecked(kInterested));
    }

    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) {
            GetDraft()->Keep(IsChecked(kIsNoMember) ? L"1" : L"", kNoMemberPart);
            GetDraft()->Keep(IsChecked(kInterested) ? L"1" : L"", kInterestedPart);
        }
        return FeedbackSendChoiceDlgBase::OnMessage(message, wParam, lParam);
    }

    bool IsChecked(int id) const { return IsDlgButtonChecked(Handle(), id) == BST_CHECKED; }

    void OpenAdvertisingHelp() const {
        if (const auto host = GetHost())
            host->GetContext().GetHelp()->ShowHelp(nullptr, WideToAnsi(ProgramFolder()) + "/advertising.chm");
    }

    VeskUtil::CImageHyperLink m_advertisingLink;
    DraftField m_name;
    DraftField m_contacts;
};

} // namespace

std::shared_ptr<IFeedbackSendPage> CreateSendPage(std::function<void(DialogEndState)> onEnd,
                                                  std::weak_ptr<IFeedbackMainDlg> host, std::shared_ptr<Draft> draft) {
    const auto dialog = host.lock();
    if (dialog && dialog->GetKind() == FeedbackKind::NewOrganization)
        return std::make_shared<FeedbackInfoAboutSenderDlg>(std::move(onEnd), std::move(host), std::move(draft));
    return std::make_shared<FeedbackSendChoiceDlgCommon>(std::move(onEnd), std::move(host), std::move(draft));
}

} // namespace Feedback
