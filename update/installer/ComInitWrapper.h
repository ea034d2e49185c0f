#pragma once

#include "platform/objects/Apartment.h"

/// Keeps COM initialised on the calling thread while it exists. A failure is logged, and the object exists all the
/// same.
class ComInitWrapper {
public:
    explicit ComInitWrapper(DWORD flags);
    ComInitWrapper(const ComInitWrapper&) = delete;
    ComInitWrapper& operator=(const ComInitWrapper&) = delete;
    virtual ~ComInitWrapper();

private:
    const HRESULT m_result;
};
