#include "platform/net/NtlmLogon.h"

#include "platform/programs/LateLibrary.h"

#include <gssapi/gssapi.h>

namespace {

/// 1.3.6.1.4.1.311.2.2.10
char ntlmOidBytes[] = "\x2b\x06\x01\x04\x01\x82\x37\x02\x02\x0a";
gss_OID_desc ntlmMechanism{sizeof ntlmOidBytes - 1, ntlmOidBytes};

struct GssLibrary {
    const Platform::LateLibrary library{"libgssapi_krb5.so.2"};
    decltype(&gss_import_name) importName = library["gss_import_name"];
    decltype(&gss_release_name) releaseName = library["gss_release_name"];
    decltype(&gss_init_sec_context) initContext = library["gss_init_sec_context"];
    decltype(&gss_delete_sec_context) deleteContext = library["gss_delete_sec_context"];
    decltype(&gss_release_buffer) releaseBuffer = library["gss_release_buffer"];
    gss_OID* hostBasedService = library["GSS_C_NT_HOSTBASED_SERVICE"];
};

const GssLibrary& Gss() {
    static const GssLibrary gss;
    return gss;
}

} // namespace

struct NtlmLogon::State {
    gss_name_t target = GSS_C_NO_NAME;
    gss_ctx_id_t context = GSS_C_NO_CONTEXT;
};

NtlmLogon::NtlmLogon(const std::string& host) : m_state(std::make_unique<State>()) {
    std::string service = "HTTP@" + host;
    gss_buffer_desc name{service.size(), service.data()};
    OM_uint32 detail = 0;
    Gss().importName(&detail, &name, *Gss().hostBasedService, &m_state->target);
}

NtlmLogon::~NtlmLogon() {
    OM_uint32 detail = 0;
    Gss().deleteContext(&detail, &m_state->context, GSS_C_NO_BUFFER);
    Gss().releaseName(&detail, &m_state->target);
}

std::optional<std::string> NtlmLogon::NextMessage(std::string_view challenge) {
    std::string received(challenge);
    gss_buffer_desc input{received.size(), received.data()}, output{};
    OM_uint32 detail = 0;
    const OM_uint32 status =
        Gss().initContext(&detail, GSS_C_NO_CREDENTIAL, &m_state->context, m_state->target, &ntlmMechanism, 0,
                          GSS_C_INDEFINITE, GSS_C_NO_CHANNEL_BINDINGS, &input, nullptr, &output, nullptr, nullptr);

    std::optional<std::string> message;
    if (!GSS_ERROR(status) && output.length > 0)
        message.emplace(static_cast<const char*>(output.value), output.length);
    Gss().releaseBuffer(&detail, &output);
    return message;
}
