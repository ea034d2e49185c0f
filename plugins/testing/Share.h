#pragma once

#include "api/idl/BaseView.h"
#include "api/idl/Factory.h"
#include "api/idl/Root.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"
#include "plugins/testing/Settings.h"

#include <functional>
#include <memory>

namespace TestPlugin {

/// What the plug-in throws. It is of no standard type: the program has to bear any.
struct Mishap {};

/// What the shares of one plug-in object have in common. It outlives them.
struct Host {
    ComPtr<VeskCore::IVesk> root;
    ComPtr<VeskCore::IBaseViewThread> view;
    ComPtr<VeskCore::IBaseViewFrame2> frame;
    ComPtr<VeskCore::IVeskObjectFactory2> factory;
    Settings settings;

    /// For a share that shows what has happened.
    std::function<void(const std::wstring& event)> onNote;

    /// Writes the event to the journal, and passes it to onNote.
    void Note(const std::wstring& event) const;
};

/// One subject that the plug-in tries out. It is made from the Host in Initialize, if the setting "shares" names it.
class Share {
public:
    virtual ~Share() = default;
    /// Takes back what it has added to the view. It is destroyed right after.
    virtual void Terminate() {}
};

/// Waits for 8 s, as for a server, when the setting "waits" names the call, and until StopThreads when "stays" does;
/// destroys the city's window when "destroys" does.
void Linger(const wchar_t* call);
void StopThreads();

using ShareMaker = std::unique_ptr<Share> (*)(Host& host);
std::map<std::wstring, ShareMaker>& KnownShares();

/// In a share's source:   const ShareRegistration<MapShare> registration(L"map");
template <class Class>
struct ShareRegistration {
    explicit ShareRegistration(const wchar_t* name) {
        KnownShares()[name] = [](Host& host) -> std::unique_ptr<Share> { return std::make_unique<Class>(host); };
    }
};

} // namespace TestPlugin
