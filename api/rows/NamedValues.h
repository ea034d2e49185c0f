#pragma once

#include <span>
#include <string_view>

enum class ValueKind {
    Text,
    Number,
    Object, ///< a row, unless its line says otherwise
};

/// A value that rows of a type answer, or a criterion that queries of a type take.
struct NamedValue {
    std::wstring_view owner;
    /// An underscore at the end makes it a list: NAMEcount, and NAME1 to the last.
    std::wstring_view name;
    ValueKind kind;
    const char* line; ///< for plugins/REFERENCE.md
};

// What isn't declared here neither rows answer nor queries take.

std::span<const NamedValue> RowValues();
std::span<const NamedValue> QueryCriteria();

/// Null when it isn't declared.
const NamedValue* FindRowValue(std::wstring_view rowType, std::wstring_view name);
const NamedValue* FindCriterion(std::wstring_view queryType, std::wstring_view name);
