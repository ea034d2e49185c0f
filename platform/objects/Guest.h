#pragma once

#include "platform/objects/Additions.h"
#include "platform/objects/Visit.h"

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string_view>

namespace Platform {

class GuestStandIn;

/// Code in the program's process that isn't the program's own: a plug-in. Neither side holds the other's objects, but
/// stand-ins for them: whatever crosses in arguments, answers and events is exchanged on its way, and is itself again
/// when it comes home. So each call of the guest's code passes here, and what it throws is that call's failure. The
/// program only finds interfaces that have a description (FindDescription), for no others can be guarded.
class Guest : public std::enable_shared_from_this<Guest> {
public:
    /// Called for each exception of the guest, while that is being handled, with the member that has thrown it.
    using OnFailure = std::function<void(std::string_view member)>;

    /// `threads` goes up by one for each thread that runs the guest's code, or the program's for him.
    explicit Guest(OnFailure onFailure, std::shared_ptr<char> threads = std::make_shared<char>());
    Guest(const Guest&) = delete;
    Guest& operator=(const Guest&) = delete;

    /// What the program may hold and call instead of an object of the guest's; one of its own comes home.
    ComPtr<IUnknown> ForProgram(const ComPtr<IUnknown>& object) {
        return Exchange(object.Get(), IUnknown::kIid, Side::Program);
    }

    /// Runs code of a guest's that isn't a method of an object; what it throws goes to him alone. Null is the program.
    template <class Work>
    static void RunFor(const std::shared_ptr<Guest>& owner, std::string_view what, const Work& work) {
        if (!owner || owner->IsRunning())
            work();
        else
            owner->Enter(Side::Program, what, [&work] { return work(), S_OK; });
    }

    /// The guest whose code is running on this thread; null for the program's.
    static std::shared_ptr<Guest> GetRunning();

    /// Those of the guest or client for whom the program is working on this thread; null when it works for itself.
    static Additions* GetCallersAdditions();

private:
    friend class GuestStandIn;
    friend class ExchangedArguments;
    friend class GuestAdditions;
    friend Visit ChangeVisit(Visit next);

    /// Who holds a stand-in.
    enum class Side { Program, Guest };

    /// For an interface of an object that the other side holds: what this side may hold.
    ComPtr<IUnknown> Exchange(IUnknown* face, const IID& iid, Side to);
    ComPtr<IUnknown> IdentityFor(IUnknown& face, Side from);
    /// Runs code of the side that doesn't hold the stand-in.
    HRESULT Enter(Side holder, std::string_view member, const std::function<HRESULT()>& call) noexcept;

    bool IsRunning() const;
    void CountThread(int change);

    const OnFailure m_onFailure;
    const std::shared_ptr<char> m_threads;
    Additions* m_additions = nullptr;
    std::mutex m_mutex;
    std::map<IUnknown*, GuestStandIn*> m_standIns[2]; ///< By their objects' identities; each takes itself out.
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
