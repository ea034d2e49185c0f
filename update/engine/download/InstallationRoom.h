#pragma once

#include "core/file/FileWrite.h"
#include "update/packages/PackageParsedName.h"

#include <cstdint>

namespace UpdateUtil {

class PackageFilesStorage;

/// A package is not to be begun, since a disk has no room for it.
class NoRoomException : public Tesvil::disk_full_exception {
public:
    explicit NoRoomException(std::wstring reason) : disk_full_exception("no room"), m_reason(std::move(reason)) {}

    /// In words for the user.
    const std::wstring& GetReason() const { return m_reason; }

private:
    std::wstring m_reason;
};

/// Keeps the packages of a run from filling the disks, from the first download to the last installation. For the holder
/// of the update lock.
class InstallationRoom {
public:
    struct Package {
        UpdateServerLib::V3::PackageParsedName name;
        std::uint32_t size = 0; ///< Of its ".msi" file; about as much is installed.
        bool isHere = true;
        std::uint32_t download = 0; ///< What is still to come for it.
        std::uint32_t received = 0; ///< What has come, and goes once it is unpacked.
    };

    explicit InstallationRoom(PackageFilesStorage& storage) : m_storage(storage) {}

    void Begin(const std::vector<std::string>& fullNames);
    /// Throws NoRoomException unless the package can be installed after those that have been added. What earlier runs
    /// have left gives way to it.
    void Demand(const Package& package) const;
    /// Its ".msi" file is here, and will be installed.
    void Add(const std::string& fullName);
    /// Not even the small files have room beside the downloads.
    static bool IsStoreFull();
    /// About as much as its next version will take; 0 for a new package.
    static std::uint32_t SizeOfInstalled(const std::string& name);
    /// A disk has become full all the same: only what was added stays.
    void DeleteOthers() const;

private:
    struct Lack;

    std::optional<Lack> FindLack(const Package& next) const;

    PackageFilesStorage& m_storage;
    std::vector<std::string> m_run;
    std::vector<std::string> m_added;
};

} // namespace UpdateUtil
