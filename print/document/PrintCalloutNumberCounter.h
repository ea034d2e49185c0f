#pragma once

#include <string>

/// Numbers the callouts that have only a number on the printed map.
class PrintCalloutNumberCounter {
public:
    void Reset() { m_number = 0; }
    std::wstring Next() { return std::to_wstring(++m_number); }

private:
    int m_number = 0;
};
