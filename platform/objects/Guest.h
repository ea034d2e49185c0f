#pragma once

#include "platform/objects/Additions.h"
#include "platform/sync/Visit.h"

#include <atomic>
#include <map>
#include <mutex>

namespace Platform {

class GuestStandIn;

/// Code in the program's process that isn't the program's own: a plug-in. Neither side holds the other's objects, but
/// stand-ins for them: whatever crosses in arguments, answers and events is exchanged on its way, and is itself again
/// when it comes home. So each call of the guest's code passes here, and what it throws is that call's failure. The
/// program only finds interfaces that have a description (FindDescription), for no others can be guarded.
class Guest : public GuestCode {
public:
    /// Called for each exception of the guest, while that is being handled, with the member that has thrown it.
    using OnFailure = std::function<void(std::string_view member)>;

    explicit Guest(OnFailure onFailure, CountThread countThread = nullptr);

    /// What the program may hold and call instead of an object of the guest's; one of its own comes home.
    ComPtr<IUnknown> ForProgram(const ComPtr<IUnknown>& object) {
        return Exchange(object.Get(), IUnknown::kIid, Side::Program);
    }

    /// Whether a method of one of its objects has yet to return to the program; it may wait in the loop.
    bool IsBeingCalled() const { return m_calls[static_cast<int>(Side::Program)] != 0; }
    /// All its objects that the program holds, if a method or the procedure of a window or timer has yet to return: it
    /// may need them.
    std::vector<ComPtr<IUnknown>> GetObjectsInUse();

private:
    friend class GuestStandIn;
    friend class ExchangedArguments;
    friend class GuestAdditions;

    /// Who holds a stand-in.
    enum class Side { Program, Guest };

    /// For an interface of an object that the other side holds: what this side may hold.
    ComPtr<IUnknown> Exchange(IUnknown* face, const IID& iid, Side to);
    ComPtr<IUnknown> IdentityFor(IUnknown& face, Side from);
    /// Runs code of the side that doesn't hold the stand-in.
    HRESULT Enter(Side holder, std::string_view member, const std::function<HRESULT()>& call) noexcept;

    void Run(std::string_view what, const std::function<void()>& work) override;
    Additions* GetAdditions() const override { return m_additions; }

    const OnFailure m_onFailure;
    Additions* m_additions = nullptr;
    std::mutex m_mutex;
    std::map<IUnknown*, GuestStandIn*> m_standIns[2]; ///< By their objects' identities; each takes itself out.
    std::atomic<int> m_calls[2]{};                    ///< By who has called.
    std::atomic<int> m_procedures = 0;                ///< Those that run.
};

/// Notes what a guest adds to the program while this lives, and at the end takes back what it hasn't been told to
/// forget. For the UI thread, as all additions.
class GuestAdditions : public Additions {
public:
    explicit GuestAdditions(Guest& guest);
    ~GuestAdditions();

private:
    Guest& m_guest;
};

} // namespace Platform
