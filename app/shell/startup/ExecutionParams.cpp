#include "app/shell/startup/ExecutionParams.h"

#include "api/host/BaseCollection.h"
#include "api/util/ApiCall.h"
#include "app/view/OpenFrames.h"
#include "core/text/Dates.h"
#include "platform/sync/Sync.h"

using namespace VeskCore;

namespace {

std::wstring FormatBaseTitle(IBaseReference& base) {
    return Ask(&base, &IBaseReference::get_Name) + L" /" +
           FormatVariantDate(Ask(&base, &IBaseReference::get_IssueDate), true);
}

std::vector<OfferedBase> CollectBases(IBaseReference& current) {
    std::vector<OfferedBase> bases{OfferedBase(current)};
    std::optional<std::wstring> lastName;
    const auto iterator = Ask(GetBaseCollection(), &IBaseCollection::GetBaseIterator);
    while (const auto base = Ask(iterator, &IBaseIterator::GetNext)) {
        const std::wstring name = Ask(base, &IBaseReference::get_Name);
        if (!IsBaseCompatible(base.Get()) || std::exchange(lastName, name) == name)
            continue;
        OfferedBase other(*base.Get());
        if (other.title != bases.front().title && !OpenFrames::Instance().IsBaseOpen(other.fullName))
            bases.push_back(std::move(other));
    }
    return bases;
}

} // namespace

OfferedBase::OfferedBase(IBaseReference& base)
    : title(FormatBaseTitle(base)), fullName(Ask(&base, &IBaseReference::get_FullName)),
      path(Ask(&base, &IBaseReference::get_FullPath)) {}

StartUpDlg::ExecutionParams::ExecutionParams(IBaseReference& current, bool allowChange)
    : allowChange(allowChange), bases(allowChange ? CollectBases(current) : std::vector{OfferedBase(current)}),
      m_choiceEvent(CreateEventW(nullptr, TRUE, FALSE, nullptr)) {}

std::optional<std::wstring> StartUpDlg::ExecutionParams::GetChosenBase() const {
    const std::lock_guard lock(m_mutex);
    return m_chosenBase;
}

void StartUpDlg::ExecutionParams::SetChosenBase(std::optional<std::wstring> path) {
    {
        const std::lock_guard lock(m_mutex);
        m_chosenBase = path;
    }
    (path ? SetEvent : ResetEvent)(m_choiceEvent.get());
}
