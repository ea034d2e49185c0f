#pragma once

#include "platform/objects/Object.h"

/// Adds interfaces to a class that is an Object already. They are asked first, in their order; IUnknown stays the
/// base's.
template <class BaseObject, class... Interfaces>
class ExtendedObject : public BaseObject, public Interfaces... {
public:
    using BaseObject::BaseObject;

    HRESULT QueryInterface(const IID& iid, void** result) override {
        if (!result || !(OfferAdded<Interfaces>(this, iid, result) || ...))
            return BaseObject::QueryInterface(iid, result);
        AddRef();
        return S_OK;
    }

    ULONG AddRef() override { return BaseObject::AddRef(); }
    ULONG Release() override { return BaseObject::Release(); }

private:
    template <class Interface>
    bool OfferAdded(Interface* self, const IID& iid, void** result) {
        if constexpr (std::same_as<Interface, IUnknown>) {
            return false;
        } else {
            if (iid != Interface::kIid || !this->Offers(iid))
                return OfferAdded<typename Interface::Base>(self, iid, result);
            *result = self;
            return true;
        }
    }
};
