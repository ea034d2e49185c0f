#pragma once

#include "platform/objects/Apartment.h"

/// Keeps COM initialised on the calling thread for the length of a block.
class ComInitializer {
public:
    explicit ComInitializer(DWORD model) : m_initialized(SUCCEEDED(CoInitializeEx(nullptr, model))) {}
    ComInitializer(const ComInitializer&) = delete;
    ComInitializer& operator=(const ComInitializer&) = delete;

    ~ComInitializer() {
        if (m_initialized)
            CoUninitialize();
    }

private:
    bool m_initialized;
};
