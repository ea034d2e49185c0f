#include "platform/net/TlsClient.h"

#include "platform/programs/LateLibrary.h"

#include <openssl/err.h>
#include <openssl/ssl.h>
#include <openssl/x509_vfy.h>

namespace {

constexpr int kPiece = 16 << 10;

struct SslLibrary {
    const Platform::LateLibrary library{"libssl.so.3"};
    decltype(&TLS_client_method) clientMethod = library["TLS_client_method"];
    decltype(&SSL_CTX_new) newContext = library["SSL_CTX_new"];
    decltype(&SSL_CTX_free) freeContext = library["SSL_CTX_free"];
    decltype(&SSL_CTX_set_default_verify_paths) trustSystem = library["SSL_CTX_set_default_verify_paths"];
    decltype(&SSL_new) newSession = library["SSL_new"];
    decltype(&SSL_free) freeSession = library["SSL_free"];
    decltype(&SSL_set_verify) setVerify = library["SSL_set_verify"];
    decltype(&SSL_get0_param) getParameters = library["SSL_get0_param"];
    decltype(&SSL_set1_host) setHost = library["SSL_set1_host"];
    decltype(&SSL_ctrl) control = library["SSL_ctrl"];
    decltype(&SSL_set_bio) setBuffers = library["SSL_set_bio"];
    decltype(&SSL_connect) connect = library["SSL_connect"];
    decltype(&SSL_read) read = library["SSL_read"];
    decltype(&SSL_write) write = library["SSL_write"];
    decltype(&SSL_get_error) getError = library["SSL_get_error"];
    // Of libcrypto, which comes with it
    decltype(&ERR_clear_error) clearErrors = library["ERR_clear_error"];
    decltype(&X509_VERIFY_PARAM_set1_ip_asc) setAddress = library["X509_VERIFY_PARAM_set1_ip_asc"];
    decltype(&BIO_new) newBuffer = library["BIO_new"];
    decltype(&BIO_s_mem) inMemory = library["BIO_s_mem"];
    decltype(&BIO_read) takeFrom = library["BIO_read"];
    decltype(&BIO_write) putInto = library["BIO_write"];
};

const SslLibrary& Library() {
    static const SslLibrary library;
    return library;
}

} // namespace

/// It never touches the socket: bytes pass through two buffers, which the session owns.
struct TlsClient::State {
    SSL_CTX* context = Library().newContext(Library().clientMethod());
    SSL* session = Library().newSession(context);
    BIO* received = Library().newBuffer(Library().inMemory());
    BIO* toSend = Library().newBuffer(Library().inMemory());

    ~State() {
        Library().freeSession(session);
        Library().freeContext(context);
    }
};

TlsClient::TlsClient(Socket& socket, const std::string& host) : m_socket(socket), m_state(std::make_unique<State>()) {
    SSL* session = m_state->session;
    Library().trustSystem(m_state->context);
    Library().setBuffers(session, m_state->received, m_state->toSend);
    Library().setVerify(session, SSL_VERIFY_PEER, nullptr);
    if (Library().setAddress(Library().getParameters(session), host.c_str()) == 1)
        return;
    Library().setHost(session, host.c_str());
    std::string name = host;
    Library().control(session, SSL_CTRL_SET_TLSEXT_HOSTNAME, TLSEXT_NAMETYPE_host_name, name.data());
}

TlsClient::~TlsClient() = default;

bool TlsClient::Begin(const SocketWait& wait) {
    return Perform([this] { return Library().connect(m_state->session); }, wait).value_or(0) > 0;
}

bool TlsClient::Send(std::string_view bytes, const SocketWait& wait) {
    while (!bytes.empty()) {
        const std::string_view piece = bytes.substr(0, kPiece);
        const int size = static_cast<int>(piece.size());
        if (Perform([&] { return Library().write(m_state->session, piece.data(), size); }, wait).value_or(0) != size)
            return false;
        bytes.remove_prefix(piece.size());
    }
    return true;
}

std::optional<std::size_t> TlsClient::Receive(std::span<char> buffer, const SocketWait& wait) {
    const int size = static_cast<int>(std::min<std::size_t>(buffer.size(), kPiece));
    return Perform([&] { return Library().read(m_state->session, buffer.data(), size); }, wait);
}

/// Repeats a step until it has got from the peer what it needs. 0 when the peer has ended in order.
std::optional<int> TlsClient::Perform(const std::function<int()>& step, const SocketWait& wait) {
    for (;;) {
        Library().clearErrors(); // those of others on this thread
        const int result = step();
        const int error = result > 0 ? SSL_ERROR_NONE : Library().getError(m_state->session, result);
        if (!SendPending(wait))
            return std::nullopt;
        if (error == SSL_ERROR_NONE || error == SSL_ERROR_ZERO_RETURN)
            return std::max(result, 0);
        if (error != SSL_ERROR_WANT_READ || !ReceiveMore(wait))
            return std::nullopt;
    }
}

bool TlsClient::SendPending(const SocketWait& wait) {
    char bytes[kPiece];
    for (int size; (size = Library().takeFrom(m_state->toSend, bytes, kPiece)) > 0;)
        if (!m_socket.Send({bytes, static_cast<std::size_t>(size)}, wait))
            return false;
    return true;
}

bool TlsClient::ReceiveMore(const SocketWait& wait) {
    char bytes[kPiece];
    const int size = static_cast<int>(m_socket.Receive(bytes, wait).value_or(0));
    return size > 0 && Library().putInto(m_state->received, bytes, size) == size;
}
