#pragma once

#include "data/file/part_directory.h"
#include "data/storage/table_base.h"

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

namespace VeskData {

/// The tables and indexes of one block of the data file, each built on first request. May be used from any thread.
class table_set {
public:
    explicit table_set(const Tesvil::file_view& part) : m_parts(part) {}

    /// The one table of that class, which lives as long as the set. Null when the file was made without it, or without
    /// a part that it needs. Raises an error that tells the user when it can't be read, for want of memory or because
    /// it is damaged; the next call tries again.
    template <class Table>
    const Table* get() const {
        return get<Table>(Table::part_name());
    }
    /// The same for a class that serves several tables, such as srv_alias_table_impl.
    template <class Table>
    const Table* get(std::string_view name) const {
        return static_cast<const Table*>(find_or_build(name, build<Table>));
    }

    /// Whether the file holds the table's part and those of all that it needs. Nothing is built.
    template <class Table>
    bool has() const {
        return is_available(Table::part_name());
    }
    bool is_available(std::string_view name) const;

    /// For tools: a table or an index by name, of the caller's own, that raises its errors.
    /// Kind is table_base or srv_idx_impl.
    template <class Kind>
    std::unique_ptr<Kind> open(std::string_view name) const {
        return std::make_unique<Kind>(table_part{name, part_directory(m_parts.at(name)), *this});
    }

    const part_directory& parts() const { return m_parts; }

    /// Whether a table could not be read since the last call.
    bool take_failure() const { return m_failed.exchange(false); }

private:
    using builder = std::unique_ptr<table_base> (*)(const table_set&, std::string_view name);
    using named_tables = std::map<std::string, std::unique_ptr<table_base>, std::less<>>;

    template <class Table>
    static std::unique_ptr<table_base> build(const table_set& tables, std::string_view name) {
        return tables.open<Table>(name);
    }

    const table_base* find_or_build(std::string_view name, builder build) const;

    part_directory m_parts;
    mutable std::atomic<bool> m_failed = false;
    mutable std::mutex m_mutex;
    mutable std::map<builder, named_tables> m_tables; ///< A class is known by its builder.
};

} // namespace VeskData
