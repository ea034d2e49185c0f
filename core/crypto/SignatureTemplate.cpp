#include "core/crypto/SignatureTemplate.h"

#include "core/Exceptions.h"

#include <cctype>

namespace {

constexpr std::string_view kTemplate = R"(<signature hash="$hash" cipher="$ciph" value="$sign"/>)";
constexpr std::size_t kPlaceholderLength = 5;
constexpr std::string_view kHash = "sha256";
constexpr std::string_view kCipher = "rsa1024";

constexpr char kBadHash[] = "Недопустимое значение алгоритма хэширования";
constexpr char kBadCipher[] = "Недопустимое значение алгоритма шифрования";
constexpr char kBadSign[] = "Недопустимое значение подписи";

void Require(bool condition, const char* problem) {
    if (!condition)
        throw Tesvil::exception(problem);
}

auto AdderFor(std::string_view placeholder) {
    using Receiver = CSignatureTemplate::ISignInfoReceiver;
    if (placeholder == "$hash")
        return &Receiver::AddToHash;
    if (placeholder == "$ciph")
        return &Receiver::AddToCipher;
    if (placeholder == "$sign")
        return &Receiver::AddToSign;
    throw Tesvil::exception("Неправильный шаблон подписи: " + std::string(kTemplate));
}

} // namespace

CSignatureTemplate::CSignatureTemplate(ISignInfoReceiver* receiver) : m_receiver(receiver) {
    Require(receiver,
            "Нулевой указатель ISignInfoReceiver* sign_info_ptr в вызове CSignatureTemplate::CSignatureTemplate( )");
}

void CSignatureTemplate::Feed(char character) {
    if (character == '"')
        m_value = nullptr;
    if (!m_value)
        MatchTemplate(character);
    if (m_value)
        (m_receiver->*m_value)(character);
}

void CSignatureTemplate::MatchTemplate(char character) {
    Require(m_position < kTemplate.size(), "Неправильная сигнатура (выход за границы шаблона)");
    if (kTemplate[m_position] == '$') {
        m_value = AdderFor(kTemplate.substr(m_position, kPlaceholderLength));
        m_position += kPlaceholderLength;
        return;
    }
    Require(character == kTemplate[m_position++], "Неправильная сигнатура (несовпадение с шаблоном)");
}

void CSignatureInfo::AddToHash(char character) {
    Require(kHash.starts_with(m_hash += character), kBadHash);
}

void CSignatureInfo::AddToCipher(char character) {
    Require(kCipher.starts_with(m_cipher += character), kBadCipher);
}

void CSignatureInfo::AddToSign(char character) {
    Require(std::isxdigit(static_cast<unsigned char>(character)), kBadSign);
    m_sign += character;
}

void CSignatureInfo::CheckComplete() const {
    Require(m_hash == kHash, kBadHash);
    Require(m_cipher == kCipher, kBadCipher);
    Require(!m_sign.empty(), kBadSign);
}
