#include "directory/DirectoryCollection.h"

#include "api/util/ApiCall.h"
#include "api/util/values/CriteriaSet.h"
#include "core/text/StringResource.h"
#include "directory/mapobj/DirectoryMapObj.h"
#include "directory/org/DirectoryOrg.h"
#include "directory/pane/DirectoryPage.h"
#include "directory/pane/DirectoryPane.h"
#include "directory/plugins/DirectoryCOMObject.h"
#include "directory/transport/DirectoryTransport.h"
#include "strings/FrameText.h"

using namespace VeskCore;

DirectoryCollection::DirectoryCollection(BaseViewThreadContext& context) : m_context(context) {}

DirectoryCollection::~DirectoryCollection() = default;

void DirectoryCollection::Open() {
    m_pane = std::make_unique<DirectoryPane>(m_context);
    m_pane->AddDirectory(CreateDirectoryOrg(m_context));
    m_pane->AddDirectory(CreateDirectoryTransport(m_context));
    m_pane->AddDirectory(CreateDirectoryMapObj(m_context));
}

void DirectoryCollection::Close() {
    if (m_pane)
        m_pane->Close();
}

DirectoryPane& DirectoryCollection::GetPane() const {
    if (!m_pane || !m_pane->IsOpen())
        throw Tesvil::exception("directory pane is absent");
    return *m_pane;
}

void DirectoryCollection::Search(const ComPtr<ICriteriaSet>& criteria, const std::wstring& caption,
                                 const std::wstring& description, bool noHistory) {
    if (!m_pane || !m_pane->IsOpen())
        return;
    m_pane->GetSearch().Search({criteria, caption, description}, noHistory);
}

void DirectoryCollection::ShowFirstStep() {
    const auto criteria = VeskUtil::CreateCriteriaSet();
    Tell(criteria, &ICriteriaSet::put_Criterion, searchkwd_initial_, true);
    Search(criteria, {}, LoadStringResource(FrameText::kNoCriteria), true);
}

ComPtr<ICriteriaSet> DirectoryCollection::GetCurrentCriteria() const {
    return m_pane ? m_pane->GetSearch().GetQuery().criteria : nullptr;
}

std::wstring DirectoryCollection::GetSearchCaption() const {
    return m_pane ? m_pane->GetSearch().GetQuery().caption : std::wstring();
}

std::wstring DirectoryCollection::GetSearchDescription() const {
    return m_pane ? m_pane->GetSearch().GetQuery().description : std::wstring();
}

std::wstring DirectoryCollection::MakeSearchDescriptionText(bool withCaption) const {
    return m_pane ? m_pane->GetSearch().GetQuery().MakePlainText(withCaption) : std::wstring();
}

ComPtr<IDirectory> DirectoryCollection::GetDirectory(const std::wstring& tag) const {
    auto directory = GetPageDirectory(tag);
    if (!directory)
        throw Tesvil::exception("page not found");
    return directory;
}

ComPtr<IDirectory> DirectoryCollection::GetPageDirectory(const std::wstring& tag) const {
    const auto* page = dynamic_cast<DirectoryPage*>(m_pane ? m_pane->FindPage(tag) : nullptr);
    return page ? page->GetDirectory() : nullptr;
}

void DirectoryCollection::ActivatePage(const ComPtr<IDirectory>& directory) {
    PanePage* page = m_pane ? m_pane->FindPage(directory.Get()) : nullptr;
    if (!page)
        throw Tesvil::exception("page not found");
    m_pane->ActivatePage(*page);
}

std::shared_ptr<const CellControllers> DirectoryCollection::GetActivePageCells() const {
    const auto* page = dynamic_cast<DirectoryPage*>(m_pane ? m_pane->GetActivePage() : nullptr);
    return page ? page->GetCells() : std::make_shared<CellControllers>();
}

void DirectoryCollection::RefreshPages() {
    if (m_pane)
        m_pane->GetSearch().RefreshPages();
}

void DirectoryCollection::SetAnimationEnabled(bool enabled) {
    if (m_pane)
        m_pane->SetAnimationEnabled(enabled);
}

ComPtr<IDirectoryCollection> DirectoryCollection::GetCOMObject() {
    return &GetPane().GetCOMObject();
}
