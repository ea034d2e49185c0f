#include "api/host/BaseCollection.h"

#include "api/host/bases/BaseFileRecord.h"
#include "api/host/bases/KnownBases.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/busy/ScopedBusyIndicator.h"
#include "core/Exceptions.h"
#include "core/system/Module.h"
#include "core/text/RussianCase.h"
#include "platform/objects/GlobalInterfaceTable.h"
#include "platform/sync/Clock.h"

#include <algorithm>
#include <atomic>
#include <set>

using namespace VeskCore;
using Private::IBaseReferenceInternal;
using VeskHidden::IBaseReferencePriv;

namespace {

class BaseReferenceIterator final : public Object<IBaseIterator, IAgileObject> {
public:
    explicit BaseReferenceIterator(std::vector<ComPtr<IBaseReferencePriv>> bases) : m_bases(std::move(bases)) {}

    HRESULT GetNext(IBaseReference** base) override {
        return ApiResult(base, [&] {
            const std::size_t position = m_position++;
            return FalseIfNull(position < m_bases.size() ? m_bases[position] : nullptr);
        });
    }

private:
    const std::vector<ComPtr<IBaseReferencePriv>> m_bases;
    std::atomic<std::size_t> m_position = 0;
};

bool BaseOrderLess(const ComPtr<IBaseReferencePriv>& a, const ComPtr<IBaseReferencePriv>& b) {
    if (const bool compatible = IsBaseCompatible(a.Get()); compatible != IsBaseCompatible(b.Get()))
        return compatible;

    if (const int order = CompareNoCase(Ask(a, &IBaseReference::get_Name), Ask(b, &IBaseReference::get_Name)))
        return order < 0;
    return Ask(b, &IBaseReference::get_IssueDate) < Ask(a, &IBaseReference::get_IssueDate);
}

} // namespace

BaseCollection::BaseCollection() {
    Fill();
}

BaseCollection::~BaseCollection() {
    Detach();
}

HRESULT BaseCollection::GetBaseIterator(IBaseIterator** iterator) {
    return ApiResult(iterator, [&] { return MakeObject<BaseReferenceIterator>(m_bases); });
}

HRESULT BaseCollection::FindBase(BSTR key, IBaseReference** base) {
    return ApiResult(base, [&] {
        const BaseFileRecord file{std::wstring(RequireText(key))};
        const ScopedBusyIndicator busy(BaseViewThreadContext::GetBusyIndicator(), GetWindowCentre());
        BasePtr found = Find(file);
        if (!found && (found = Add(file, {}))) {
            RegisterKnownBasePath(file.GetFullPath());
            m_events.Fire_OnCollectionChanged();
        }
        return FalseIfNull(found);
    });
}

void BaseCollection::Refresh() {
    std::erase_if(m_bases, [](const BasePtr& base) { return !base.As<IBaseReferenceInternal>()->IsFileUnchanged(); });
    Fill();
    m_events.Fire_OnCollectionChanged();
}

void BaseCollection::Fill() {
    const ScopedBusyIndicator busy(BaseViewThreadContext::GetBusyIndicator(), GetWindowCentre());
    // For the names of new entries.
    std::srand(GetTickCount());
    FillFromRegistry();
    FillFromProgramFolder();
}

void BaseCollection::FillFromRegistry() {
    // An entry is a duplicate of an earlier entry only: at a refresh its base is in the collection already.
    std::set<std::wstring> listed;
    VisitKnownBases([&](const std::wstring& path, const std::wstring& checkTime) {
        const BaseFileRecord file(path);
        return file.Exists() && listed.insert(file.GetFullPath()).second && (Find(file) || Add(file, checkTime));
    });
}

void BaseCollection::FillFromProgramFolder() {
    const std::wstring folder = ProgramFolder() + L"/";
    WIN32_FIND_DATAW found;
    const HANDLE search = FindFirstFileW((folder + L"*.jqdat").c_str(), &found);
    if (search == INVALID_HANDLE_VALUE)
        return;

    const std::shared_ptr<void> closer(search, FindClose);
    do {
        const BaseFileRecord file(folder + found.cFileName);
        if (!Find(file) && Add(file, {}))
            RegisterKnownBasePath(file.GetFullPath());
    } while (FindNextFileW(search, &found));
}

BaseCollection::BasePtr BaseCollection::Find(const BaseFileRecord& key) const {
    const auto found = std::ranges::find_if(
        m_bases, [&](const BasePtr& base) { return base.As<IBaseReferenceInternal>()->IsSameBase(key); });
    return found == m_bases.end() ? nullptr : *found;
}

BaseCollection::BasePtr BaseCollection::Add(const BaseFileRecord& file, const std::wstring& checkTime) try {
    const BasePtr base = OpenBaseReference(file, checkTime);
    m_bases.insert(std::ranges::upper_bound(m_bases, base, BaseOrderLess), base);
    return base;
} catch (const tstd::umsgexception&) {
    return nullptr;
}

ComPtr<BaseCollection> GetBaseCollection() {
    static VeskCOMUtil::COMWeakPtr instance;
    auto collection = instance.Lock<BaseCollection>();
    if (!collection) {
        collection = MakeObject<BaseCollection>();
        instance.Assign(collection.As<IUnknown>().Get());
    }
    return collection;
}

void RegisterCheckedBase(IBaseReference* base) {
    if (const auto own = QueryAs<IBaseReferenceInternal>(base))
        RegisterCheckedBaseByPath(Ask(base, &IBaseReference::get_FullPath), own->GetCheckTime());
}

ComPtr<IBaseReference> FindFirstCompatibleBase(IBaseCollection& collection) {
    const auto iterator = Ask(&collection, &IBaseCollection::GetBaseIterator);
    while (const auto base = Ask(iterator, &IBaseIterator::GetNext))
        if (IsBaseCompatible(base.Get()))
            return base;
    return nullptr;
}

bool HasCompatibleBase(IBaseCollection& collection) {
    return static_cast<bool>(FindFirstCompatibleBase(collection));
}

ComPtr<IBaseReference> TryFindBase(IBaseCollection& collection, std::wstring_view key) {
    ComPtr<IBaseReference> base;
    collection.FindBase(Bstr(key).Get(), base.Receive());
    return base;
}
