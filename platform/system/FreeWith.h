#pragma once

namespace Platform {

/// The deleter of a std::unique_ptr to an object of a C library.
template <auto Free>
struct FreeWith {
    void operator()(auto* object) const { Free(object); }
};

} // namespace Platform
