#pragma once

#include "platform/Types.h"
#include "update/http/up_server_descr.h"
#include "update/protocol/ProtocolVersion.h"

namespace UpdateUtil {

/// Packs the usage statistics that wait, and sends them by the request of the server's protocol. False when the server
/// has fallen silent: a refusal is an answer. What has not arrived stays for a later run. Each package is tried once
/// and nothing is thrown, since a server that takes no statistics is as good for updates as any.
bool SendStatistics(const AtlHttpClient::up_server_descr& server, UpdateServerLib::ProtocolVersion protocol,
                    HANDLE stopEvent);

} // namespace UpdateUtil
