#pragma once

#include "api/host/BaseReference.h"
#include "core/com/COMWeakPtr.h"
#include "platform/objects/Object.h"

#include <vector>

/// The cities that the program knows: from the machine's list, the user's list and the program's folder. Those that it
/// can open come first, then they go by name, the later edition first. It lives on the UI thread; its iterators keep
/// the list as it was, and any thread may use them.
class BaseCollection final : public Object<VeskCore::IBaseCollection, ConnectionPointContainer>,
                             public VeskCOMUtil::COMWeakPtrSupport {
public:
    /// Use GetBaseCollection.
    BaseCollection();

    HRESULT GetBaseIterator(VeskCore::IBaseIterator** iterator) override;
    /// The path of a city that is not known yet adds it to the collection and to the user's list.
    HRESULT FindBase(BSTR key, VeskCore::IBaseReference** base) override;

    /// After an update of the data: drops the bases whose files have changed or gone, and looks for new ones.
    void Refresh();

private:
    using BasePtr = ComPtr<VeskHidden::IBaseReferencePriv>;

    ~BaseCollection() override;

    void Fill();
    void FillFromRegistry();
    void FillFromProgramFolder();
    BasePtr Find(const BaseFileRecord& key) const;
    /// Null when the file is no city.
    BasePtr Add(const BaseFileRecord& file, const std::wstring& checkTime);

    std::vector<BasePtr> m_bases;
    VeskCore::CProxy_IBaseCollectionEvents m_events{*this};
};

/// The one collection, which is filled anew when nobody has held it.
ComPtr<BaseCollection> GetBaseCollection();

/// Notes that the file has passed a complete verification, so that it needs none until it changes. Never fails.
void RegisterCheckedBase(VeskCore::IBaseReference* base);

/// Null when there is none. These throw _com_error.
ComPtr<VeskCore::IBaseReference> FindFirstCompatibleBase(VeskCore::IBaseCollection& collection);
bool HasCompatibleBase(VeskCore::IBaseCollection& collection);

/// FindBase, with null also for a failure.
ComPtr<VeskCore::IBaseReference> TryFindBase(VeskCore::IBaseCollection& collection, std::wstring_view key);
