#include "update/packages/PackageDependencyResolver.h"

#include "update/packages/Requirements.h"

#include <algorithm>
#include <functional>

using namespace UpdateServerLib::V3;

namespace {

PackageDependencyResolver::SharedPackages OrEmpty(PackageDependencyResolver::SharedPackages packages) {
    return packages ? std::move(packages) : std::make_shared<const PackageMap>();
}

template <class Test>
const PackageInfo* FindPackage(const PackageMap& packages, Test test) {
    for (const auto& [name, package] : packages) {
        if (test(package))
            return &package;
    }
    return nullptr;
}

} // namespace

void PackageDependencyResolver::ReloadLists(SharedPackages updates, SharedPackages installed,
                                            SharedPackages newPackages) {
    m_updates = OrEmpty(std::move(updates));
    m_installed = OrEmpty(std::move(installed));
    m_new = OrEmpty(std::move(newPackages));
    DropVanished();
}

void PackageDependencyResolver::ChangeSelection(Names& changed, const std::string& fullName, bool select, bool isUser) {
    const std::optional<Candidate> candidate = FindCandidate(fullName);
    if (!candidate || IsLocked(fullName) || IsSelected(fullName) == select)
        return;

    if (!select) {
        changed.insert(fullName);
        m_selection.erase(fullName);
    } else if (!Select(changed, *candidate->package, !isUser)) {
        return;
    }
    if (isUser)
        RecomputeLocks(changed);
}

void PackageDependencyResolver::ChangeSelectionMany(Names& changed, const Names& fullNames, bool select) {
    std::size_t count = 0;
    do {
        count = m_selection.size();
        for (const std::string& fullName : fullNames)
            ChangeSelection(changed, fullName, select, false);
        RecomputeLocks(changed);
        // What was needed by a package that is deselected now can be deselected too.
    } while (!select && m_selection.size() != count);
}

bool PackageDependencyResolver::IsLocked(const std::string& fullName) const {
    return IsSelected(fullName) && m_selection.at(fullName).locked;
}

SelectionState PackageDependencyResolver::GetSelectionState(const std::string& fullName) const {
    return {IsSelected(fullName), IsLocked(fullName)};
}

bool PackageDependencyResolver::Requires(const std::string& fullName, const std::string& other) const {
    return IsSelected(fullName) && m_selection.at(fullName).required.contains(other);
}

PackageDependencyResolver::Names PackageDependencyResolver::GetSelectedNames() const {
    Names names;
    for (const auto& [fullName, record] : m_selection)
        names.insert(fullName);
    return names;
}

std::vector<std::string> PackageDependencyResolver::GetSelectedInInstallOrder() const {
    Names unplaced = GetSelectedNames();
    std::vector<std::string> byTitle(unplaced.begin(), unplaced.end());
    std::ranges::stable_sort(byTitle, {}, [&](const std::string& name) { return m_selection.at(name).title; });

    std::vector<std::string> order;
    const std::function<void(const std::string&)> place = [&](const std::string& fullName) {
        if (unplaced.erase(fullName) == 0)
            return;
        for (const std::string& other : byTitle) {
            if (Requires(fullName, other))
                place(other);
        }
        order.push_back(fullName);
    };
    std::ranges::for_each(byTitle, place);
    return order;
}

auto PackageDependencyResolver::FindCandidate(const std::string& fullName) const -> std::optional<Candidate> {
    const auto hasName = [&](const PackageInfo& package) { return package.fullName == fullName; };
    if (const PackageInfo* package = FindPackage(*m_updates, hasName))
        return Candidate{package, CandidateKind::Update};
    if (const PackageInfo* package = FindPackage(*m_new, hasName))
        return Candidate{package, CandidateKind::New};
    return std::nullopt;
}

const PackageInfo* PackageDependencyResolver::FindInstalledByName(const PackageParsedName& name) const {
    return FindPackage(*m_installed, [&](const PackageInfo& package) { return package.parsedName.name == name.name; });
}

auto PackageDependencyResolver::AllCandidates() const -> std::vector<Candidate> {
    std::vector<Candidate> candidates;
    for (const auto& [name, package] : *m_new)
        candidates.push_back({&package, CandidateKind::New});
    for (const auto& [name, package] : *m_updates)
        candidates.push_back({&package, CandidateKind::Update});
    return candidates;
}

bool PackageDependencyResolver::Needs(const PackageInfo& package, const Candidate& other, bool countSelected) const {
    return std::ranges::any_of(package.requirements, [&](const PackageRequirement& requirement) {
        if (!requirement.fwd)
            return IsRequirementSatisfied(requirement, *other.package) &&
                   !IsSatisfiedByInstalledOrSelected(package, requirement, countSelected);
        if (other.kind != CandidateKind::Update)
            return false;

        const PackageInfo* installed = FindInstalledByName(other.package->parsedName);
        return installed && IsRequirementNewlySatisfied(requirement, *other.package, *installed);
    });
}

/// A lost city is missed only by what is new: the user may have deleted it, and no update is to bring it back.
bool PackageDependencyResolver::IsSatisfiedByInstalledOrSelected(const PackageInfo& package,
                                                                 const PackageRequirement& requirement,
                                                                 bool countSelected) const {
    const auto satisfies = [&](const PackageInfo& other) { return IsRequirementSatisfied(requirement, other); };
    const bool isUpdate = FindInstalledByName(package.parsedName);
    const auto isThere = [&](const PackageInfo& other) {
        return satisfies(other) && (isUpdate || !m_new->contains(other.parsedName.name));
    };
    if (FindPackage(*m_installed, isThere))
        return true;

    const auto chosen = [&](const PackageInfo& other) { return IsSelected(other.fullName) && satisfies(other); };
    return countSelected && (FindPackage(*m_updates, chosen) || FindPackage(*m_new, chosen));
}

/// A package under examination counts as satisfiable, so that cycles end. What was proved on that ground is taken back
/// when the package fails.
bool PackageDependencyResolver::CanBeSatisfied(const PackageInfo& package, Proof& proof) const {
    if (proof.visited.contains(package.fullName))
        return true;
    if (proof.refuted.contains(package.fullName))
        return false;

    Names visitedBefore = proof.visited;
    proof.visited.insert(package.fullName);
    const auto isSatisfiable = [&](const PackageRequirement& each) { return IsRequirementSatisfiable(each, proof); };
    if (std::ranges::all_of(package.requirements, isSatisfiable))
        return true;

    proof.visited = std::move(visitedBefore);
    proof.refuted.insert(package.fullName);
    return false;
}

bool PackageDependencyResolver::IsRequirementSatisfiable(const PackageRequirement& requirement, Proof& proof) const {
    return requirement.fwd || TrySatisfyFrom(requirement, *m_installed, proof) ||
           TrySatisfyFrom(requirement, *m_updates, proof) || TrySatisfyFrom(requirement, *m_new, proof);
}

bool PackageDependencyResolver::TrySatisfyFrom(const PackageRequirement& requirement, const PackageMap& packages,
                                               Proof& proof) const {
    return FindPackage(packages, [&](const PackageInfo& package) {
        return IsRequirementSatisfied(requirement, package) && CanBeSatisfied(package, proof);
    });
}

std::optional<PackageRequirement> PackageDependencyResolver::FindMissing(const std::string& fullName) const {
    const std::optional<Candidate> candidate = FindCandidate(fullName);
    Names visited;
    const PackageRequirement* missing = candidate ? FindMissing(*candidate->package, visited) : nullptr;
    return missing ? std::optional(*missing) : std::nullopt;
}

const PackageRequirement* PackageDependencyResolver::FindMissing(const PackageInfo& package, Names& visited) const {
    if (!visited.insert(package.fullName).second)
        return nullptr;
    for (const PackageRequirement& requirement : package.requirements) {
        if (Proof proof; IsRequirementSatisfiable(requirement, proof))
            continue;
        // What would satisfy it lacks something itself.
        const PackageRequirement* missing = &requirement;
        for (const SharedPackages& packages : {m_installed, m_updates, m_new}) {
            const auto lacksSomething = [&](const PackageInfo& other) {
                if (!IsRequirementSatisfied(requirement, other))
                    return false;
                missing = FindMissing(other, visited);
                return missing != nullptr;
            };
            if (FindPackage(*packages, lacksSomething))
                return missing;
        }
        if (missing)
            return missing;
    }
    return nullptr;
}

bool PackageDependencyResolver::Select(Names& changed, const PackageInfo& package, bool locked) {
    if (Proof proof; !CanBeSatisfied(package, proof))
        return false;

    changed.insert(package.fullName);
    m_selection[package.fullName] = {.title = package.title, .locked = locked};
    SelectDependencies(changed, package);
    return true;
}

void PackageDependencyResolver::SelectDependencies(Names& changed, const PackageInfo& package) {
    for (const Candidate& other : AllCandidates()) {
        if (!IsSelected(other.package->fullName) && Needs(package, other, true))
            ChangeSelection(changed, other.package->fullName, true, false);
    }
}

void PackageDependencyResolver::DropVanished() {
    std::erase_if(m_selection, [&](const auto& entry) { return !FindCandidate(entry.first); });
}

void PackageDependencyResolver::RecomputeRelations(const std::string& fullName, SelectedPackage& record) const {
    const Candidate own = FindCandidate(fullName).value();
    record.requiredBy.clear();
    record.required.clear();

    for (const Candidate& other : AllCandidates()) {
        const std::string& otherName = other.package->fullName;
        if (IsSelected(otherName) && Needs(*other.package, own, false))
            record.requiredBy.insert(otherName);
        if (Needs(*own.package, other, false))
            record.required.insert(otherName);
    }
}

void PackageDependencyResolver::RecomputeLocks(Names& changed) {
    for (auto& [fullName, record] : m_selection) {
        RecomputeRelations(fullName, record);
        const bool isNeededBySelected = !record.requiredBy.empty();
        if (std::exchange(record.locked, isNeededBySelected) != isNeededBySelected)
            changed.insert(fullName);
    }
}
