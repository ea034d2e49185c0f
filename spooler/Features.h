#pragma once

#include "spooler/Media.h"

namespace Platform {

/// A set of a job's options, each with one value.
class JobOptions {
public:
    JobOptions() = default;

    /// Begins with what the user has saved for the queue, as `lp` does.
    explicit JobOptions(const cups_dest_t& destination);
    ~JobOptions();
    JobOptions(const JobOptions&) = delete;
    JobOptions& operator=(const JobOptions&) = delete;

    void Set(const char* name, const std::string& value) {
        m_count = cupsAddOption(name, value.c_str(), m_count, &m_list);
    }

    /// The pages have this paper, upright or not, whatever was saved. A saved tray or kind of paper stays.
    void SetPaper(const std::string& keyword);

    /// Takes the place of a saved option that says the same in other words.
    void SetFeature(const std::string& feature, const std::string& choice);

    int Count() const { return m_count; }
    cups_option_t* List() const { return m_list; }

private:
    void Remove(const char* name) { m_count = cupsRemoveOption(name, m_count, &m_list); }

    int m_count = 0;
    cups_option_t* m_list = nullptr;
};

/// Nothing when it is unknown, or there is none.
std::optional<KnownPaper> SavedPaper(const cups_dest_t& destination);
short SavedOrientation(const cups_dest_t& destination);
short SavedCopies(const cups_dest_t& destination);

/// Adds what the queue's driver tells: the features, and the printer's language. A queue may have none.
void ReadDriver(http_t* connection, const cups_dest_t& destination, Spooler::Description& description);

} // namespace Platform
