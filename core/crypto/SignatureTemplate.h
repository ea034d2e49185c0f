#pragma once

#include <string>

/// Matches a signature line, one character at a time, against
///     <signature hash="$hash" cipher="$ciph" value="$sign"/>
/// and hands the values to a receiver. A mismatch throws Tesvil::exception.
class CSignatureTemplate {
public:
    class ISignInfoReceiver {
    public:
        virtual void AddToHash(char character) = 0;
        virtual void AddToCipher(char character) = 0;
        virtual void AddToSign(char character) = 0;

    protected:
        ~ISignInfoReceiver() = default;
    };

    /// The receiver must not be null, and must outlive the object.
    explicit CSignatureTemplate(ISignInfoReceiver* receiver);

    void Feed(char character);

private:
    using ValueAdder = void (ISignInfoReceiver::*)(char);

    void MatchTemplate(char character);

    ISignInfoReceiver* m_receiver;
    std::size_t m_position = 0;
    /// Where the value that is being read goes; null between values.
    ValueAdder m_value = nullptr;
};

/// The values of a signature line. Throws Tesvil::exception as soon as they cannot be "sha256", "rsa1024" and
/// hexadecimal digits.
class CSignatureInfo final : public CSignatureTemplate::ISignInfoReceiver {
public:
    void AddToHash(char character) override;
    void AddToCipher(char character) override;
    void AddToSign(char character) override;

    /// Throws unless all three are complete.
    void CheckComplete() const;
    const std::string& Sign() const { return m_sign; }

private:
    std::string m_hash;
    std::string m_cipher;
    std::string m_sign;
};
