#pragma once

#include "directory/org/filters/UserFilters.h"

#include <cstdint>
#include <unordered_map>

class BaseQueryCache;
class City;

namespace UserFilters {

/// Reads what the filters ask straight from the tables: for a whole result, the rows of the API would be too dear.
/// A table that the city lacks gives no branch its feature.
class BranchReader {
public:
    explicit BranchReader(City& city);

    /// One for each branch of the record.
    std::vector<Branch> Read(const FoundOrg& card);

    /// Of all branches that were read, each schedule once.
    std::vector<Branch> ListSchedules() const;

private:
    std::shared_ptr<const WorkTimeWeek> ReadWorkTime(std::uint32_t branch);
    bool HasWebSite(std::uint32_t branch);

    City& m_city;
    BaseQueryCache& m_queries;
    /// By the rows of their tables.
    std::unordered_map<std::uint32_t, std::shared_ptr<const WorkTimeWeek>> m_weeks;
};

} // namespace UserFilters
