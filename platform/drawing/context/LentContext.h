#pragma once

#include "platform/Types.h"

#include <memory>

namespace Platform {

/// For the time that a guest draws on a context. He finds the same objects, colours and modes there as every other,
/// with a transparent background of texts; only where he draws is the lender's: bitmap, clipping and mapping. At the
/// end all is as before, whatever he has left or taken. Nothing happens for a null context.
class LentContext {
public:
    explicit LentContext(HDC dc);
    LentContext(const LentContext&) = delete;
    LentContext& operator=(const LentContext&) = delete;
    ~LentContext();

private:
    struct Kept;

    const HDC m_dc;
    std::unique_ptr<Kept> m_kept;
};

} // namespace Platform
