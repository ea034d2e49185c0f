#pragma once

#include "data/tables/organisations/org_list_item.h"

#include <cstdint>
#include <memory_resource>
#include <span>
#include <vector>

/// One organisation of a search's result: all that is kept of it until its card is shown.
struct FoundOrg {
    /// Copies the record's texts and branches into the memory, which must outlive the object.
    FoundOrg(const VeskData::org_list_item& item, std::pmr::memory_resource& memory);
    FoundOrg(const FoundOrg&) = delete;
    FoundOrg& operator=(const FoundOrg&) = delete;

    /// Whether the search found the branch at this place of `record.fils` and the user's filters let it pass.
    /// A branch that is merely always shown is no hit.
    bool IsHit(std::size_t position) const { return !record.fils[position].only_always_shown && passes[position]; }
    /// Whether the card lists the branch at this place.
    bool IsListed(std::size_t position) const { return record.fils[position].always_shown || IsHit(position); }

    /// The name is never null.
    VeskData::org_list_item record;
    /// One for each of `record.fils`; all true while no filter is applied.
    std::span<bool> passes;
    /// False when the user's filters have removed the card; then none of its branches is a hit.
    bool visible = true;
};

/// What one search for organisations puts on the map.
class OrgSearchResult {
public:
    /// Appends a copy of the record.
    FoundOrg& Add(const VeskData::org_list_item& item);

    /// In the order of the list. They live as long as the result.
    std::vector<FoundOrg*> organisations;
    /// The row of tbl_rub3 that was searched for, or 0.
    std::uint32_t rubric = 0;
    /// The map object of the house that an address criterion names, or 0. It is shown even without firms.
    std::uint32_t building = 0;
    /// The start page marks nothing and leaves the map where it is.
    bool isStartPage = false;
    /// The cards that are open, the last opened last.
    std::vector<const FoundOrg*> openCards;

private:
    /// Holds the organisations with all that belongs to them, and drops them at once: a result may have every firm of
    /// a city, and its search would spend most of its time on allocating them one by one.
    std::pmr::monotonic_buffer_resource m_memory;
};
