#include "feedback/FeedbackRepository.h"

#include "api/idl/DirectoryHidden.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "directory/DirectoryCollection.h"
#include "feedback/dialogs/FeedbackMainDlg.h"
#include "feedback/dialogs/FeedbackMainView.h"
#include "feedback/dialogs/FeedbackMoreOrgDialog.h"
#include "feedback/dialogs/FeedbackNewOrgDialog.h"
#include "feedback/entries/CardGenerator.h"
#include "strings/FeedbackText.h"
#include "ui/frame/VeskBaseViewFrame.h"

using namespace VeskCore;

namespace Feedback {
namespace {

/// One of a directory page's card generators, for as long as it lives.
class Registration {
public:
    Registration(BaseViewThreadContext& context, const wchar_t* page,
                 ComPtr<VeskHidden::IStdDirectoryCustomCardGeneratorController> generator)
        : m_page(context.GetDirectoryCollection().GetPageDirectory(page).As<IStdDirectoryCustomControllerContainer>()),
          m_generator(std::move(generator)) {
        if (m_page)
            m_page->RegisterController(m_generator.Get());
    }
    Registration(const Registration&) = delete;
    Registration& operator=(const Registration&) = delete;
    ~Registration() {
        if (m_page)
            m_page->UnregisterController(m_generator.Get());
    }

private:
    ComPtr<IStdDirectoryCustomControllerContainer> m_page;
    ComPtr<VeskHidden::IStdDirectoryCustomCardGeneratorController> m_generator;
};

} // namespace

struct FeedbackRepository::Generators {
    explicit Generators(BaseViewThreadContext& context)
        : organisations(context, DirectoryCollection::kOrgPageTag, CreateOrgCardGenerator(context)) {
        if (context.GetCity().HasTransportNetwork())
            transport.emplace(context, DirectoryCollection::kTransportPageTag, CreateTransportCardGenerator(context));
    }

    Registration organisations;
    std::optional<Registration> transport;
};

FeedbackRepository::FeedbackRepository(BaseViewThreadContext& context)
    : m_context(context), m_generators(std::make_unique<Generators>(context)) {}

FeedbackRepository::~FeedbackRepository() {
    CloseDialogs();
}

void FeedbackRepository::CloseDialogs() {
    if (const auto dialog = m_modalDialog.lock())
        dialog->Destroy();
    CloseMapErrorDialog();
}

void FeedbackRepository::CloseMapErrorDialog() {
    if (m_mapErrorDialog)
        m_mapErrorDialog->Destroy();
}

int FeedbackRepository::RunModal(const std::shared_ptr<FeedbackMainDlg>& dialog,
                                 std::shared_ptr<IFeedbackChildDlg> page, FeedbackKind kind, bool resizable) {
    m_modalDialog = dialog;
    return dialog->ShowModal(std::move(page), kind, resizable);
}

// Organisations

void FeedbackRepository::OpenCardFeedback(std::uint32_t organisation) {
    CloseMapErrorDialog();
    const auto dialog =
        std::make_shared<FeedbackMainDlg>(m_context, FeedbackText::kReportCard, HostPlacement::BesideView);
    RunModal(dialog, std::make_shared<FeedbackMainView>(m_context, dialog, organisation),
             FeedbackKind::OrganizationCard, true);
}

void FeedbackRepository::OpenNewOrgFeedback() {
    CloseMapErrorDialog();
    // Its owner takes it along when the view closes.
    const std::wstring name = FeedbackNewOrgDialog::Ask(m_context.GetFrame()->Handle(), m_context.GetCity());
    if (name.empty())
        return;
    const auto dialog =
        std::make_shared<FeedbackMainDlg>(m_context, FeedbackText::kNewOrganisationForm, HostPlacement::Centered);
    RunModal(dialog, std::make_shared<FeedbackMainView>(m_context, dialog, name), FeedbackKind::NewOrganization, true);
}

void FeedbackRepository::OpenMoreOrgFeedback(const std::wstring& searchDescription) {
    CloseMapErrorDialog();
    const auto dialog = std::make_shared<FeedbackMainDlg>(m_context, FeedbackText::kReportMissingOrganisation,
                                                          HostPlacement::BesideView);
    const int result =
        RunModal(dialog, std::make_shared<FeedbackMoreOrgDialog>(dialog, m_context.GetCity(), searchDescription),
                 FeedbackKind::MoreAboutOrganization, false);
    // Only the user gives this answer, so the view is still there.
    if (result == FeedbackMoreOrgDialog::kQuestionnaire)
        OpenNewOrgFeedback();
}

} // namespace Feedback
