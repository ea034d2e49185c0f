#pragma once

#include <cstddef>
#include <cstdint>

// The template engine has no limits of its own, and a city file can bring templates.
namespace HtmlGen {

/// The engine frees a template by recursion from each tag to the next.
constexpr std::size_t kLongestTemplate = 256 << 10;

/// Tells when the calls since its making have taken too much of the stack.
class StackGuard {
public:
    bool IsTooDeep() const { return m_start - Position() > kMostStack; }

private:
    static constexpr std::intptr_t kMostStack = 256 << 10;

    static std::intptr_t Position() { return reinterpret_cast<std::intptr_t>(__builtin_frame_address(0)); }

    const std::intptr_t m_start = Position();
};

} // namespace HtmlGen
