#pragma once

#include <string>

namespace Platform {

/// A library that is loaded when its work is first needed, and then stays. A program that is linked with it would load
/// it at each start, together with all that it needs itself.
class LateLibrary {
public:
    /// A function, whatever its type, or an object.
    struct Symbol {
        template <class Type>
        operator Type*() const {
            return reinterpret_cast<Type*>(address);
        }

        void* address;
    };

    /// By its path, or the name that it has for the linker, as "libz.so.1". Throws std::runtime_error when there is
    /// none, as does the search for a symbol.
    explicit LateLibrary(const char* name);

    Symbol operator[](const char* symbol) const;

private:
    void* m_library;
};

/// One of ours, as "display" for "libvesk-display.so". They lie beside that of the platform. It is made when the
/// program starts, and keeps the file: an update may put one in its place that doesn't fit this platform.
class OwnLateLibrary {
public:
    explicit OwnLateLibrary(const std::string& name);

    /// Throws like LateLibrary.
    LateLibrary Load() const;

private:
    std::string m_path;
    int m_file; ///< Stays open.
};

} // namespace Platform
