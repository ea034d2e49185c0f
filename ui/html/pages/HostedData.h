#pragma once

#include "ui/html/pages/Generator.h"
#include "ui/html/pages/Limits.h"

#include <exception>
#include <string>
#include <unordered_map>

struct _hdf;

namespace HtmlGen {

/// A ClearSilver data tree that fills itself from a host as the engine reads it. The library has no hook for that, so
/// the linker routes the engine's reading calls here (see CMakeLists.txt).
class HostedData {
public:
    /// Throws Tesvil::exception when the tree cannot be made.
    explicit HostedData(Generator::ICallback& host);
    ~HostedData();
    HostedData(const HostedData&) = delete;
    HostedData& operator=(const HostedData&) = delete;

    _hdf* Root() const { return m_root; }

    /// The tree that the node belongs to, or null for one of another kind.
    static HostedData* Of(const _hdf* node);

    // These are called from C code: what the host throws is kept for RethrowHostError.

    /// Makes the node `path` below `parent`, if the host knows it.
    void FetchNode(_hdf* parent, const char* path) noexcept;
    void FetchValue(_hdf* node) noexcept;

    /// The children that the host lists, in its order, whatever lookups have made below the node before; when it lists
    /// none, those that the template has set.
    _hdf* FirstChild(_hdf* node) noexcept;
    _hdf* NextSibling(_hdf* node) const noexcept;

    std::string LoadFile(const char* name) noexcept;

    /// Counts a value that is to be stored; false once they add up to more than any page needs.
    bool MakeRoomFor(const char* value) noexcept;

    /// Counts a text that "evar" or "include" is about to read as a template; false once such texts nest too deeply or
    /// add up to more than a template may hold.
    bool MayEvaluate(const char* value) noexcept;

    void RethrowHostError() const;

private:
    struct NodeState {
        std::string name;
        bool valueFetched = false;
        bool childrenFetched = false;
        bool listed = false;
        _hdf* firstListed = nullptr;
        _hdf* nextListed = nullptr;
    };

    void ListChildren(_hdf* node, NodeState& state);
    _hdf* MakeNode(_hdf* parent, const std::string& path);
    std::string FullName(const _hdf* parent, const std::string& path) const;
    template <class Work>
    void Guarded(Work work) noexcept;

    Generator::ICallback& m_host;
    _hdf* m_root = nullptr;
    HostedData* m_outer;
    std::unordered_map<const _hdf*, NodeState> m_nodes;
    std::size_t m_bytesSet = 0;
    std::size_t m_bytesEvaluated = 0;
    StackGuard m_stack;
    std::exception_ptr m_hostError;
};

} // namespace HtmlGen
