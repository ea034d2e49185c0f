#pragma once

#include <stdexcept>
#include <string>

namespace Tesvil {

/// The common error type.
class exception : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

} // namespace Tesvil

namespace tstd {

/// An error with a wide message.
class uexception : public std::exception {
public:
    /// The message in the ANSI code page; valid as long as the object.
    const char* what() const noexcept override;
    virtual const std::wstring& message() const noexcept = 0;

private:
    mutable std::string m_narrow;
};

class umsgexception : public uexception {
public:
    explicit umsgexception(std::wstring message) : m_message(std::move(message)) {}
    const std::wstring& message() const noexcept override { return m_message; }

private:
    std::wstring m_message;
};

} // namespace tstd
