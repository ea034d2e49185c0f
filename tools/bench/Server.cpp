#include "api/host/server/VeskModule.h"
#include "tools/bench/Benchmark.h"
#include "tools/bench/Child.h"

#include <systemd/sd-bus.h>

namespace Bench {
namespace {

constexpr int kCheckCount = 50;
constexpr int kCallCount = 5000;

/// Blocking calls of the program, as any client makes them.
class Client {
public:
    using Reply = std::unique_ptr<sd_bus_message, sd_bus_message* (*)(sd_bus_message*)>;

    Client() { Require(sd_bus_open_user(&m_bus) >= 0, "can't reach the bus"); }
    ~Client() { sd_bus_flush_close_unref(m_bus); }

    /// Null for an error.
    Reply Call(const char* path, const char* interface, const char* member) const {
        sd_bus_message* reply = nullptr;
        sd_bus_call_method(m_bus, VeskModule::kBusName, path, interface, member, nullptr, &reply, "");
        return {reply, sd_bus_message_unref};
    }

private:
    sd_bus* m_bus = nullptr;
};

void MeasureRegistration() {
    const auto run = [] { ThrowIfFailed(VeskModule::Instance().RegisterCOMServer()); };
    Samples writing, checking;
    writing.Measure(run);
    for (int round = 0; round < kCheckCount; ++round)
        checking.Measure(run);
    ThrowIfFailed(VeskModule::Instance().UnregisterCOMServer());

    Report("first registration", writing);
    Report("registration check", checking, 20);
}

void MeasureCalls() {
    const SessionBus bus;
    const Child program({ProgramPath(), "-Embedding"});
    const Client client;

    const auto ping = [&] { return client.Call("/", "org.freedesktop.DBus.Peer", "Ping") != nullptr; };
    Await(ping);
    const Client::Reply made = client.Call("/", "Objects.IServer", "CreateInstance");
    HRESULT result = E_FAIL;
    const char* root = nullptr;
    Require(made && sd_bus_message_read(made.get(), "uo", &result, &root) > 0 && result == S_OK, "no root object");

    Samples calls, pings;
    for (int round = 0; round < kCallCount; ++round) {
        calls.Measure([&] { Require(!!client.Call(root, "VeskCore.IVesk", "get_IssueDate"), "a call failed"); });
        pings.Measure(ping);
    }
    Report("a call over the bus (aim: half as fast)", calls, "the bus's own ping of the program", pings);
}

void MeasureServer(const City&) {
    MeasureRegistration();
    MeasureCalls();
}

const Benchmark kServer("server", MeasureServer);

} // namespace
} // namespace Bench
