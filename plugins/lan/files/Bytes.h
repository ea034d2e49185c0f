#pragma once

#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

namespace LumoLan {

/// Reads from first to last. Throws std::runtime_error instead of going past the end.
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes) : m_left(bytes) {}

    std::string_view Take(std::size_t count) {
        if (count > m_left.size())
            throw std::runtime_error("the network file ends too early");
        const std::string_view taken = m_left.substr(0, count);
        m_left.remove_prefix(count);
        return taken;
    }

    template <class Number>
    Number Take() {
        static_assert(std::is_arithmetic_v<Number>);
        Number number;
        std::memcpy(&number, Take(sizeof number).data(), sizeof number);
        return number;
    }

    std::size_t Left() const { return m_left.size(); }

private:
    std::string_view m_left;
};

template <class Number>
void AppendNumber(std::string& bytes, Number number) {
    static_assert(std::is_arithmetic_v<Number>);
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}

} // namespace LumoLan
