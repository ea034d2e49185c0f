#pragma once

#include "update/packages/PackageInfo.h"

#include <memory>
#include <optional>
#include <set>

struct SelectionState {
    bool selected = false;
    /// A selected package needs it, so the user cannot deselect it.
    bool locked = false;
    bool operator==(const SelectionState&) const = default;
};

/// The packages that the user has chosen, completed with those that they need. Packages go by their full names.
/// A requirement or feature that does not parse makes an operation throw; what it has changed by then stays.
class PackageDependencyResolver {
public:
    using Names = std::set<std::string>;
    using SharedPackages = std::shared_ptr<const UpdateServerLib::V3::PackageMap>;

    PackageDependencyResolver() { ReloadLists(nullptr, nullptr, nullptr); }

    /// Takes what the catalogue now knows (null is an empty list), and deselects what is no longer offered. A lost city
    /// is both installed and new.
    void ReloadLists(SharedPackages updates, SharedPackages installed, SharedPackages newPackages);

    /// Both add the packages whose state changes to `changed`, and pass over a name that is locked, not offered, or
    /// lacks a requirement. Unless `isUser`, a package is selected as locked and the locks are not brought up to date.
    void ChangeSelection(Names& changed, const std::string& fullName, bool select, bool isUser);
    void ChangeSelectionMany(Names& changed, const Names& fullNames, bool select);

    bool IsSelected(const std::string& fullName) const { return m_selection.contains(fullName); }
    bool IsLocked(const std::string& fullName) const;
    SelectionState GetSelectionState(const std::string& fullName) const;
    /// What neither is installed nor offered, but needed by that offered package, or by one that it needs. It can't be
    /// selected then.
    std::optional<UpdateServerLib::V3::PackageRequirement> FindMissing(const std::string& fullName) const;
    /// Whether the first is selected and needs the second.
    bool Requires(const std::string& fullName, const std::string& other) const;

    Names GetSelectedNames() const;
    /// By title, except that a package comes after those that it needs, as far as no cycle forbids it.
    std::vector<std::string> GetSelectedInInstallOrder() const;

private:
    using PackageInfo = UpdateServerLib::V3::PackageInfo;
    using PackageRequirement = UpdateServerLib::V3::PackageRequirement;

    enum class CandidateKind { New, Update };

    struct Candidate {
        const PackageInfo* package;
        CandidateKind kind;
    };

    struct SelectedPackage {
        /// The selected packages that need it.
        Names requiredBy;
        /// The offered packages that it needs, selected or not.
        Names required;
        std::wstring title;
        bool locked = false;
    };

    /// What one proof of satisfiability has found so far.
    struct Proof {
        /// Proved, or under examination.
        Names visited;
        Names refuted;
    };

    std::optional<Candidate> FindCandidate(const std::string& fullName) const;
    const PackageInfo* FindInstalledByName(const UpdateServerLib::V3::PackageParsedName& name) const;
    std::vector<Candidate> AllCandidates() const;

    bool Needs(const PackageInfo& package, const Candidate& other, bool countSelected) const;
    bool IsSatisfiedByInstalledOrSelected(const PackageInfo& package, const PackageRequirement& requirement,
                                          bool countSelected) const;

    bool CanBeSatisfied(const PackageInfo& package, Proof& proof) const;
    bool IsRequirementSatisfiable(const PackageRequirement& requirement, Proof& proof) const;
    bool TrySatisfyFrom(const PackageRequirement& requirement, const UpdateServerLib::V3::PackageMap& packages,
                        Proof& proof) const;
    const PackageRequirement* FindMissing(const PackageInfo& package, Names& visited) const;

    bool Select(Names& changed, const PackageInfo& package, bool locked);
    void SelectDependencies(Names& changed, const PackageInfo& package);
    void DropVanished();
    void RecomputeRelations(const std::string& fullName, SelectedPackage& record) const;
    void RecomputeLocks(Names& changed);

    SharedPackages m_updates;
    SharedPackages m_installed;
    SharedPackages m_new;
    std::map<std::string, SelectedPackage> m_selection;
};
