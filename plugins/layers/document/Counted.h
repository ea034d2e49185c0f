#pragma once

namespace LumoLayer {

/// One more while it lives.
class Counted {
public:
    explicit Counted(int& count) : m_count(++count) {}
    ~Counted() { --m_count; }
    Counted(const Counted&) = delete;
    Counted& operator=(const Counted&) = delete;

private:
    int& m_count;
};

} // namespace LumoLayer
