#pragma once

#include <mutex>

namespace VeskData {

/// An answer of a shared table that its first caller works out, on whichever thread. A failure keeps nothing.
template <class T>
class computed_once {
public:
    template <class Function>
    const T& get(Function compute) const {
        std::call_once(m_once, [&] { m_value = compute(); });
        return m_value;
    }

private:
    mutable std::once_flag m_once;
    mutable T m_value{};
};

} // namespace VeskData
