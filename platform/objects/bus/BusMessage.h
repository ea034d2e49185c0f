#pragma once

#include "platform/objects/remote/CallValues.h"

#include <string>
#include <systemd/sd-bus.h>

// Values as the bus carries them: api/idl/BUS.md has the table.

namespace Platform {

using BusMessage = std::shared_ptr<sd_bus_message>;

/// Takes over the reference.
BusMessage OwnMessage(sd_bus_message* message);

/// What a caller is told when its message makes no sense. The name is one of the bus's standard errors.
class BusError : public _com_error {
public:
    BusError(const char* name, std::string text);

    const char* name;
    std::string text;
};

/// Passes on the result of an sd-bus call; throws BusError for a failure.
int CheckBus(int result);

/// How objects become paths in the talk with one peer. Null is never asked about.
class ObjectPaths {
public:
    virtual std::string PathOf(IUnknown& object) = 0;
    /// The id is that of the interface which the object is declared to have.
    virtual ComPtr<IUnknown> ObjectAt(const std::string& path, const IID& iid) = 0;

protected:
    ~ObjectPaths() = default;
};

enum class Direction { In, Out };

char WireType(const ParameterInfo& parameter);
std::string Signature(const MemberInfo& member, Direction direction);

/// These handle the parameters of one direction. An empty value is written as the zero of its type. A handle, which
/// only a VARIANT may hold here, throws E_NOTIMPL.
void WriteValues(sd_bus_message* message, const MemberInfo& member, Direction direction, const CallValues& values,
                 ObjectPaths& paths);
CallValues ReadValues(sd_bus_message* message, const MemberInfo& member, Direction direction, ObjectPaths& paths);

} // namespace Platform
