#include "app/shell/cities/KnownCities.h"

#include "api/host/RootObject.h"
#include "api/util/ApiCall.h"

using namespace VeskCore;

ComPtr<IBaseCollection> GetKnownCities() {
    return Ask(CreateInternalRoot(), &IVesk::get_BaseCollection);
}

ComPtr<IBaseReference> FindCity(const std::wstring& path) {
    return Ask(GetKnownCities(), &IBaseCollection::FindBase, path);
}

ComPtr<IBaseViewThread> ShowCity(const ComPtr<IBaseReference>& base) {
    const auto view = Ask(CreateInternalRoot(), &IVesk::GetBaseView, base, VARIANT_TRUE, VARIANT_TRUE);
    BringToFront(view);
    return view;
}

void BringToFront(const ComPtr<IBaseViewThread>& view) {
    constexpr LONG kShowAsBefore = -1;
    Tell(view, &IBaseViewThread::Activate, kShowAsBefore);
}
