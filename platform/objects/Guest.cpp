#include "platform/objects/Guest.h"

#include "platform/objects/SafeArray.h"
#include "platform/objects/remote/RemoteObject.h"

#include <array>

namespace Platform {
namespace {

bool HoldsObjects(const VARIANT& value) {
    if (value.vt == VT_UNKNOWN || value.vt == VT_DISPATCH)
        return value.punkVal != nullptr;
    if (!(value.vt & VT_ARRAY) || !value.parray)
        return false;
    const VARTYPE elements = value.vt ^ VT_ARRAY;
    if (elements != VT_VARIANT)
        return elements == VT_UNKNOWN || elements == VT_DISPATCH;
    for (std::size_t index = 0; index < ElementCount(*value.parray); ++index)
        if (HoldsObjects(PeekElement(*value.parray, index)))
            return true;
    return false;
}

} // namespace

/// Stands for an object of one side on the other.
class GuestStandIn final : public RemoteObject {
public:
    using Side = Guest::Side;

    GuestStandIn(std::shared_ptr<Guest> guest, Side holder, ComPtr<IUnknown> object)
        : m_guest(std::move(guest)), m_holder(holder), m_object(std::move(object)) {}

    ~GuestStandIn() override {
        {
            const std::lock_guard lock(m_guest->m_mutex);
            auto& standIns = m_guest->m_standIns[static_cast<int>(m_holder)];
            const auto found = standIns.find(m_object.Get());
            if (found != standIns.end() && found->second == this)
                standIns.erase(found);
        }
        Enter("Release", [this] {
            m_targets.clear();
            m_object = nullptr;
            return S_OK;
        });
    }

    /// Whether its object belongs to this guest or, for a guest who may have got it in another city, to the program.
    bool IsAtHome(const Guest& guest, Side side) const {
        return m_holder != side && (side == Side::Program || m_guest.get() == &guest);
    }

    /// An interface of the object itself, for its own side.
    ComPtr<IUnknown> GetObject(const IID& iid) {
        if (iid == IUnknown::kIid)
            return m_object;
        ComPtr<IUnknown> face;
        Enter("QueryInterface",
              [&] { return m_object->QueryInterface(iid, reinterpret_cast<void**>(face.Receive())); });
        return face;
    }

    HRESULT QueryInterface(const IID& iid, void** result) override {
        if (!result)
            return E_POINTER;
        *result = nullptr;
        if (iid == IUnknown::kIid) {
            *result = ComPtr<IUnknown>(this).Detach();
            return S_OK;
        }
        ComPtr<IUnknown> face;
        const HRESULT answer = Find(iid, m_holder, face);
        *result = face.Detach();
        return answer;
    }

    /// Nothing guards calls through an interface that has no description. The program makes none; a guest may have
    /// agreed on one with another.
    HRESULT Find(const IID& iid, Side asker, ComPtr<IUnknown>& face) {
        if (asker == Side::Program && !FindDescription(iid))
            return E_NOINTERFACE;
        ComPtr<IUnknown> target;
        const HRESULT answer = Enter("QueryInterface", [&] {
            auto* others = asker == Side::Guest ? dynamic_cast<GuestStandIn*>(m_object.Get()) : nullptr;
            return others ? others->Find(iid, asker, target)
                          : m_object->QueryInterface(iid, reinterpret_cast<void**>(target.Receive()));
        });
        if (FAILED(answer) || !target)
            return FAILED(answer) ? answer : E_NOINTERFACE;
        face = FaceOf(target, iid);
        return answer;
    }

    /// The stand-in for this interface of the object; the interface itself when nothing describes it.
    ComPtr<IUnknown> FaceOf(const ComPtr<IUnknown>& target, const IID& iid) {
        if (iid == IUnknown::kIid)
            return this;
        const std::lock_guard lock(m_mutex);
        const auto known = std::ranges::find(m_targets, iid, [](const Target& each) { return each.type->guid; });
        if (known != m_targets.end())
            return known->standIn;

        const TypeInfo* type = FindDescription(iid);
        if (!type || !type->makeProxy)
            return target;
        return m_targets.emplace_back(type, target, &Assume(*type)).standIn;
    }

    HRESULT Forward(const TypeInfo& type, const MemberInfo& member, void* const* arguments) override;

    HRESULT Call(const TypeInfo& type, const MemberInfo& event, CallValues& values) override {
        const auto exchange = [this](Side to) {
            return [this, to](IUnknown& object) { return m_guest->Exchange(&object, IUnknown::kIid, to); };
        };
        ReplaceObjects(values, exchange(Opposite()));
        const HRESULT result = Enter(event.name, [&] { return RunMember(*m_object.Get(), type, event, values); });
        ReplaceObjects(values, exchange(m_holder));
        return result;
    }

    std::vector<Additions*> GetOwnersAdditions() override {
        auto* remote = m_holder == Side::Program ? dynamic_cast<RemoteObject*>(m_object.Get()) : nullptr;
        std::vector<Additions*> all = remote ? remote->GetOwnersAdditions() : std::vector<Additions*>();
        if (m_holder == Side::Program && m_guest->m_additions)
            all.push_back(m_guest->m_additions);
        return all;
    }

private:
    struct Target {
        const TypeInfo* type;
        ComPtr<IUnknown> face;
        IUnknown* standIn;
    };

    Side Opposite() const { return m_holder == Side::Program ? Side::Guest : Side::Program; }

    template <class Call>
    HRESULT Enter(std::string_view member, const Call& call) noexcept {
        std::atomic<int>& calls = m_guest->m_calls[static_cast<int>(m_holder)];
        ++calls;
        const HRESULT result =
            m_guest->Enter(m_holder, member, std::cref(call)); // a copy would take memory at each call
        --calls;
        return result;
    }

    bool Has(const TypeInfo&) override { return true; }

    /// It lasts as long as this.
    IUnknown* TargetOf(const TypeInfo& type) {
        const std::lock_guard lock(m_mutex);
        return std::ranges::find(m_targets, &type, &Target::type)->face.Get();
    }

    const std::shared_ptr<Guest> m_guest;
    const Side m_holder;
    ComPtr<IUnknown> m_object;
    std::mutex m_mutex;
    std::vector<Target> m_targets;
};

/// The arguments of one call as the other side gets them.
class ExchangedArguments {
public:
    using Side = Guest::Side;

    ExchangedArguments(Guest& guest, const MemberInfo& member, void* const* arguments, Side holder)
        : m_guest(guest), m_parameters(member.parameters), m_arguments(arguments), m_holder(holder) {
        if (m_parameters.size() > m_addresses.size())
            throw _com_error(DISP_E_BADPARAMCOUNT);
        const Side other = holder == Side::Program ? Side::Guest : Side::Program;
        for (std::size_t index = 0; index < m_parameters.size(); ++index) {
            m_addresses[index] = arguments[index];
            m_parameters[index].isOut ? Clear(index) : Send(index, other);
        }
    }

    void* const* GetAddresses() const { return m_addresses.data(); }

    /// What came out goes to the holder. A failed call has no results.
    void GiveResults(HRESULT result) {
        for (std::size_t index = 0; index < m_parameters.size(); ++index) {
            void* const place = m_parameters[index].isOut ? *static_cast<void**>(m_arguments[index]) : nullptr;
            if (place)
                Return(m_parameters[index], place, SUCCEEDED(result));
        }
    }

private:
    /// So that a call which fails before it stores its result leaves nothing to exchange.
    void Clear(std::size_t index) {
        void* const place = *static_cast<void**>(m_arguments[index]);
        if (place && m_parameters[index].type == VT_UNKNOWN)
            *static_cast<IUnknown**>(place) = nullptr;
        else if (place && m_parameters[index].type == VT_VARIANT)
            VariantInit(static_cast<VARIANT*>(place));
    }

    void Send(std::size_t index, Side to) {
        const ParameterInfo& parameter = m_parameters[index];
        if (parameter.type == VT_UNKNOWN) {
            Exchanged& exchanged = m_exchanged[index].emplace();
            exchanged.object = m_guest.Exchange(*static_cast<IUnknown**>(m_arguments[index]), parameter.iid, to);
            exchanged.face = exchanged.object.Get();
            m_addresses[index] = &exchanged.face;
        } else if (parameter.type == VT_VARIANT) {
            const VARIANT& value = *static_cast<const VARIANT*>(m_arguments[index]);
            if (!HoldsObjects(value))
                return;
            Exchanged& exchanged = m_exchanged[index].emplace();
            exchanged.value = Crossed(value, to);
            m_addresses[index] = static_cast<VARIANT*>(&exchanged.value);
        }
    }

    void Return(const ParameterInfo& parameter, void* place, bool succeeded) {
        if (parameter.type == VT_UNKNOWN) {
            ComPtr<IUnknown> object;
            *object.Receive() = *static_cast<IUnknown**>(place);
            const auto exchanged = succeeded ? m_guest.Exchange(object.Get(), parameter.iid, m_holder) : nullptr;
            *static_cast<IUnknown**>(place) = ComPtr<IUnknown>(exchanged).Detach();
        } else if (parameter.type == VT_VARIANT && HoldsObjects(*static_cast<VARIANT*>(place))) {
            Variant value;
            *value.Receive() = *static_cast<VARIANT*>(place);
            *static_cast<VARIANT*>(place) = Crossed(value, m_holder).Detach();
        }
    }

    Variant Crossed(const VARIANT& value, Side to) {
        CallValues values{value};
        ReplaceObjects(values, [&](IUnknown& object) { return m_guest.Exchange(&object, IUnknown::kIid, to); });
        return std::move(values.front());
    }

    struct Exchanged {
        ComPtr<IUnknown> object;
        IUnknown* face = nullptr;
        Variant value;
    };
    static constexpr std::size_t kMostParameters = 12;

    Guest& m_guest;
    const std::span<const ParameterInfo> m_parameters;
    void* const* const m_arguments;
    const Side m_holder;
    std::array<void*, kMostParameters> m_addresses{};
    std::array<std::optional<Exchanged>, kMostParameters> m_exchanged; ///< Empty for what passes as it is.
};

HRESULT GuestStandIn::Forward(const TypeInfo& type, const MemberInfo& member, void* const* arguments) {
    IUnknown* const target = TargetOf(type);
    ExchangedArguments exchanged(*m_guest, member, arguments, m_holder);
    const HRESULT result = Enter(member.name, [&] { return member.call(target, exchanged.GetAddresses()); });
    exchanged.GiveResults(result);
    return result;
}

Guest::Guest(OnFailure onFailure, CountThread countThread)
    : GuestCode(std::move(countThread)), m_onFailure(std::move(onFailure)) {}

void Guest::Run(std::string_view what, const std::function<void()>& work) {
    ++m_procedures;
    Enter(Side::Program, what, [&work] { return work(), S_OK; });
    --m_procedures;
}

std::vector<ComPtr<IUnknown>> Guest::GetObjectsInUse() {
    std::vector<ComPtr<IUnknown>> objects;
    const std::lock_guard lock(m_mutex);
    if (m_procedures != 0 || IsBeingCalled())
        for (const auto& [object, standIn] : m_standIns[static_cast<int>(Side::Program)])
            if (standIn->TryAddRef())
                *objects.emplace_back().Receive() = standIn;
    return objects;
}

HRESULT Guest::Enter(Side holder, std::string_view member, const std::function<HRESULT()>& call) noexcept {
    const VisitScope scope({this, holder == Side::Guest});
    try {
        return call();
    } catch (...) {
        if (holder == Side::Program && m_onFailure)
            m_onFailure(member);
        return FAILED(CaughtResult()) ? CaughtResult() : E_FAIL;
    }
}

ComPtr<IUnknown> Guest::IdentityFor(IUnknown& face, Side from) {
    ComPtr<IUnknown> identity;
    Enter(from == Side::Guest ? Side::Program : Side::Guest, "QueryInterface",
          [&] { return face.QueryInterface(IUnknown::kIid, reinterpret_cast<void**>(identity.Receive())); });
    return identity ? identity : &face;
}

ComPtr<IUnknown> Guest::Exchange(IUnknown* face, const IID& iid, Side to) {
    if (!face)
        return nullptr;
    const Side from = to == Side::Program ? Side::Guest : Side::Program;
    const ComPtr<IUnknown> identity = IdentityFor(*face, from);
    if (auto* known = dynamic_cast<GuestStandIn*>(identity.Get()); known && known->IsAtHome(*this, to))
        return known->GetObject(iid);

    ComPtr<GuestStandIn> standIn;
    {
        const std::lock_guard lock(m_mutex);
        GuestStandIn*& known = m_standIns[static_cast<int>(to)][identity.Get()];
        if (!known || !known->TryAddRef())
            known = new GuestStandIn(std::static_pointer_cast<Guest>(shared_from_this()), to, identity);
        *standIn.Receive() = known;
    }
    return standIn->FaceOf(face, iid);
}

GuestAdditions::GuestAdditions(Guest& guest) : m_guest(guest) {
    guest.m_additions = this;
}

GuestAdditions::~GuestAdditions() {
    m_guest.m_additions = nullptr;
    TakeBack();
}

} // namespace Platform
