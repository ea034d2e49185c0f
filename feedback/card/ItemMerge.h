#pragma once

#include "feedback/card/BranchPairs.h"
#include "feedback/card/RecordFields.h"

#include <algorithm>

namespace Feedback {

// A field as it was before the user's change, as he has written it, and as the city has it now. The last two come in
// with the city's value, and go out with what the card shows and with what the user had seen.

template <class T>
void MergeField(const T& before, const T& written, T& value, T& seen) {
    if (written == before || written == value)
        return;
    if (value != before)
        seen = before;
    value = written;
}

/// A list of codes: only those are added and removed that the user has.
inline void MergeField(const std::vector<std::wstring>& before, const std::vector<std::wstring>& written,
                       std::vector<std::wstring>& value, std::vector<std::wstring>&) {
    const auto has = [](const auto& codes, const std::wstring& code) { return std::ranges::count(codes, code) != 0; };
    std::erase_if(value, [&](const std::wstring& code) { return has(before, code) && !has(written, code); });
    std::ranges::copy_if(written, std::back_inserter(value),
                         [&](const std::wstring& code) { return !has(before, code) && !has(value, code); });
}

inline void AppendWritten(std::wstring& text, const std::wstring& before, const std::wstring& now) {
    if (now != before && !now.empty())
        text += (text.empty() ? L"" : L", ") + now;
}
/// Numbers and codes are no texts.
void AppendWritten(std::wstring&, const auto&, const auto&) {}

template <class T>
void AppendRecord(std::wstring& text, T before, T now) {
    VisitFields([&](const auto& old, const auto& written) { AppendWritten(text, old, written); }, before, now);
}

/// An extension tells nothing without its number.
inline void AppendRecord(std::wstring& text, Contact before, const Contact& now) {
    if (now.additional != before.additional && !now.additional.empty())
        before.value.clear();
    AppendRecord<Contact>(text, before, now);
}

inline void AddRemark(std::wstring& comment, const std::wstring& name, const std::wstring& text) {
    if (!text.empty())
        comment += (comment.empty() ? L"" : L"\n") + (name.empty() ? L"" : name + L": ") + text;
}

template <class T>
void MergeRecord(T& before, T& written, T& value, T& seen) {
    VisitFields([](auto&... fields) { MergeField(fields...); }, before, written, value, seen);
}

/// Office and description belong to the address beside which they stand.
inline void MergeRecord(Branch& before, Branch& written, Branch& value, Branch& seen) {
    const bool isAddressWritten = !IsSameAddress(written.address, before.address);
    if (IsSameAddress(written.address, value.address)) {
        if (isAddressWritten) {
            written.address = value.address;
            // What he has emptied stood beside the former address.
            for (const auto field : {&Branch::office, &Branch::description})
                if ((written.*field).empty())
                    written.*field = before.*field;
        }
        MergeRecord<Branch>(before, written, value, seen);
    } else if (isAddressWritten) {
        value = written;
        seen = before;
    } else {
        std::wstring text;
        AppendRecord(text, before, written);
        AddRemark(value.comment, before.address, text);
    }
}

template <class T>
T ValueBefore(const Keeper<T>& change) {
    return change.existing ? change.old_value : T();
}

/// Makes the change of an earlier issue's item in the same item of the city.
template <class T>
void Merge(const Keeper<T>& change, Keeper<T>& item) {
    if (change.state == ChangeState::Deleted)
        item.Delete();
    if (change.state == ChangeState::Deleted || change.state == ChangeState::NotChanged)
        return;
    T before = ValueBefore(change), written = change.value, value = item.value, seen = item.seen_value;
    MergeRecord(before, written, value, seen);
    item.Set(std::move(value));
    item.seen_value = std::move(seen);
}

/// All that the user has written in this item and below it.
template <class T>
void AppendWritten(std::wstring& text, const Keeper<T>& change) {
    if (change.state == ChangeState::Updated || change.state == ChangeState::Added)
        AppendRecord(text, ValueBefore(change), change.value);
    VisitBelow(change, [&](const auto& below) { AppendWritten(text, below); });
}

/// For an item that has gone, in the comment of what it belonged to.
template <class Owner, class T>
void AddNote(Keeper<Owner>& owner, const std::wstring& name, const Keeper<T>& change) {
    std::wstring text;
    AppendWritten(text, change);
    if (text.empty())
        return;
    Owner value = owner.value, seen = owner.seen_value;
    AddRemark(value.comment, name, text);
    owner.Set(std::move(value));
    owner.seen_value = std::move(seen);
}

} // namespace Feedback
