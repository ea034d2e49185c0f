#pragma once

#include <exception>
#include <string>

namespace tstd {

/// A failure that the user is told of.
class uexception : public std::exception {
public:
    explicit uexception(std::wstring text);

    const std::wstring& Text() const { return m_text; }
    /// The text in the system's code page.
    const char* what() const noexcept override { return m_narrow.c_str(); }

private:
    std::wstring m_text;
    std::string m_narrow;
};

/// Notes could not be written.
class umsgexception : public uexception {
public:
    using uexception::uexception;
};

} // namespace tstd

namespace LumoNotes {

/// A file of notes cannot be read, or is another city's.
class loadException : public tstd::uexception {
public:
    using uexception::uexception;
};

} // namespace LumoNotes
