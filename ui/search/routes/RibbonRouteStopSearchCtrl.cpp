#include "ui/search/routes/RibbonRouteStopSearchCtrl.h"

#include "api/idl/Criteria.h"
#include "map/ui/RouteSearchState.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"
#include "ui/search/VeskSearchGroup.h"

RibbonRouteStopSearchCtrl::~RibbonRouteStopSearchCtrl() {
    GetPopupCtrl().SetPopupListener(nullptr);
    LeaveRoute();
}

void RibbonRouteStopSearchCtrl::Initialize(const SearchControlSetup& setup, RouteSearchState& state, End end,
                                           std::weak_ptr<RibbonRouteStopSearchCtrl> paired) {
    Initialize(setup);
    SetNavigationMode(NavigationMode::KeepTypedText);

    m_state = &state;
    m_end = end;
    m_paired = std::move(paired);
    m_listens = true;
    GetStopList().AddListener(this);
}

void RibbonRouteStopSearchCtrl::Copy(const CXTPControl& source, bool recursive) {
    RibbonSearchControl::Copy(source, recursive);
    if (const auto* other = dynamic_cast<const RibbonRouteStopSearchCtrl*>(&source)) {
        m_state = other->m_state;
        m_end = other->m_end;
        m_writer = other->m_writer;
        m_writtenIndex = other->m_writtenIndex;
    }
}

void RibbonRouteStopSearchCtrl::OnRemoved() {
    RibbonSearchControl::OnRemoved();
    LeaveRoute();
}

void RibbonRouteStopSearchCtrl::LeaveRoute() {
    if (std::exchange(m_listens, false))
        GetStopList().RemoveListener(this);
    m_state = nullptr;
}

RouteStopList& RibbonRouteStopSearchCtrl::GetStopList() const {
    return m_state->GetStopList();
}

int RibbonRouteStopSearchCtrl::GetStopIndex() const {
    return m_writtenIndex.value_or(m_end == End::Start ? GetStopList().GetStartIndex()
                                                       : GetStopList().GetFinishIndex());
}

// Searching

void RibbonRouteStopSearchCtrl::Clear() {
    // The group clears both fields, and each clearing of the route is a step of the history.
    if (!m_state || (IsTextEmpty() && GetStopList().IsEmpty()))
        return;

    RibbonSearchControl::Clear();
    m_state->ClearRoute();
}

bool RibbonRouteStopSearchCtrl::SearchEnabled() const {
    const auto paired = m_paired.lock();
    return paired && !IsTextEmpty() && !paired->IsTextEmpty();
}

bool RibbonRouteStopSearchCtrl::FillCriteriaSet(VeskCore::ICriteriaSet* criteria) {
    if (!criteria || !m_state)
        return false;

    // Either writes the whole route.
    GetBehavior()->FinishTyping();
    if (const auto paired = m_paired.lock(); paired && paired->GetBehavior())
        paired->GetBehavior()->FinishTyping();
    return GetStopList().WriteCriteria(criteria);
}

/// A point that is not there is in the description.
std::wstring RibbonRouteStopSearchCtrl::GetUnfoundText() const {
    return m_state && !GetStopList().IsStopEmpty(GetStopIndex()) ? RibbonSearchControl::GetUnfoundText()
                                                                 : std::wstring();
}

std::wstring RibbonRouteStopSearchCtrl::SearchCaption() const {
    return m_state ? GetStopList().GetTransportCaption() : std::wstring();
}

std::wstring RibbonRouteStopSearchCtrl::SearchDescription() const {
    if (!m_state)
        return {};
    return m_end == End::Start ? GetStopList().GetStartCaption() : GetStopList().GetFinishCaption();
}

PopupCtrlItemPtr RibbonRouteStopSearchCtrl::GetSpecialItem(const std::wstring& text) {
    return MakeCoordinatesItem(GetBaseViewContext(), text);
}

void RibbonRouteStopSearchCtrl::OnSearchKey() {
    PassSearchKey(GetPopupCtrl(), *GetBehavior(), GetOwnerGroup() && GetOwnerGroup()->IsSearchEnabled());
}

// From the field to the route

void RibbonRouteStopSearchCtrl::OnItemChosen(bool withText) {
    RibbonSearchControl::OnItemChosen(withText);
    if (m_state)
        ApplyChosenItem();
}

void RibbonRouteStopSearchCtrl::ApplyChosenItem() {
    const int index = GetStopIndex();
    ForEachClone(*this, &RibbonRouteStopSearchCtrl::BeginWriting, index);
    m_writer.Write(GetPopupCtrl(), GetStopList(), index);
    ForEachClone(*this, &RibbonRouteStopSearchCtrl::EndWriting, m_writer);
}

void RibbonRouteStopSearchCtrl::BeginWriting(int index) {
    m_writtenIndex = index;
    if (m_listens)
        GetStopList().MuteListenerOnce(this);
}

/// A row that has changed nothing has not ended the muting.
void RibbonRouteStopSearchCtrl::EndWriting(const ChosenStopWriter& writer) {
    m_writer = writer;
    if (m_listens)
        GetStopList().AddListener(this);
}

// From the route to the field

void RibbonRouteStopSearchCtrl::OnStopsChanged() {
    m_writtenIndex.reset();
    ForEachClone(*this, &RibbonRouteStopSearchCtrl::ShowPoint, GetStopIndex());
}

void RibbonRouteStopSearchCtrl::ShowPoint(int index) {
    m_writtenIndex.reset();
    if (GetBehavior() && m_state)
        ShowStop(GetPopupCtrl(), *GetBehavior(), GetStopList(), index);
}
