#pragma once

#include "api/util/ClientIdentity.h"
#include "core/Exceptions.h"
#include "core/com/COMWeakPtr.h"
#include "platform/objects/Object.h"

#include <vector>

// An object of the API is a thin wrapper in front of an object of the program, its content. The content owns the
// relation: when it goes first it detaches its wrappers, which stay valid and answer E_FAIL. For the UI thread.
//
//     class MapCOMObject : public WrapperCOMBase<MapView, IMap> {
//         HRESULT get_Scale(LONG* scale) override { return ApiResult(scale, [&] { return GetContent().GetScale(); }); }
//     };
//     class MapView { WrapperContentBase<MapView, MapCOMObject> m_apiObject{*this}; };
//
// A content's header needs only a forward declaration of its wrapper's class.

namespace VeskPrivate {

class ICOMWrapper {
public:
    /// Makes the wrapper forget its content for good.
    virtual void Detach() = 0;

protected:
    ~ICOMWrapper() = default;
};

} // namespace VeskPrivate

/// The base of a wrapper that all clients share.
template <class Content, class... Interfaces>
class WrapperCOMBase : public VeskPrivate::ICOMWrapper, public Object<Interfaces...> {
public:
    virtual void Attach(Content* content) { m_content = content; }
    void Detach() override { m_content = nullptr; }

    bool IsAttached() const { return m_content != nullptr; }

    /// Throws when the wrapper is detached, which ApiCall and ApiResult turn into E_FAIL.
    Content& GetContent() const {
        if (!m_content)
            throw Tesvil::exception("object is detached");
        return *m_content;
    }

private:
    Content* m_content = nullptr;
};

/// A base or a member of a content with one wrapper, which it makes on first request and keeps.
template <class Content, class COMClass>
class WrapperContentBase {
public:
    explicit WrapperContentBase(Content& content) : m_content(content) {}
    WrapperContentBase(const WrapperContentBase&) = delete;
    WrapperContentBase& operator=(const WrapperContentBase&) = delete;

    ~WrapperContentBase() {
        if (m_wrapper)
            m_wrapper->Detach();
    }

    /// Never null. No reference is added.
    COMClass* GetWrapper() {
        if (!m_wrapper) {
            const auto wrapper = MakeObject<COMClass>();
            wrapper->Attach(&m_content);
            m_reference = wrapper.template As<IUnknown>();
            m_wrapper = wrapper.Get();
        }
        return FindWrapper();
    }

    /// Null while nobody has asked for the wrapper, and so nobody listens to its events.
    COMClass* FindWrapper() const { return static_cast<COMClass*>(m_wrapper); }

private:
    Content& m_content;
    ComPtr<IUnknown> m_reference;
    VeskPrivate::ICOMWrapper* m_wrapper = nullptr;
};

/// The base of a wrapper that belongs to one client.
template <class Content, class... Interfaces>
class MultiWrapperCOMBase : public WrapperCOMBase<Content, Interfaces...>, public VeskCOMUtil::COMWeakPtrSupport {
    using Wrapper = WrapperCOMBase<Content, Interfaces...>;

public:
    using Wrapper::Detach;

    void SetIdentity(ClientIdentityPtr identity) { m_identity = std::move(identity); }
    const ClientIdentityPtr& GetIdentity() const { return m_identity; }

    /// The content must not find the wrapper any more when its destructors run.
    ULONG Release() override {
        this->AddRef();
        if (Wrapper::Release() == 1)
            COMWeakPtrSupport::Detach();
        return Wrapper::Release();
    }

private:
    ClientIdentityPtr m_identity;
};

/// A base or a member of a content with one wrapper for each client. It keeps none of them alive.
template <class Content, class COMClass>
class MultiWrappedContentBase {
public:
    explicit MultiWrappedContentBase(Content& content) : m_content(content) {}
    MultiWrappedContentBase(const MultiWrappedContentBase&) = delete;
    MultiWrappedContentBase& operator=(const MultiWrappedContentBase&) = delete;
    ~MultiWrappedContentBase() { DisconnectAll(); }

    /// The wrapper that the client still holds, or a new one. Null after DisconnectAll.
    ComPtr<COMClass> GetWrapper(const ClientIdentityPtr& identity) {
        if (!m_accepting)
            return nullptr;
        for (const ComPtr<COMClass>& wrapper : GetLiveWrappers())
            if (wrapper->GetIdentity() == identity)
                return wrapper;

        auto wrapper = MakeObject<COMClass>();
        wrapper->SetIdentity(identity);
        wrapper->Attach(&m_content);
        m_wrappers.push_back({wrapper.Get(), VeskCOMUtil::COMWeakPtr(wrapper.template As<IUnknown>().Get())});
        return wrapper;
    }

    /// In the order of their making. To fire an event, go through them and skip those that a sink has got detached.
    std::vector<ComPtr<COMClass>> GetLiveWrappers() {
        std::erase_if(m_wrappers, [](const PersonalizedWrapperStorage& storage) { return storage.weak.IsExpired(); });

        std::vector<ComPtr<COMClass>> live;
        for (const PersonalizedWrapperStorage& storage : m_wrappers)
            live.emplace_back(static_cast<COMClass*>(storage.wrapper));
        return live;
    }

    /// Detaches every wrapper, and makes no more.
    void DisconnectAll() {
        m_accepting = false;
        for (const PersonalizedWrapperStorage& storage : std::exchange(m_wrappers, {}))
            if (!storage.weak.IsExpired())
                storage.wrapper->Detach();
    }

private:
    struct PersonalizedWrapperStorage {
        VeskPrivate::ICOMWrapper* wrapper;
        VeskCOMUtil::COMWeakPtr weak;
    };

    Content& m_content;
    bool m_accepting = true;
    std::vector<PersonalizedWrapperStorage> m_wrappers;
};
