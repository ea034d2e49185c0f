#pragma once

#include "api/idl/Database.h"

namespace VeskHidden {

/// Lets whoever opens the tree of rubrics decide which of the third level may be chosen.
struct IRubricatorController : IUnknown {
    static constexpr IID kIid{0x4D98068D, 0x1BD6, 0x4FD2, {0xB4, 0x29, 0xDA, 0x6D, 0x55, 0x43, 0x0C, 0x12}};

    virtual HRESULT IsRubricAvailable(VeskCore::IDataRow* rubric, VARIANT_BOOL* available) = 0;
};

} // namespace VeskHidden
