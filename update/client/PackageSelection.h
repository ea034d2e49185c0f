#pragma once

#include "update/engine/Connection.h"
#include "update/packages/PackageDependencyResolver.h"

#include <boost/signals2/signal.hpp>

class VeskUpdateContext;

/// The packages that the user has ticked, with those that they need. For the UI thread.
class PackageSelection {
public:
    using Names = PackageDependencyResolver::Names;
    using ChangedSlot = std::function<void(const std::shared_ptr<const Names>& changed)>;

    explicit PackageSelection(VeskUpdateContext& owner);

    /// Takes what the catalogue now offers; nothing is announced.
    void Refresh();

    bool IsSelected(const std::string& fullName) const;
    SelectionState GetSelectionState(const std::string& fullName) const;
    // A package whose requirements cannot be met stays unselected.

    /// For the user's click, who is told of such a package by a box.
    void SetSelected(const std::string& fullName, bool select);
    void SetSelectedMany(const Names& fullNames, bool select);
    /// What such a package needs and nobody offers, for its row; empty for all others.
    std::wstring GetMissingText(const std::string& fullName) const;

    Names GetSelectedNames() const;
    std::vector<std::string> GetSelectedInInstallOrder() const;
    /// These packages with those that they need, whatever the user has ticked.
    std::vector<std::string> CompleteInInstallOrder(const Names& fullNames) const;

    /// Told later, from the message loop, with all packages whose state has changed.
    [[nodiscard]] UpdateUtil::Connection ConnectSelectionChanged(ChangedSlot slot);

private:
    using ChangedSignal = boost::signals2::signal<void(const std::shared_ptr<const Names>&)>;

    void TakeOffer(PackageDependencyResolver& resolver) const;
    void NotifyChanged(Names changed) const;

    VeskUpdateContext& m_owner;
    PackageDependencyResolver m_resolver;
    std::shared_ptr<ChangedSignal> m_selectionChanged = std::make_shared<ChangedSignal>();
};
