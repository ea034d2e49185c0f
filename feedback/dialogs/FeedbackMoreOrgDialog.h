#pragma once

#include "feedback/dialogs/FeedbackChildBaseDlg.h"
#include "feedback/drafts/DraftField.h"
#include "feedback/editors/CriteriaCtrl.h"

#include <span>

class City;

namespace Feedback {

/// The page for an organisation that a search has not found: a description in the user's own words.
class FeedbackMoreOrgDialog final : public FeedbackChildBaseDlg<IFeedbackChildDlg>,
                                    public std::enable_shared_from_this<FeedbackMoreOrgDialog> {
public:
    /// The dialog's result when the user wants to fill in the questionnaire instead.
    static constexpr int kQuestionnaire = 255;

    /// The description is the search's criteria XML.
    FeedbackMoreOrgDialog(std::weak_ptr<IFeedbackMainDlg> host, City& city, std::wstring searchDescription);
    ~FeedbackMoreOrgDialog() override { Destroy(); }

    void OnHostClosing() override {}

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnOK() override;
    void OnCancel() override { CloseHost(IDCANCEL); }

    /// Returns its right end.
    LONG LayOutLine(std::span<const int> ids) const;
    bool CanSend() const;
    void OnSendChoiceEnd(DialogEndState state);

    City& m_city;
    const std::wstring m_searchDescription;
    CriteriaCtrl m_criteria;
    std::shared_ptr<Draft> m_draft;
    DraftField m_description;
    DraftField m_contact;
    VeskUtil::CImageHyperLink m_formLink;
    std::shared_ptr<IFeedbackSendPage> m_sendPage;
};

/// The report. The search's description is sent as it is, or escaped if it is no XML; the other two are plain texts.
std::wstring BuildShortInfoXml(const std::wstring& searchDescription, const std::wstring& orgDescription,
                               const std::wstring& orgContact);

/// The texts of the description's criteria, with commas between them. Empty when it is no XML.
std::wstring JoinCriteriaTexts(const std::wstring& searchDescription);

} // namespace Feedback
