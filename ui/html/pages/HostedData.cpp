#include "ui/html/pages/HostedData.h"

#include "ui/html/pages/ClearSilver.h"

#include <cstring>
#include <utility>

extern "C" {
HDF* __real_hdf_get_obj(HDF* parent, const char* path);
char* __real_hdf_get_value(HDF* parent, const char* path, const char* fallback);
NEOERR* __real_hdf_get_copy(HDF* parent, const char* path, char** value, const char* fallback);
NEOERR* __real_hdf_set_value(HDF* parent, const char* path, const char* value);
char* __real_hdf_obj_value(HDF* node);
HDF* __real_hdf_obj_child(HDF* node);
HDF* __real_hdf_obj_next(HDF* node);
}

namespace HtmlGen {
namespace {

constexpr std::size_t kMostBytesSet = 64 << 20;

/// A host may render another template while it answers.
thread_local HostedData* innermostData = nullptr;

} // namespace

HostedData::HostedData(Generator::ICallback& host) : m_host(host), m_outer(innermostData) {
    ThrowOnEngineError(hdf_init(&m_root));
    m_nodes[m_root] = {};
    innermostData = this;
}

HostedData::~HostedData() {
    innermostData = m_outer;
    hdf_destroy(&m_root);
}

HostedData* HostedData::Of(const HDF* node) {
    return node && innermostData && node->top == innermostData->m_root ? innermostData : nullptr;
}

template <class Work>
void HostedData::Guarded(Work work) noexcept {
    try {
        work();
    } catch (...) {
        if (!m_hostError)
            m_hostError = std::current_exception();
    }
}

void HostedData::FetchNode(HDF* parent, const char* path) noexcept {
    Guarded([&] {
        if (!path || !*path || !m_nodes.contains(parent))
            return;
        if (__real_hdf_get_obj(parent, path)) {
            FetchValue(MakeNode(parent, path));
            return;
        }
        const std::string name = FullName(parent, path);
        const std::string value = m_host.Value(name);
        if (value.empty() && m_host.Children(name).empty())
            return;
        HDF* const node = MakeNode(parent, path);
        m_nodes[node].valueFetched = true;
        if (!value.empty())
            ThrowOnEngineError(hdf_set_value(node, "", value.c_str()));
    });
}

void HostedData::FetchValue(HDF* node) noexcept {
    Guarded([&] {
        const auto state = m_nodes.find(node);
        // A value that is already there was set by the template.
        if (state == m_nodes.end() || std::exchange(state->second.valueFetched, true) || node->value)
            return;
        if (const std::string value = m_host.Value(state->second.name); !value.empty())
            ThrowOnEngineError(hdf_set_value(node, "", value.c_str()));
    });
}

HDF* HostedData::FirstChild(HDF* node) noexcept {
    const auto found = m_nodes.find(node);
    if (found == m_nodes.end())
        return __real_hdf_obj_child(node);
    NodeState& state = found->second;
    if (!std::exchange(state.childrenFetched, true))
        Guarded([&] { ListChildren(node, state); });
    return state.firstListed ? state.firstListed : __real_hdf_obj_child(node);
}

HDF* HostedData::NextSibling(HDF* node) const noexcept {
    const auto found = m_nodes.find(node);
    return found != m_nodes.end() && found->second.listed ? found->second.nextListed : __real_hdf_obj_next(node);
}

void HostedData::ListChildren(HDF* node, NodeState& state) {
    HDF** link = &state.firstListed;
    for (const std::string& name : m_host.Children(state.name)) {
        HDF* const child = MakeNode(node, name);
        NodeState& childState = m_nodes.at(child);
        if (std::exchange(childState.listed, true))
            continue;
        *link = child;
        link = &childState.nextListed;
    }
}

std::string HostedData::LoadFile(const char* name) noexcept {
    std::string text;
    Guarded([&] { text = m_host.LoadFile(name); });
    return text;
}

bool HostedData::MakeRoomFor(const char* value) noexcept {
    m_bytesSet += value ? std::strlen(value) : 0;
    return m_bytesSet <= kMostBytesSet;
}

bool HostedData::MayEvaluate(const char* value) noexcept {
    m_bytesEvaluated += value && std::strstr(value, "<?") ? std::strlen(value) : 0;
    return m_bytesEvaluated <= kLongestTemplate && !m_stack.IsTooDeep();
}

void HostedData::RethrowHostError() const {
    if (m_hostError)
        std::rethrow_exception(m_hostError);
}

HDF* HostedData::MakeNode(HDF* parent, const std::string& path) {
    HDF* node = nullptr;
    ThrowOnEngineError(hdf_get_node(parent, path.c_str(), &node));
    m_nodes.try_emplace(node, NodeState{FullName(parent, path)});
    return node;
}

std::string HostedData::FullName(const HDF* parent, const std::string& path) const {
    const std::string& parentName = m_nodes.at(parent).name;
    return parentName.empty() ? path : parentName + "." + path;
}

} // namespace HtmlGen

using HtmlGen::HostedData;

/// A name that no host knows reads as an empty text. With null the engine would also free a value that it only borrowed
/// when it adds the two.
static char* OrEmpty(char* value) {
    static char empty[] = "";
    return value ? value : empty;
}

// Each of these says which commands and functions of a template call it.
extern "C" {

/// "each", "with", "name", "subcount" and arguments of macros: the node of a name.
HDF* __wrap_hdf_get_obj(HDF* parent, const char* path) {
    if (HostedData* data = HostedData::Of(parent))
        data->FetchNode(parent, path);
    return __real_hdf_get_obj(parent, path);
}

/// "var" and all expressions: the value of a name.
char* __wrap_hdf_get_value(HDF* parent, const char* path, const char* fallback) {
    if (HostedData* data = HostedData::Of(parent))
        data->FetchNode(parent, path);
    return OrEmpty(__real_hdf_get_value(parent, path, fallback));
}

/// The same for a name that "each", "with" or a macro has given to a node.
char* __wrap_hdf_obj_value(HDF* node) {
    if (HostedData* data = HostedData::Of(node))
        data->FetchValue(node);
    return OrEmpty(__real_hdf_obj_value(node));
}

/// "each" and "subcount".
HDF* __wrap_hdf_obj_child(HDF* node) {
    HostedData* data = HostedData::Of(node);
    return data ? data->FirstChild(node) : __real_hdf_obj_child(node);
}

/// "each", "subcount" and "last".
HDF* __wrap_hdf_obj_next(HDF* node) {
    const HostedData* data = HostedData::Of(node);
    return data ? data->NextSibling(node) : __real_hdf_obj_next(node);
}

/// "evar", whose value is a template itself and may name itself again.
NEOERR* __wrap_hdf_get_copy(HDF* parent, const char* path, char** value, const char* fallback) {
    if (HostedData* data = HostedData::Of(parent);
        data && !data->MayEvaluate(__wrap_hdf_get_value(parent, path, nullptr)))
        return nerr_raise(NERR_OUTOFRANGE, "the value %s does not come to an end", path);
    return __real_hdf_get_copy(parent, path, value, fallback);
}

/// "set", with which a template can double a value again and again.
NEOERR* __wrap_hdf_set_value(HDF* parent, const char* path, const char* value) {
    if (HostedData* data = HostedData::Of(parent); data && !data->MakeRoomFor(value))
        return nerr_raise(NERR_OUTOFRANGE, "the template's values grow too large");
    return __real_hdf_set_value(parent, path, value);
}

} // extern "C"
